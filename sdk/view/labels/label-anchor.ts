import { PickResult } from '../../engine-bridge/engine-types';
import { StoryLabel } from '../../story/labels/story-label';

type Anchor = Pick<
  StoryLabel,
  'objectId' | 'barycentric' | 'pos' | 'primitiveIndex' | 'renderableIndex' | 'dir'
>;

/** The spot that a pick has hit. `direction` leads from there to the eye. */
export function anchorOnHit(hit: PickResult, direction: ArrayLike<number>): Anchor {
  return {
    objectId: hit.objectId!,
    barycentric: Array.from(hit.barycentric ?? []),
    pos: Array.from(hit.worldPos ?? []),
    primitiveIndex: hit.primitiveIndex!,
    renderableIndex: hit.renderableIndex ?? 0,
    dir: Array.from(direction),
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
