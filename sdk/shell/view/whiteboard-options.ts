export enum WhiteboardAnnotateMode {
  Text,
  Paint,
  Erase,
}

export interface WhiteboardSizeOption {
  label: string;
  /** In pixels. */
  size: number;
}

export interface WhiteboardColorOption {
  label: string;
  color: string;
}

const toOption = (size: number): WhiteboardSizeOption => ({ label: `${size}`, size });

export const textSizes = [32, 24, 20, 16, 12, 8].map(toOption);
export const brushSizes = [32, 24, 16, 12, 8, 4].map(toOption);
export const eraserSizes = brushSizes;

export const brushColors: WhiteboardColorOption[] = [
  { label: 'Black', color: '#000000' },
  { label: 'Red', color: '#ff0000' },
  { label: 'Yellow', color: '#ffff00' },
  { label: 'Green', color: '#00ff00' },
  { label: 'Cyan', color: '#00ffff' },
  { label: 'Blue', color: '#0000ff' },
  { label: 'Pink', color: '#ff00ff' },
  { label: 'White', color: '#ffffff' },
];

export const whiteboardDefaults = {
  brushSize: 8,
  brushColor: '#000000',
  textSize: 16,
  eraserSize: 8,
  annotateMode: WhiteboardAnnotateMode.Paint,
};
