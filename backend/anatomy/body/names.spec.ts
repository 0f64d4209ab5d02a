import { addSide } from './names';

it.each([
  ['Musculus sartorius', 'dexter', 'sinister'],
  ['Scapula', 'dextra', 'sinistra'],
  ['Phalanx media indicis', 'dextra', 'sinistra'],
  ['Os coxae', 'dextrum', 'sinistrum'],
  ['Hemispherium cerebri', 'dextrum', 'sinistrum'],
  ['Musculi scaleni', 'dextri', 'sinistri'],
  ['Cartilagines costales', 'dextrae', 'sinistrae'],
])('lets the side agree with %s', (latin, right, left) => {
  expect(addSide(latin, false)).toBe(`${latin} ${right}`);
  expect(addSide(latin, true)).toBe(`${latin} ${left}`);
});
