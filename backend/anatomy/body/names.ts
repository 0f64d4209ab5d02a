/** What is counted in the body, is counted so. */
export const ORDINALS = [
  'First',
  'Second',
  'Third',
  'Fourth',
  'Fifth',
  'Sixth',
  'Seventh',
  'Eighth',
  'Ninth',
  'Tenth',
  'Eleventh',
  'Twelfth',
];
export const ROMAN = ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII', 'IX', 'X', 'XI', 'XII'];

/** "distal phalanx of thumb" becomes "Distal_Phalanx_Of_Thumb". */
export function toKey(name: string): string {
  return name
    .split(' ')
    .map((word) => word[0].toUpperCase() + word.slice(1))
    .join('_');
}
