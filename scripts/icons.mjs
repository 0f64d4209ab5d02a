import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from './run.mjs';
import { prepare } from './setup.mjs';

const APP = join(ROOT, 'sdk');
const THEME = join(APP, 'ui', 'theme');
const ICONS = join(ROOT, 'node_modules', '@fortawesome', 'fontawesome-free');
const NAMED_GLYPH = /((?:\.fa-[\w-]+[,\s]*)+)\{\s*--fa: ["']\\([0-9a-f]+|.)["']/g;

/** A small font of the icons that the viewer itself shows: phones would wait long for all that the set has. */
await prepare();
const [{ default: makeSubset }, prettier] = await Promise.all([
  import('subset-font'),
  import('prettier'),
]);
const glyphs = readGlyphs(join(ICONS, 'css', 'fontawesome.css'), join(THEME, 'fonts.css'));
// By the space, browsers measure a line. Without it here, they load the whole set for that alone.
const icons = findNames().flatMap((name) => glyphs.get(name) ?? []);
const text = [...new Set([' ', ...icons])].sort().join('');
const font = readFileSync(join(ICONS, 'webfonts', 'fa-solid-900.woff2'));
writeFileSync(join(THEME, 'icons.woff2'), await makeSubset(font, text, { targetFormat: 'woff2' }));
const range = Array.from(text, (glyph) => `U+${glyph.codePointAt(0).toString(16)}`);
const css = `/* Made by \`npm run icons\`. Browsers load the whole set only for icons that aren't in here. */
@font-face {
  font-family: 'Font Awesome 7 Free';
  font-weight: 900;
  font-display: block;
  src: url('icons.woff2');
  unicode-range: ${range.join(', ')};
}
`;
const options = await prettier.resolveConfig(THEME);
writeFileSync(join(THEME, 'icons.css'), await prettier.format(css, { ...options, parser: 'css' }));

function readGlyphs(...files) {
  const rules = files.flatMap((file) => [...readFileSync(file, 'utf8').matchAll(NAMED_GLYPH)]);
  return new Map(
    rules.flatMap(([, selector, code]) => {
      const glyph = code.length > 1 ? String.fromCodePoint(parseInt(code, 16)) : code;
      return Array.from(selector.matchAll(/\.fa-([\w-]+)/g), ([, name]) => [name, glyph]);
    }),
  );
}

/** Whatever the code quotes. Of the words that name no icon here, few name one of the set. */
function findNames() {
  return readdirSync(APP, { recursive: true })
    .filter((file) => /(?<!\.spec)\.(ts|html)$/.test(file))
    .flatMap((file) => [...readFileSync(join(APP, file), 'utf8').matchAll(/['"]([\w-]+)['"]/g)])
    .map(([, name]) => name);
}
