/*
 * Checks that the Latin side word agrees with its noun, and that the English one lands in the
 * right place.
 */
import { addSide, nameOnSide } from './names';

// "Venae membri inferioris" takes "dextri", since "membri" wins over the first noun, which would
// give "dextrae". "Phalanx" and "Os" depend on the lists of exceptions.
it.each([
  ['Musculus sartorius', 'dexter', 'sinister'],
  ['Scapula', 'dextra', 'sinistra'],
  ['Phalanx media indicis', 'dextra', 'sinistra'],
  ['Os coxae', 'dextrum', 'sinistrum'],
  ['Hemispherium cerebri', 'dextrum', 'sinistrum'],
  ['Musculi scaleni', 'dextri', 'sinistri'],
  ['Cartilagines costales', 'dextrae', 'sinistrae'],
  ['Venae membri inferioris', 'dextri', 'sinistri'],
])('lets the side agree with %s', (latin, right, left) => {
  expect(addSide(latin, false)).toBe(`${latin} ${right}`);
  expect(addSide(latin, true)).toBe(`${latin} ${left}`);
});

// Only "of the" draws the side inwards; a bare "of", as in the thumb's phalanx, leaves it in
// front.
it.each([
  ['iliac artery', 'Left iliac artery'],
  ['distal phalanx of thumb', 'Left distal phalanx of thumb'],
  ['arteries of the leg', 'Arteries of the left leg'],
])('says which side has the %s', (name, left) => {
  expect(nameOnSide(name, 'left')).toBe(left);
});
