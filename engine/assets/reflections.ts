import { library } from '../core/library';
import { log } from '../core/log';
import { renderer } from '../renderer/renderer';
import type { Node } from '../../render/types';

interface ReflectionEntry {
  /** Six pictures, as paths inside the library's folder. */
  src: string[];
  intensity?: number;
  space?: string;
  /** "reflect", or anything else for a light map. */
  applyTo?: string;
  blendMode?: string;
}

interface ReflectionRecord {
  applyTo: string;
  node: Node;
}
