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
  document.fonts.addEventListener('loadingerror', () => void askAgain('fonts', renewFonts));
}

/** Only a new rule fetches its font again. */
function renewFonts(): void {
  const isOwn = ({ href }: CSSStyleSheet) => !href || href.startsWith(location.origin);
  for (const sheet of [...document.styleSheets].filter(isOwn)) {
    [...sheet.cssRules].forEach((rule, index) => {
      if (!(rule instanceof CSSFontFaceRule)) return;
      sheet.deleteRule(index);
      sheet.insertRule(rule.cssText, index);
    });
  }
}
