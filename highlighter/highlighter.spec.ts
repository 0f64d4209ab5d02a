/*
 * Drives the highlighter through selections in a live page and compares what it draws, returns and
 * reports to the host. A test builds sections with open, selects by character offsets with
 * highlight, and reads the outcome as a short string through drawn or highlightedWords. Opening
 * the same text again with the returned records plays a reload, for which text and occurrence must
 * be enough. The page and the list of reported records are shared by the helpers and start anew
 * before each test.
 */
import { highlighter } from './highlighter';
import type { HighlightRecord } from './highlightable';

/** Where a highlight is drawn, each piece in brackets; other elements show as tags without attributes. */
function drawn(section: Element): string {
  // Goes down through the nodes, so nesting shows: a highlight on "b" within one on "abc" gives
  // [a[b]c]. An element without content still gets both tags, as a br does.
  return [...section.childNodes]
    .map((node) => {
      if (!(node instanceof Element)) return node.textContent;
      const inside = drawn(node);
      const name = node.localName;
      return node.hasAttribute('data-hid') ? `[${inside}]` : `<${name}>${inside}</${name}>`;
    })
    .join('');
}

/** The section's words, those highlighted in brackets, however many elements that takes. */
function highlightedWords(section: Element): string {
  // Tags and blanks go first, so that pieces which only these kept apart come to stand as "][" and
  // can be joined. Two different highlights that adjoin are joined as well, so this can't tell
  // them apart.
  const text = drawn(section).replace(/<[^>]*>|\s/g, '');
  return text.replaceAll('][', '');
}

/** The position before `|` and the one after the text in between, found in the page's text. */
function boundary(section: Element, offset: number, atEnd: boolean): [Node, number] {
  // Offsets count the characters of textContent, hidden ones and line breaks of the markup
  // included; a br or a picture counts nothing. Where two text nodes meet, a start goes to the
  // later and an end to the earlier: for "bbb" in an i element followed by "ddd", offset 3 is the
  // start of "ddd" or the end of "bbb". So a selection reaches into no node of which it holds no
  // letter.
  const texts = document.createTreeWalker(section, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode() as Text; text; text = texts.nextNode() as Text) {
    if (offset < text.length || (atEnd && offset === text.length)) return [text, offset];
    // What is left of the offset counts from the start of the next text node.
    offset -= text.length;
  }
  throw new Error('The section is shorter than that');
}

