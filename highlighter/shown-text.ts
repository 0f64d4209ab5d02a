/** A section's text as a reader sees it. Blanks in a row are one, and blocks stand on lines of their own. */
export interface ShownText {
  text: string;
  /** Where each character lies in the section's whole text. */
  offsets: number[];
}

export function readShownText(section: Element): ShownText {
  const characters = ['\n'];
  const offsets = [0];
  let offset = 0;

  function add(character: string): void {
    characters.push(character);
    offsets.push(offset);
  }

  function addBlank(blank: ' ' | '\n'): void {
    const last = characters.length - 1;
    if (!isBlank(characters[last])) add(blank);
    else if (blank === '\n') characters[last] = blank;
  }

  function addText(text: string, textTransform: string): void {
    for (let index = 0; index < text.length; index++, offset++) {
      const character = text[index];
      if (isBlank(character)) addBlank(' ');
      else if (textTransform === 'none') add(character);
      else transform(character, textTransform, characters.at(-1)!).split('').forEach(add);
    }
  }

  function read(element: Element): void {
    const { display, textTransform } = getComputedStyle(element);
    const standsApart = element.localName === 'br' || !/^(inline|contents|ruby)/.test(display);
    if (standsApart) addBlank('\n');
    for (const node of element.childNodes) {
      if (node instanceof Comment) continue;
      if (isHidden(node)) offset += node.textContent!.length;
      else if (node instanceof Text) addText(node.data, textTransform);
      else read(node as Element);
    }
    if (standsApart) addBlank('\n');
  }

  read(section);
  return { text: characters.join(''), offsets };
}

/** Whether a reader sees nothing of an element or a text. */
export function isHidden(node: Node): boolean {
  if (node.parentElement?.matches('details:not([open])')) return node.nodeName !== 'SUMMARY';
  if (!(node instanceof Element)) return !isDrawn(node);
  const { display, visibility } = getComputedStyle(node);
  return display === 'none' || visibility !== 'visible';
}

/** Blanks between blocks aren't, nor is the text that stands in for a video. */
export function isDrawn(node: Node): boolean {
  const range = document.createRange();
  range.selectNode(node);
  return range.getClientRects().length > 0;
}

function isBlank(character: string): boolean {
  return !character.trim();
}

function transform(character: string, textTransform: string, before: string): string {
  switch (textTransform) {
    case 'uppercase':
      return character.toUpperCase();
    case 'lowercase':
      return character.toLowerCase();
    case 'capitalize':
      return /[\p{L}\p{N}'’]/u.test(before) ? character : character.toUpperCase();
    default:
      return character;
  }
}
