import { PickResult } from '../../engine-bridge/engine-types';
import { StoryLabel } from '../../story/labels/story-label';

type Place = Pick<StoryLabel, 'barycentric' | 'pos' | 'primitiveIndex' | 'renderableIndex'>;
type Anchor = Place & Pick<StoryLabel, 'objectId' | 'dir'>;

/** The spot that a pick has hit. `direction` leads from there to the eye. */
export function anchorOnHit(hit: PickResult, direction: ArrayLike<number>): Anchor {
  return { objectId: hit.objectId!, ...placeOnHit(hit), dir: Array.from(direction) };
}

/** On the face of a cut there are no triangles. On those behind it, whatever lies in the solid would hide a label. */
export function placeOnHit(hit: PickResult): Place {
  const { facePos, barycentric, worldPos, primitiveIndex, renderableIndex = 0 } = hit;
  return {
    barycentric: facePos ? undefined : Array.from(barycentric ?? []),
    pos: Array.from(facePos ?? worldPos ?? []),
    primitiveIndex: facePos ? undefined : primitiveIndex,
    renderableIndex,
  };
}

/** Whatever flew to the label's object flies to this one. The label itself stays as it is. */
export function pointLabelAt(
  { states }: StoryLabel,
  objectId: string,
): Pick<StoryLabel, 'objectId' | 'states'> {
  return {
    objectId,
    states: states?.map((state) => ({
      ...state,
      errands: state.errands.map((errand) =>
        errand.type === 'flyToObject' ? { ...errand, value: objectId } : errand,
      ),
    })),
  } as Pick<StoryLabel, 'objectId' | 'states'>;
}
