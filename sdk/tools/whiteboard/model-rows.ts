import { getCanvasPos } from '../../engine-bridge/camera/canvas-projection';
import { isOpaque } from '../../engine-bridge/camera/measure-cover';
import { findShownPlaces, isInView } from '../../engine-bridge/camera/surface-spot';
import { SceneLeaf } from '../../engine-bridge/engine-types';
import { findCanvas } from '../../engine-bridge/find-canvas';
import { TextBox } from './text-box';

/** As many tell what the model takes of the window. */
const PLACES = 3500;
const HEIGHT = 32; // px
/** Around them. Places lie some way from the edge. */
const MARGIN = 6; // px

/** What the model takes of the window, from one side to the other. What has faded leaves texts readable. */
export function findModelRows(): TextBox[] {
  const { left, top } = findCanvas().getBoundingClientRect();
  const rows: number[][] = [];
  for (const place of findShownPlaces(PLACES, undefined, isSolid).filter(isInView)) {
    const [x, y] = getCanvasPos([...place]);
    (rows[Math.floor(y / HEIGHT)] ??= []).push(left + x);
  }
  return rows.flatMap((across, row) => {
    const x = Math.min(...across) - MARGIN;
    const width = Math.max(...across) + MARGIN - x;
    return { x, y: top + row * HEIGHT, width, height: HEIGHT };
  });
}

function isSolid({ culledByFrustum, renderables }: SceneLeaf): boolean {
  return !culledByFrustum && renderables.some(isOpaque);
}
