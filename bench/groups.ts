import { measureDrawing } from './drawing';
import { measureLoading } from './loading';
import { measureParticles } from './particles';
import { measureScene } from './scene';

/** Each runs in a page of its own. */
export const groups = { measureDrawing, measureScene, measureLoading, measureParticles };
