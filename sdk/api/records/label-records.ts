/*
 * Turns story labels into the plain records that pages receive. What the label itself says is
 * joined with its marker in the scene, found by label id, which knows the place on the canvas.
 * Where there is no marker, each record has its own fallback: a computed place, the stored
 * position or null.
 */
import { vec3 } from 'gl-matrix';
import { StoryLabel } from '../../story/labels/story-label';
import { toPoint } from './points';

/** Where the label is drawn. One just made isn't yet. */
const findMarker = ({ id }: StoryLabel) => {
  const { markers } = Orvex.scene.markers;
  // An own key is required, so an id such as `constructor` can't find something inherited.
  return Object.hasOwn(markers, id) ? markers[id] : null;
};

/** Where a label just made will be drawn. */
function foreseeMarker({ pos }: StoryLabel) {
  if (!pos) return null;
  // The engine gets a copy of the position, so nothing it writes there can reach the label in the
  // store.
  const canvasPos = Orvex.renderer.worldPositionToCanvas(vec3.clone(pos as vec3), [0, 0]);
  return { pos, canvasPos };
}

export function toAnnotationInfo(label: StoryLabel) {
  const { id: annotationId, objectId = null, title, description, shown, occludable } = label;
  // The drawn place comes first. With neither marker nor `pos`, both positions in the record are
  // null.
  const place = findMarker(label) ?? foreseeMarker(label);
  return {
    ...{ annotationId, objectId, title, description, shown, occludable },
    position: place && toPoint(place.pos),
    canvasPosition: place && { x: place.canvasPos[0], y: place.canvasPos[1] },
  };
}

export function toLabelInfo(label: StoryLabel | null | undefined) {
  if (!label) return null;
  // Without a marker the record keeps the label's own `pos`, puts the canvas position at [-1, -1]
  // and counts as occluded.
  const marker = findMarker(label);
  return {
    labelId: label.id,
    objectId: label.objectId,
    title: label.title,
    description: label.description,
    theme: label.theme,
    pinType: label.pinType,
    hideWire: label.hideWire,
    pinGlow: label.pinGlow,
    occludable: label.occludable,
    sequentialType: label.sequentialType,
    shown: label.shown,
    collapseDescription: label.collapseDescription,
    hideTag: label.hideTag,
    labelOffset: label.offset,
    flyTo: label.flyTo === true,
    flyToCamera: label.cameraPosition,
    position: marker ? Array.from(marker.pos) : label.pos,
    canvasPosition: marker ? Array.from(marker.canvasPos) : [-1, -1],
    occluded: marker?.occluded ?? true,
  };
}

/** The labels as a record by their ids. */
export function byId<T>(labels: StoryLabel[], describe: (label: StoryLabel) => T) {
  // Should two labels share an id, the later one wins.
  return Object.fromEntries(labels.map((label) => [label.id, describe(label)]));
}

export function toHotspotInfo(label: StoryLabel, id: number, chapterScope: number, data: unknown) {
  const { title, objectId, shown, pinType } = label;
  // No place is foreseen here: position, direction and canvas position stay null until the marker
  // exists.
  const marker = findMarker(label);
  return {
    ...{ id, title, objectId, shown },
    position: marker && toPoint(marker.pos),
    direction: marker && toPoint(marker.dir),
    canvasPosition: marker && { x: marker.canvasPos[0], y: marker.canvasPos[1] },
    chapterScope,
    type: pinType === 'plusMinus' ? 'circle-plus' : 'circle',
    data,
  };
}
