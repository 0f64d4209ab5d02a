import { LabelTheme } from '../../story/labels/story-label';

export type Offset = readonly [x: number, y: number];

/** The pin's box. Its centre lies on the marked spot. */
const PIN_SIZE = 32;
const PIN_CENTER = PIN_SIZE / 2;
/** Labels grow with canvases wider than this, in pixels. */
const WIDEST_UNSCALED = 1440;
/** How far above the bottom of the title its underline lies, seen from the marked spot. */
const UNDERLINE = 18;

export function getLabelScale(fixedScale: number | null | undefined, canvasWidth: number): number {
  return fixedScale || Math.max(1, canvasWidth / WIDEST_UNSCALED);
}

/** Scales a label about its pin's centre. */
export function getScaleTransform(scale: number): string {
  const shift = -(PIN_SIZE * scale - PIN_SIZE) / 2;
  return `translate(${shift}px, ${shift}px) scale(${scale})`;
}

/** The tag stands beyond the offset, on the side to which it points. */
export function getTagTransform([dx, dy]: Offset, tagWidth: number): string {
  const left = PIN_CENTER + dx - (dx > 0 ? 0 : tagWidth);
  return `translate(${left}px, ${dy}px)`;
}

/** The wire runs to the tag, or where the title is underlined, into that line. */
export function getWire([dx, dy]: Offset, theme: LabelTheme, titleHeight: number) {
  const isUnderlined = theme === LabelTheme.Annotation || theme === LabelTheme.Classic;
  const end = isUnderlined ? dy + titleHeight - UNDERLINE : dy;
  return { length: Math.hypot(dx, end), angle: Math.atan2(end, dx) };
}

/** Edges count as outside. */
export function isInside(x: number, y: number, width: number, height: number): boolean {
  return x > 0 && x < width && y > 0 && y < height;
}
