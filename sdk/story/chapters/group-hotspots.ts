import { EngineHotspot } from '../labels/engine-hotspot';

/**
 * Finds the records that make one label: one, or one for each of its two states. Both states sit at the same place,
 * but so may other labels.
 */
export function groupHotspots(hotspots: EngineHotspot[]): EngineHotspot[][] {
  const groups: EngineHotspot[][] = [];
  const latestAt = new Map<unknown, EngineHotspot[]>();
  hotspots.forEach((hotspot, index) => {
    const place = getPlace(hotspot);
    const group = latestAt.get(place);
    const next = hotspots[index + 1];
    const beginsPair = hotspot.shown !== false && next?.shown === false && getPlace(next) === place;
    const beginsLabel = beginsPair || !!hotspot.label;
    if (group?.length === 1 && !beginsLabel) {
      group.push(hotspot);
    } else {
      const label = [hotspot];
      latestAt.set(place, label);
      groups.push(label);
    }
  });
  return groups;
}

/** A record without a place is a place of its own, unless it takes turns with another one. */
function getPlace(hotspot: EngineHotspot): unknown {
  const { actions, type = '', objectId, primitiveIndex, pos } = hotspot;
  const takesTurns = actions?.some((action) => action.startsWith('showHotspots:'));
  const anchor = primitiveIndex
    ? Math.trunc(primitiveIndex)
    : (pos?.map((coordinate) => coordinate.toFixed(3)).join(':') ?? (takesTurns && 'anywhere'));
  if (!anchor) return hotspot;
  const kind = /^circle-(plus|minus)/.test(type) ? 'pair' : 'single';
  return [kind, objectId, anchor].join('|');
}