describe('Highlighter', () => {
  let page: HTMLElement;
  let reported: HighlightRecord[];

  beforeEach(() => {
    page = document.body.appendChild(document.createElement('main'));
    reported = [];
    // Stands in for the native side. The function looks up the variable at each call, so a test
    // may assign a new list midway and see only what is reported from then on.
    window.Android = { removeHighlight: (json) => reported.push(JSON.parse(json)) };
  });
  afterEach(() => page.remove());

  // Puts new sections, named s0, s1 and so on by position, in place of the old ones. Nothing of an
  // earlier highlight is carried over but what the caller passes as saved.
  function open(...sections: { html: string; saved?: unknown }[]): Element[] {
    page.replaceChildren(
      ...sections.map(({ html, saved }, index) => {
        const section = document.createElement('section');
        section.dataset['highlightableId'] = `s${index}`;
        if (saved) section.dataset['highlights'] = JSON.stringify(saved);
        section.innerHTML = html;
        return section;
      }),
    );
    // Only now are the sections in the page with their attributes set, from which the saved
    // highlights are drawn.
    highlighter.init();
    return [...page.children];
  }

  /** Selects the characters from `start` to `end` of a section and highlights them. */
  function highlight(section: Element, start: number, end: number, backwards = false) {
    // Backwards, the anchor lies behind the focus, as when the reader drags from right to left.
    // The same characters are selected either way. The cast hides that an error or undefined may
    // come back, which some tests expect.
    const from = boundary(section, start, false);
    const to = boundary(section, end, true);
    const [anchor, focus] = backwards ? [to, from] : [from, to];
    getSelection()!.setBaseAndExtent(...anchor, ...focus);
    return highlighter.createHighlight() as HighlightRecord;
  }

  // The words also occur in a highlight's own tag, such as span, class and light, and several
  // times in the text, partly within others: "light" is in "highlight" too. A search through
  // markup instead of text would count these wrongly.
  it('draws a highlight after a reload exactly where it was, also on words of its own markup', () => {
    const text =
      'light on a class, this is it: light on a class & this is it. A highlight on a span';
    for (const word of ['light', 'on', 'a', 'class', 'this', 'is', 'span', 'it: light']) {
      for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + word.length)) {
        const [section] = open({ html: text.replace('&', '&amp;') });
        const { text: saved, occurrence } = highlight(section, at, at + word.length);
        const before = drawn(section);
        // The textContent is free of the highlight's span, so the reload starts from the plain
        // text. Its ampersand has to be escaped again to serve as HTML.
        const [reloaded] = open({
          html: section.textContent!.replace('&', '&amp;'),
          saved: [{ text: saved, occurrence }],
        });
        expect(drawn(reloaded)).toBe(before);
      }
    }
  });

  it('tells equal phrases apart, also where a line, an element or another highlight breaks them', () => {
    const html = 'the heart, the\n  heart, the <i>heart</i> and the heart';
    const [section] = open({ html });
    // Characters 38 to 47 are the fourth "the heart". By then the first is broken by the highlight
    // just made, the second by a line break with blanks and the third by an i element, and still
    // they must count as before and after a reload.
    const saved = [highlight(section, 4, 9), highlight(section, 38, 47)];
    expect(drawn(section)).toBe('the [heart], the\n  heart, the <i>heart</i> and [the heart]');
    const [reloaded] = open({ html, saved });
    expect(drawn(reloaded)).toBe(drawn(section));
  });

  // The word to find stands at the end of each text, after something that could upset the count.
  // In "beat by beat by beat" the two appearances start at 0 and 8 and share the middle "beat", so
  // a search that went on behind the first would miss the second.
  it.each([
    ['markup of any kind', 'the <mark>he</mark><q>art</q>, the heart'],
    ['words that they share', 'beat by beat by beat', 'beat by beat'],
    ['a soft hyphen', 'the he\u00adart, the heart'],
    ['curly quotes', "the heart’s, the heart's", "heart's"],
    ['capitals from a style', '<span style="text-transform: uppercase">a heart</span>, the heart'],
    ['capitals from a style', 'heart, <span style="text-transform: uppercase">the heart</span>'],
    ['words that don’t show', 'the heart <i hidden>heart</i>, the heart'],
    ['words folded away', '<details><summary>The</summary>heart</details>, the heart'],
    ['a sharp s in capitals', '<b style="text-transform: uppercase">groß</b>, heart, the heart'],
    [
      'a picture',
      'a he<img alt="">art <img alt=""> beats, a he<img alt="">art <img alt=""> beats',
      'heart  beats',
    ],
    ['a line', '<div>one</div><div>two</div> one two <div>one</div><div>two</div>', 'onetwo'],
  ])('finds the second of equal words again, with %s in between', (_, html, word = 'heart') => {
    const [section] = open({ html });
    const { length } = section.textContent!;
    // Counted from the end, so a row needs no offsets. The word must be given as textContent has
    // it: with a picture between two blanks, "heart  beats" has both.
    const saved = [highlight(section, length - word.length, length)];
    const [reloaded] = open({ html, saved });
    expect(drawn(reloaded)).toBe(drawn(section));
    // Without this, a highlight drawn neither time would pass as equal.
    expect(drawn(section)).toContain('[');
  });

  it.each([
    ['a blank after a picture', '<p>to the lung</p><p><img alt=""> the lung</p>', [[11, 20]]],
    [
      'words that lose their capitals',
      '<b style="text-transform: uppercase">the heart</b> pumps',
      [
        [10, 15],
        [4, 12],
      ],
    ],
    [
      'the end of a word with a capital',
      '<b style="text-transform: capitalize">heart</b>',
      [[2, 5]],
    ],
    [
      'several lines',
      '<h4>one</h4><h4>two</h4>three onetwo',
      [
        [0, 3],
        [1, 8],
      ],
    ],
  ])('brings back a highlight of %s', (_, html, marks) => {
    const [section] = open({ html });
    // Only the last record is saved. In the rows with two marks the second overlaps the first and
    // merges with it: 0 to 3 and 1 to 8 of "onetwothree onetwo" become "onetwoth", so one record
    // stands for both.
    const saved = marks.map(([start, end]) => highlight(section, start, end)).at(-1)!;
    const marked = highlightedWords(section);
    const [reloaded] = open({ html, saved: [saved] });
    // Compares words and not markup, since a highlight that has grown pulls text out of its
    // elements, while the reload starts from the untouched ones and may need more pieces.
    expect(highlightedWords(reloaded)).toEqual(marked);
  });

  it('ends a highlight up to the start of the next line with its last letter', () => {
    const html = 'one<br>two';
    const [section] = open({ html });
    // The end lies before the first letter of "two", so the range takes in the br. The saved text
    // must do without that line break.
    getSelection()!.setBaseAndExtent(section.firstChild!, 0, section.lastChild!, 0);
    const saved = highlighter.createHighlight();
    expect(saved).toMatchObject({ text: 'one' });
    const [reloaded] = open({ html, saved: [saved] });
    expect(drawn(reloaded)).toBe('[one]<br></br>two');
  });

  it('names a highlight as the host keeps it when it goes, also if it reads otherwise by now', () => {
    const saved = { text: 'onetwoth', occurrence: 0 };
    const [section] = open({ html: '<h4>one</h4><h4>two</h4>three', saved: [saved] });
    const span = section.querySelector<HTMLElement>('[data-hid]')!;
    expect(span.textContent).toBe('onetwoth');
    // The host knows a highlight by the text and occurrence it has saved. The record must repeat
    // these, and not be read anew from the page.
    expect(highlighter.removeHighlight(span.dataset['hid']!)).toEqual({
      sectionId: 's0',
      ...saved,
    });
  });

  it('leaves hidden what is hidden in a highlight that grows', () => {
    const [section] = open({ html: 'one <b><i hidden>two</i> three</b> four' });
    highlight(section, 0, 3);
    // Characters 1 to 16 include the hidden "two". It moves into the highlight with its i element
    // and stays hidden there, so the text leaves it out, while the b element is left behind empty.
    expect(highlight(section, 1, 16)).toMatchObject({ text: 'one three fo' });
    expect(drawn(section)).toBe('[one <i>two</i> three fo]<b></b>ur');
  });

  it('keeps a highlight inside one that has grown since', () => {
    const html = 'one two three four';
    const [section] = open({ html });
    highlight(section, 0, 13);
    const inner = highlight(section, 4, 7);
    // "three four" overlaps the highlight on "one two three", which grows to the end. The one on
    // "two" isn't touched by the selection and stays a highlight of its own inside.
    const outer = highlight(section, 8, 18);
    expect(drawn(section)).toBe('[one [two] three four]');
    // The inner record comes first in the list, yet it has to be drawn after the outer one, or the
    // two would merge.
    const [reloaded] = open({ html, saved: [inner, outer] });
    expect(drawn(reloaded)).toBe(drawn(section));

    const onClick = vi.fn();
    highlighter.options.onClick = onClick;
    const span = reloaded.querySelector<HTMLElement>('[data-hid] [data-hid]')!;
    span.click();
    // The click bubbles on to the outer span, which has a handler of its own; only the inner id
    // may arrive, once.
    expect(onClick).toHaveBeenCalledExactlyOnceWith(span.dataset['hid']);
  });

  // In each row, marks are highlighted in turn, and old lists the texts reported to the host, in
  // order. An overlap makes the earlier highlight grow, and its former text is reported. Marks
  // that only adjoin, 3 to 6 and 1 to 3, stay apart, and one wholly inside another nests; neither
  // reports anything. In "abcdefgh", the mark from 4 to 7 grows the inner "de" to "defg" and
  // leaves the outer one alone.
  it.each([
    {
      html: 'aaabbbccc',
      marks: [
        [3, 6],
        [1, 7],
      ],
      drawn: 'a[aabbbc]cc',
      old: ['bbb'],
    },
    {
      html: 'aaabbbccc',
      marks: [
        [3, 6],
        [4, 8],
      ],
      drawn: 'aaa[bbbcc]c',
      old: ['bbb'],
    },
    {
      html: 'aaabbbccc',
      marks: [
        [3, 6],
        [1, 5],
      ],
      drawn: 'a[aabbb]ccc',
      old: ['bbb'],
    },
    {
      html: 'aaabbbccc',
      marks: [
        [3, 6],
        [1, 3],
      ],
      drawn: 'a[aa][bbb]ccc',
      old: [],
    },
    {
      html: 'aaabbbccc',
      marks: [
        [3, 6],
        [4, 5],
      ],
      drawn: 'aaa[b[b]b]ccc',
      old: [],
    },
    {
      html: 'abcdefgh',
      marks: [
        [0, 8],
        [3, 5],
        [4, 7],
      ],
      drawn: '[abc[defg]h]',
      old: ['de'],
    },
    {
      html: 'abcdefg',
      marks: [
        [1, 2],
        [3, 4],
        [0, 5],
      ],
      drawn: '[abcde]fg',
      old: ['b', 'd'],
    },
    {
      html: '<i>bbb<b>cc</b></i>ddd',
      marks: [
        [0, 3],
        [1, 6],
      ],
      drawn: '<i>[bbbcc]<b></b></i>[d]dd',
      old: ['bbb'],
    },
    {
      html: 'aaa<i>b<b>cc</b></i>d',
      marks: [
        [4, 6],
        [1, 7],
      ],
      drawn: 'a[aa]<i>[b]<b>[cc]</b></i>[d]',
      old: ['cc'],
    },
    {
      html: 'a<i>bcd</i>e',
      marks: [
        [0, 1],
        [2, 3],
        [0, 5],
      ],
      drawn: '[ab[c]de]<i></i>',
      old: ['a'],
    },
    {
      html: 'ab<i><b>cd</b>e</i>fg',
      marks: [
        [0, 1],
        [0, 3],
      ],
      drawn: '[ab<b>c</b>]<i><b>d</b>e</i>fg',
      old: ['a'],
    },
    {
      html: 'The <b>left atrium</b> fills.',
      marks: [
        [9, 15],
        [9, 21],
        [0, 3],
        [0, 11],
      ],
      drawn: '[The left atrium]<b></b>[ fills].',
      old: ['atrium', 'The', 'atrium fills'],
    },
  ])('turns $marks of $html into $drawn', ({ html, marks, drawn: expected, old }) => {
    for (const backwards of [false, true]) {
      // Both directions run within one test, so beforeEach doesn't empty the list between them.
      reported = [];
      const [section] = open({ html });
      const records = marks.map(([start, end]) => highlight(section, start, end, backwards));
      expect(drawn(section)).toBe(expected);
      expect(reported.map(({ text }) => text)).toEqual(old);
      const last = section.querySelectorAll<HTMLElement>('[data-hid]');
      // Each mark adds a highlight and each report stands for one that went, so the difference is
      // the number of ids. In the last row, 4 marks and 3 reports leave one id, though its
      // highlight is drawn in two pieces.
      expect(new Set([...last].map((span) => span.dataset['hid'])).size).toBe(
        marks.length - old.length,
      );
      expect(section.textContent).toBe(page.textContent);
      expect(records.at(-1)!.sectionId).toBe('s0');
    }
  });

  it('reports an absorbed highlight in several pieces once, as it was returned', () => {
    const [section] = open({ html: 'x <i>bbb</i>ddd z' });
    highlight(section, 3, 5);
    // Grows "bb" to "bbdd", with one piece inside the i element and one behind it.
    const split = highlight(section, 4, 7);
    highlight(section, 0, 1);
    reported = [];
    // Touches "x" and just the first "d" of the piece behind the element. Both highlights are
    // taken in whole, hence "x bbbdd" below, and the one in two pieces is reported once.
    highlight(section, 0, 6);
    expect(reported).toEqual([{ sectionId: 's0', text: 'x', occurrence: 0 }, split]);
    expect(
      highlighter.removeHighlight(
        section.querySelector<HTMLElement>('[data-hid]')!.dataset['hid']!,
      ),
    ).toMatchObject({
      text: 'x bbbdd',
    });
    expect(section.querySelector('[data-hid]')).toBeNull();
  });

  it('makes no highlight of blanks alone, which no reload would find again', () => {
    const [section] = open({ html: 'one <img alt=""> two three' });
    highlight(section, 5, 14);
    const before = drawn(section);
    // Characters 3 to 5 are the blanks on both sides of the picture, 8 to 9 the blank inside the
    // highlight on "two three". The second shows that a refusal leaves the highlight around it as
    // it was.
    expect([highlight(section, 3, 5), highlight(section, 8, 9)]).toEqual([undefined, undefined]);
    expect(drawn(section)).toBe(before);
  });

  it('refuses structure, other sections and selections outside of any', () => {
    const html = '<p>one</p><p>two <a href="#">link</a> end</p>';
    const [first, second] = open({ html }, { html: 'three' });
    const before = page.innerHTML;

    // 1 to 5 runs from one paragraph into the next, and 4 to 12 holds the whole link.
    expect(highlight(first, 1, 5)).toEqual({ errorCode: 100 });
    expect(highlight(first, 4, 12)).toEqual({ errorCode: 100 });
    getSelection()!.setBaseAndExtent(...boundary(first, 13, false), second.firstChild!, 2);
    expect(highlighter.createHighlight()).toEqual({ errorCode: 100 });
    // Selects the first section from outside. The selection belongs to no section, so the answer
    // is undefined and not the error, and the selection is cleared all the same.
    getSelection()!.setBaseAndExtent(page, 0, page, 1);
    expect(highlighter.createHighlight()).toBeUndefined();
    expect(getSelection()!.rangeCount).toBe(0);
    expect(page.innerHTML).toBe(before);
  });

  it('highlights a paragraph chosen by a triple click, which selects up to the next one', () => {
    const [section] = open({ html: '<p>one</p><p>two</p>' });
    // Ends at the very start of the second paragraph. Unless the end is drawn back to the last
    // letter of "one", the range spans two paragraphs and is refused as structure.
    getSelection()!.setBaseAndExtent(
      section.querySelector('p')!.firstChild!,
      0,
      section.lastChild!,
      0,
    );
    expect(highlighter.createHighlight()).toMatchObject({ text: 'one' });
    expect(drawn(section)).toBe('<p>[one]</p><p>two</p>');
  });

  it('highlights such a paragraph whole and once, with blanks or another section after it', () => {
    const [first, second] = open(
      { html: '<p>one <img alt="1"></p>\n<p>two</p>\n' },
      { html: 'three' },
    );
    const [one, two] = first.children;
    // The first paragraph ends in a picture, which has to stay in the highlight. After the second
    // comes another section, so its selection must be drawn back before it fits into one section.
    for (const [paragraph, next] of [
      [one, two],
      [two, second],
    ]) {
      getSelection()!.setBaseAndExtent(paragraph.firstChild!, 0, next, 0);
      highlighter.createHighlight();
    }
    expect(drawn(first)).toBe('<p>[one <img></img>]</p>\n<p>[two]</p>\n');
  });

  it('keeps out the element at whose end the selection begins', () => {
    const [section] = open({ html: '<b>red</b> blood, <b>blue</b> blood' });
    const blue = section.querySelectorAll('b')[1].firstChild!;
    // Offset 4 is behind the last letter of "blue": the b element is in the range but none of its
    // text. The occurrence is 1 because " blood" also follows "red".
    getSelection()!.setBaseAndExtent(blue, 4, section.lastChild!, 6);
    expect(highlighter.createHighlight()).toMatchObject({ text: ' blood', occurrence: 1 });
    expect(drawn(section)).toBe('<b>red</b> blood, <b>blue</b>[ blood]');
  });

  // The numbers are positions among the section's children: the text, two br, the b element and
  // the last text. Each selection covers one or two br and the b element, of which only "The" may
  // be highlighted.
  it.each([
    ['from behind a line', [1, 4]],
    ['from an empty line', [2, 4]],
    ['back to an empty line', [4, 2]],
  ])('highlights a line that is selected %s', (_, [from, to]) => {
    const [section] = open({ html: 'The heart beats.<br><br><b>The</b> lungs breathe.' });
    getSelection()!.setBaseAndExtent(section, from, section, to);
    highlighter.createHighlight();
    expect(highlightedWords(section)).toBe('Theheartbeats.[The]lungsbreathe.');
  });

  it('marks no letter for a highlight of an empty line', () => {
    const html = 'The heart beats.<br><br>The lungs breathe.';
    const [section] = open({ html, saved: [{ text: '\n', occurrence: 0 }] });
    expect(drawn(section)).not.toContain('[');
  });

  it('merges saved highlights that overlap, in their own section only', () => {
    // The first two share "three" and become one. The third names a fifth "one", which the text
    // doesn't have, and is passed over.
    const saved = [
      { text: 'two three', occurrence: 0 },
      { text: 'three four', occurrence: 0 },
      { text: 'one', occurrence: 4 },
    ];
    const [first, second] = open(
      { html: 'one two three four' },
      { html: 'one two three four', saved },
    );
    // Equal only if the section holds no element, so nothing was drawn in it.
    expect(first.textContent).toBe(first.innerHTML);
    expect(drawn(second)).toBe('one [two three four]');
  });

  it('lets the host keep saved highlights that overlap, until their merged one goes or grows', () => {
    const saved = ['two three', 'three four'].map((text) => ({ text, occurrence: 0 }));
    const records = saved.map((record) => ({ sectionId: 's0', ...record }));
    const html = 'one two three four';
    const [section] = open({ html, saved });
    expect(reported).toEqual([]);
    const { hid } = section.querySelector<HTMLElement>('[data-hid]')!.dataset;
    // The call comes first in the array, so the reports it causes are there when the list is
    // spread. One record is returned and the other reported; together they are what the host has
    // saved.
    expect([highlighter.removeHighlight(hid!), ...reported]).toEqual(records);

    reported = [];
    const [reloaded] = open({ html, saved });
    // "one t" touches the merged highlight, which grows to the whole text. From now on the host
    // gets the new record, so both old ones are reported.
    expect(highlight(reloaded, 0, 5)).toMatchObject({ text: html });
    expect(reported).toEqual(records);
  });

  it('tells the page which highlight was tapped', () => {
    const [section] = open({ html: 'one two' });
    highlight(section, 0, 3);
    const onClick = vi.fn();
    highlighter.options.onClick = onClick;
    const span = section.querySelector<HTMLElement>('.highlight')!;
    span.click();
    expect(onClick).toHaveBeenCalledExactlyOnceWith(span.dataset['hid']);
    // Ids run from 10000 to 1ffff in hexadecimal, hence the leading 1.
    expect(span.dataset['hid']).toMatch(/^1[\da-f]{4}$/);
  });
});
