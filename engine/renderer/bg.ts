let color: number[] | null = null;

/** Keeps the background colour for those who ask for it. */
export const bg = {
  getBGColor(): number[] | null {
    return color && [...color];
  },

  setBGColor(newColor: unknown): void {
    if (Array.isArray(newColor)) color = newColor;
  },
};
