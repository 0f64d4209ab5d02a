/**
 * Names the annotation modes and the defaults to begin with, Paint included.
 */
export enum WhiteboardAnnotateMode {
  Text,
  Paint,
  Erase,
}

/** Sizes are in pixels. */
export const whiteboardDefaults = {
  brushSize: 8,
  brushColor: '#000000',
  textSize: 16,
  eraserSize: 8,
  annotateMode: WhiteboardAnnotateMode.Paint,
};
