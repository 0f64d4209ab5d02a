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

export function capitalize(text: string): string {
  return text[0].toUpperCase() + text.slice(1);
}

/** "distal phalanx of thumb" becomes "Distal_Phalanx_Of_Thumb". */
export function toKey(name: string): string {
  return name.split(' ').map(capitalize).join('_');
}

/** "iliac artery" becomes "Left iliac artery", and "arteries of the leg" become "Arteries of the left leg". */
export function nameOnSide(name: string, side: 'right' | 'left'): string {
  return capitalize(name.replace(/^(.* of the )?/, `$1${side} `));
}

/** Nouns whose ending hides that they are feminine or neuter. */
const FEMININE = ['Phalanx', 'Iris'];
const NEUTER = ['Os', 'Femur'];

/** The Latin name of a structure on one side: the side agrees with its first noun, or with its limb. */
export function addSide(latin: string, isLeft: boolean): string {
  const [noun] = /membri/.exec(latin) ?? latin.split(' ');
  const [masculine, stem] = isLeft ? ['sinister', 'sinistr'] : ['dexter', 'dextr'];
  const findEnding = () => {
    if (/(ae|es)$/.test(noun)) return 'ae';
    if (noun.endsWith('i')) return 'i';
    if (noun.endsWith('a') || FEMININE.includes(noun)) return 'a';
    if (noun.endsWith('um') || NEUTER.includes(noun)) return 'um';
    return undefined;
  };
  const ending = findEnding();
  return `${latin} ${ending ? stem + ending : masculine}`;
}
