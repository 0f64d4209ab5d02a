import { askAgain } from './server-reach';

const ALL_CHARACTERS = 'U+0-10FFFF';

/** Browsers ask only once for a picture or a font. Without its fonts, the viewer has no icons. */
export function renewLostFiles(): void {
  const renewPicture = ({ target }: Event) => {
    if (!(target instanceof HTMLImageElement)) return;
    const { src } = target;
    void askAgain(src, () => {
      if (target.src === src) target.src = src;
    });
  };
  addEventListener('error', renewPicture, true);
  const renew = (fonts: readonly FontFace[]) => void askAgain('fonts', () => renewFonts(fonts));
  document.fonts.addEventListener('loadingerror', ({ fontfaces }) => renew(fontfaces));
  // The first are asked for before any script is there.
  const lost = [...document.fonts].filter(({ status }) => status === 'error');
  if (lost.length) renew(lost);
}

/** Beside their rules: a change of those would make all icons and texts vanish for a moment. */
function renewFonts(lost: readonly FontFace[]): void {
  const isOwn = ({ href }: CSSStyleSheet) => !href || href.startsWith(location.origin);
  const rules = [...document.styleSheets].filter(isOwn).flatMap(({ cssRules }) => [...cssRules]);
  for (const rule of rules) {
    if (!(rule instanceof CSSFontFaceRule)) continue;
    const read = (name: string) => rule.style.getPropertyValue(name);
    const font = lost.find(
      ({ family, weight, style, unicodeRange }) =>
        read('font-family').includes(family) &&
        (read('font-weight') || 'normal') === weight &&
        (read('font-style') || 'normal') === style &&
        (read('unicode-range') || ALL_CHARACTERS) === unicodeRange,
    );
    if (!font) continue;
    const { family, weight, style, unicodeRange } = font;
    document.fonts.add(new FontFace(family, read('src'), { weight, style, unicodeRange }));
  }
}
