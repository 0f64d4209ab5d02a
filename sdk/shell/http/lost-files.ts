import { askAgain } from './server-reach';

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
  document.fonts.addEventListener('loadingerror', ({ fontfaces }) => {
    void askAgain('fonts', () => renewFonts(fontfaces));
  });
}

/** Beside their rules: a change of those would make all icons and texts vanish for a moment. */
function renewFonts(lost: readonly FontFace[]): void {
  const isOwn = ({ href }: CSSStyleSheet) => !href || href.startsWith(location.origin);
  const rules = [...document.styleSheets].filter(isOwn).flatMap(({ cssRules }) => [...cssRules]);
  for (const rule of rules) {
    if (!(rule instanceof CSSFontFaceRule)) continue;
    const read = (name: string) => rule.style.getPropertyValue(`font-${name}`) || 'normal';
    const font = lost.find(
      ({ family, weight, style }) =>
        read('family').includes(family) && read('weight') === weight && read('style') === style,
    );
    if (!font) continue;
    const { family, weight, style } = font;
    document.fonts.add(new FontFace(family, rule.style.getPropertyValue('src'), { weight, style }));
  }
}
