/*
 * Plays a browser's translator by hand, swapping a text for a FONT element in two ways, and checks
 * that a later change of the text puts the text back.
 */
import { renewTranslations } from './renew-translations';

/**
 * Mutation observers report in microtasks, so they have all run by the time this timer fires.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));

it.each([
  ['in its place', (text: Text, translation: Node) => text.replaceWith(translation)],
  [
    'before it',
    (text: Text, translation: Node) => {
      // The removal then adds no nodes of its own, and the translation is found as its
      // previousSibling.
      text.before(translation);
      text.remove();
    },
  ],
])(
  'shows what a text says now, also where a browser has put its translation %s',
  async (_, put) => {
    vi.spyOn(navigator, 'language', 'get').mockReturnValue('de');
    document.documentElement.lang = 'en';
    renewTranslations();
    // The language is read just once, during the call above.
    vi.restoreAllMocks();
    const line = document.body.appendChild(document.createElement('p'));
    const text = line.appendChild(new Text('Right atrium'));
    const translation = document.createElement('font');
    translation.textContent = 'Rechter Vorhof';
    put(text, translation);
    await settle();
    expect(line.textContent).toBe('Rechter Vorhof');
    text.data = 'Left atrium';
    await settle();
    expect(line.textContent).toBe('Left atrium');
    line.remove();
  },
);
