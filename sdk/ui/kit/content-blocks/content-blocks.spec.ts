/*
 * Tests the content blocks in a real layout, as several cases measure positions and widths. Each
 * test calls show() once to set up the providers and create the component, then changes inputs
 * through set(). Animation times and engine events are replaced by small fakes, and the timeline
 * subject lets a test move time by hand.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { EngineEvent } from '../../../engine-bridge/engine-event';
import { EngineService } from '../../../engine-bridge/engine.service';
import { provideTestStore } from '../../../shell/testing/test-store';
import { AnimationService } from '../../../story/animation/animation.service';
import { ContentBlock } from '../../../story/chapters/content-block';
import { ContentBlocksComponent } from './content-blocks.component';
import { OpenedImages } from './opened-images';

describe('app-content-blocks', () => {
  // One chapter of ten seconds, and one without any duration, where a share of the time can't be
  // computed by division.
  const ranges = { c1: { firstTime: 0, lastTime: 10 }, still: { firstTime: 0, lastTime: 0 } };
  const timeline = new Subject<{ time: number }>();
  let fixture: ComponentFixture<ContentBlocksComponent>;
  let page: HTMLElement;

  const markdown = (text: string) => ({ type: 'markdown', markdown: text });
  const images = (...names: string[]) => ({
    type: 'images',
    images: names.map((name) => ({ urls: { default: `#${name}`, small: `#${name}` }, alt: name })),
  });

  // Call it once in a test: the testing module can't be configured again after the component
  // exists. Later changes go through set().
  async function show(contentBlocks: unknown, inputs = {}, chapterId: keyof typeof ranges = 'c1') {
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([], { storyChapters: { selectedChapter: chapterId, chapters: [] } }),
        {
          provide: AnimationService,
          useValue: {
            getChapterLocalTimerange: (id: keyof typeof ranges) => ranges[id],
            // Chapters start at 100 in this fake, so the present time of 105 is 5 in the chapter,
            // halfway through c1.
            getLocalTime: (time: number) => time - 100,
            getTime: () => 105,
          },
        },
        {
          provide: EngineService,
          useValue: {
            // Only the timeline can be driven by a test; other events get a subject that stays
            // silent.
            getEvent: (event: string) =>
              event === EngineEvent.TimelinePlaying ? timeline : new Subject(),
          },
        },
      ],
    });
    fixture = TestBed.createComponent(ContentBlocksComponent);
    page = fixture.nativeElement;
    await set({ contentBlocks: contentBlocks as ContentBlock[], ...inputs });
  }
  async function set(inputs: object) {
    // Inputs that aren't named keep their earlier values from call to call, which some tests rely
    // on.
    for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
  }

  it.each([
    ['The heart.', 'right'],
    ['القلب.', 'left'],
  ])('lets “%s” end on the %s', async (text, end) => {
    await show([markdown(text)]);
    const words = page.querySelector('p')!.firstChild!;
    // Measures where the first and the last character stand. The last is the full stop, which has
    // no direction of its own: it moves to the left of the Arabic word only if the whole paragraph
    // runs from right to left.
    const [first, last] = [0, text.length - 1].map((at) => {
      const range = new Range();
      range.setStart(words, at);
      range.setEnd(words, at + 1);
      return range.getBoundingClientRect().left;
    });
    expect(last > first ? 'right' : 'left').toBe(end);
  });

  it('shows the kinds that are asked for, in their order', async () => {
    const withoutPicture = { type: 'ticker', images: [{ caption: 'lost' }] };
    await show([withoutPicture, markdown('one'), { type: 'video' }, images('a')]);
    // Even the ticker without a picture and the unknown type 'video' get their wrapper, hence
    // four.
    expect(page.querySelectorAll('.content-blocks > *')).toHaveLength(4);

    await set({ include: ['markdown'] });
    expect(page.textContent).toBe('one');
    await set({ include: [], exclude: 'ticker' });
    expect(page.querySelector('app-ticker-block')).toBeNull();
    expect(page.querySelectorAll('.content-blocks > *')).toHaveLength(3);
    // exclude is still 'ticker' from the step before, so nothing remains and the wrapper goes as
    // well.
    await set({ include: 'ticker' });
    expect(page.children).toHaveLength(0);
  });

  it('lets no text run a script, leave its box or cover the page', async () => {
    // Combines a tag with a handler, a script, an escaped tag that would come alive if decoded and
    // parsed again, an element with the class of the overlays, and 500 letters without a break.
    const attack =
      '<img src=x onerror="window.attacked = true"><script>window.attacked = true</script>' +
      '&lt;img src=x onerror="window.attacked = true"&gt;<div class="cdk-overlay-container">over</div>' +
      'x'.repeat(500);
    await show([
      markdown(attack),
      { type: 'images', images: [{ urls: { default: 'javascript:attacked=1' }, caption: attack }] },
      { type: 'ticker', images: [{ urls: { default: '#' }, caption: attack }] },
    ]);
    document.body.style.width = '300px';
    // The error event of a picture comes later than its insertion, so a handler needs some time to
    // show itself.
    await new Promise((resolve) => setTimeout(resolve, 50));

    expect('attacked' in window).toBe(false);
    expect(page.querySelector('script, [onerror]')).toBeNull();
    const texts = [...page.querySelectorAll<HTMLElement>('.html')];
    // The markdown and the two captions; without this count the loop could pass over nothing.
    expect(texts).toHaveLength(3);
    for (const text of texts) {
      expect(text.scrollWidth).toBeLessThanOrEqual(300);
      const cover = text.querySelector('.cdk-overlay-container')!.getBoundingClientRect();
      expect(cover.width).toBeLessThanOrEqual(300);
    }
    // The body is shared with the tests that follow.
    document.body.style.width = '';
  });

  it('turns the pages of its pictures, and starts anew with another block', async () => {
    const block = images('a', 'b', 'c');
    await show([block]);
    const getPicture = () => page.querySelector('img')!.alt;
    const turn = async (name: string) => {
      page.querySelector<HTMLElement>(`[aria-label="${name} Image"]`)!.click();
      await fixture.whenStable();
    };
    const announce = vi.spyOn(TestBed.inject(LiveAnnouncer), 'announce');
    // Going back from the first picture wraps around to the last.
    await turn('Previous');
    expect(getPicture()).toBe('c');
    expect(announce).toHaveBeenCalledWith('c');
    await set({ layout: 'compact' });
    expect(getPicture()).toBe('c');
    await turn('Next');
    expect(getPicture()).toBe('a');

    // From 'a' to 'b', so that the block has a page worth remembering when it returns.
    await turn('Next');
    await set({ contentBlocks: [images('d', 'e')] });
    expect(getPicture()).toBe('d');
    await set({ contentBlocks: [block] });
    expect(getPicture()).toBe('b');
    // Takes the component off the page before the remembered pages are forgotten, so that the
    // block is built anew and starts at 'a'.
    await set({ contentBlocks: [] });
    TestBed.inject(OpenedImages).forget();
    await set({ contentBlocks: [block] });
    expect(getPicture()).toBe('a');
    // A single picture has nothing to turn to, so there are no buttons.
    await set({ contentBlocks: [images('f')] });
    expect(page.querySelector('button, .images-block--slideshow')).toBeNull();

    const captions = ['Valves', '**Aorta** &amp; [valves](#valves)\n\nseen from above'];
    await set({
      contentBlocks: [
        { type: 'images', images: captions.map((caption) => ({ alt: 'A heart', caption })) },
      ],
    });
    await turn('Next');
    // The announcement joins the alternative text and the caption as plain text: the asterisks and
    // the link are gone, the entity is decoded, and the paragraphs are joined by a space.
    expect(announce).toHaveBeenLastCalledWith('A heart. Aorta & valves seen from above');
  });

  it('covers nothing of a strip with its name', async () => {
    // 500 characters, enough to wrap the name over several lines.
    const caption = 'The current of the heart '.repeat(20);
    await show([{ type: 'ticker', images: [{ urls: { default: '#' }, caption }] }]);
    const [name, strip] = ['.ticker__label', '.ticker__strip'].map((selector) =>
      page.querySelector(selector)!.getBoundingClientRect(),
    );
    // A name that isn't displayed would meet the next condition without proving anything.
    expect(name.height).toBeGreaterThan(0);
    expect(name.bottom).toBeLessThanOrEqual(strip.top);
  });

  // The strip moves by its share of the chapter. 102.5 is 2.5 of 10 seconds, a quarter of the 400
  // px; 112 lies past the end and stops at the full width; a chapter without duration doesn't
  // move.
  it.each([
    [102.5, 'c1', -100],
    [112, 'c1', -400],
    [102.5, 'still', 0],
  ] as const)('moves the strip at %d s in %s by %d px', async (time, chapterId, offset) => {
    const picture = `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="400" height="9"/>`;
    const images = [{ urls: { default: picture }, alt: 'Two beats' }];
    await show([{ type: 'ticker', loopImage: true, images }], {}, chapterId);
    const pictures = [...page.querySelectorAll('img')];
    // The strip is repeated for looping, but only one picture carries the text, so it is read out
    // once.
    expect(pictures.map(({ alt }) => alt)).toEqual(['Two beats', '', '']);
    // Until the pictures are decoded their widths, and so their positions, aren't settled.
    await Promise.all(pictures.map((image) => image.decode()));
    const getLefts = () => pictures.map((image) => image.getBoundingClientRect().left);
    const { left, width } = page.querySelector('.ticker')!.getBoundingClientRect();
    // Offsets count from the middle of the ticker, which is where the present moment stands.
    const start = left + width / 2;
    // Paused animations tell of no moment.
    const present = chapterId === 'still' ? 0 : -200;
    // Before any event the position comes from getTime(): 5 of 10 seconds is half of 400 px.
    await vi.waitFor(() => expect(Math.round(getLefts()[0] - start)).toBe(present));

    timeline.next({ time });
    // Checked without waiting, so the strip must move in the same turn as the event. The copies
    // lie one picture's width to either side.
    expect(getLefts().map((left) => Math.round(left - start))).toEqual([
      offset,
      offset - 400,
      offset + 400,
    ]);
  });
});
