/*
 * Tests the whiteboard in a real page: input goes in as mouse, touch, pointer or key events, and
 * results are read from canvas pixels, from the rectangles of texts and from the store. Before
 * each test a fresh store and component are made, and an engine canvas is put into the page and
 * announced by a resize event, because drawings and texts are placed relative to it. The helpers
 * at the top share that component and store. Window sizes are mostly faked, so presses outside the
 * true window are sent straight to the canvas. The tests at the end call the functions for names
 * and places with plain numbers.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { of } from 'rxjs';
import { PlayAnimation } from '../../engine-bridge/engine/engine.actions';
import { bindFieldOfView } from '../../engine-host/field-of-view';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { mouse, touch } from '../../shell/testing/real-input';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import {
  getWhiteboardAnnotateMode,
  getWhiteboardBrushColor,
  getWhiteboardHasPaint,
} from '../../shell/view/view.selectors';
import { ViewState } from '../../shell/view/view.state';
import { WhiteboardAnnotateMode } from '../../shell/view/whiteboard-options';
import { StoryChapter } from '../../story/chapters/story-chapter';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import { StoryChaptersState } from '../../story/chapters/story-chapters.state';
import {
  TakePicture,
  TakePictureFailure,
  TakePictureSuccess,
} from '../../story/pictures/story-thumbnails.actions';
import { ClipboardService } from '../../ui/clipboard/clipboard.service';
import { LayoutState } from '../../ui/layout/layout.state';
import { ViewService } from '../../ui/view-service/view.service';
import { arrangeTexts } from './arrange-texts';
import { createTextBox, dragCorner, findFreePlace } from './text-box';
import { getFileName, ViewWhiteboardComponent } from './view-whiteboard.component';

const { Erase, Paint, Text } = WhiteboardAnnotateMode;

describe('ViewWhiteboardComponent', () => {
  let fixture: ComponentFixture<ViewWhiteboardComponent>;
  let store: Store;
  const copyToClipboard = vi.fn(() => of(true));
  // A function and not a value, because the fixture is made anew for each test and once more
  // within one of them.
  const page = () => fixture.nativeElement as HTMLElement;
  // Read afresh on each call, since texts come and go. They are in document order, and the tests
  // rely on a new text being the last.
  const texts = () => [...page().querySelectorAll<HTMLElement>('[contenteditable]')];
  const setMode = async (mode: WhiteboardAnnotateMode) => {
    store.dispatch(new ViewActions.SetWhiteboardAnnotateMode(mode));
    await fixture.whenStable();
  };
  // Takes coordinates of the window and subtracts the corner of the canvas, counting one canvas
  // pixel for each pixel of the page. The result is red, green, blue and alpha, so an untouched
  // spot gives four zeros.
  const colorAt = (x: number, y: number) => {
    const canvas = page().querySelector('canvas')!;
    const { left, top } = canvas.getBoundingClientRect();
    return Array.from(canvas.getContext('2d')!.getImageData(x - left, y - top, 1, 1).data);
  };
  const press = async (x: number, y: number) => {
    await mouse('mousePressed', [x, y]);
    await mouse('mouseReleased', [x, y]);
    // The pause lets events and timers that the release has set off run first. Asked at once,
    // whenStable could answer before they have changed anything.
    await new Promise((resolve) => setTimeout(resolve, 20));
    await fixture.whenStable();
  };
  const pressOn = async (selector: string) => {
    // Searches the whole document and not just the page of the fixture, because dialogs lie
    // outside it.
    const { x, y, width, height } = document.querySelector(selector)!.getBoundingClientRect();
    await press(x + width / 2, y + height / 2);
  };
  const engine = document.createElement('canvas');
  engine.id = Orvex.canvasId;
  const fitEngine = (width: number, height: number) => {
    // The element gets its size before the event goes out, so whoever measures it on the event
    // finds the new one. Setting cssText also drops other inline styles, such as the scale that
    // one test leaves on this shared element.
    engine.style.cssText = `position: absolute; inset: 0; width: ${width}px; height: ${height}px`;
    Orvex.events.fire('canvas.resized', { canvasWidth: width, canvasHeight: height });
  };
  // Only the numbers that scripts read are changed; the browser window itself keeps its size.
  // Styles that depend on the window therefore don't follow, and real mouse input can't reach
  // beyond the true edges.
  const resizeTo = async (innerWidth: number, innerHeight: number) => {
    vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(innerWidth);
    vi.spyOn(window, 'innerHeight', 'get').mockReturnValue(innerHeight);
    fitEngine(innerWidth, innerHeight);
    await fixture.whenStable();
  };
  /** Also in a window that has another size only for the page. */
  const drawDot = (clientX: number, clientY: number) => {
    // Both events carry the same pointer id and place, so they count as one tap. Being sent to the
    // canvas itself, they also arrive where something else lies above it.
    const gesture = { pointerId: 1, clientX, clientY, bubbles: true };
    for (const type of ['pointerdown', 'pointerup']) {
      page().querySelector('canvas')!.dispatchEvent(new PointerEvent(type, gesture));
    }
  };
  const turnGround = (grey: number) => {
    // Both ends of the gradient get the same grey, so the ground has one shade everywhere: 0 is
    // black and 255 is white.
    const colors = [grey, grey, grey, 1, grey, grey, grey, 1];
    const background = new GradientBackground(colors, 'radial', [0, 100]);
    store.dispatch(new ChapterActions.SetChapters([new StoryChapter({ id: 'c1', background })]));
    store.dispatch(new ChapterActions.SelectChapterById('c1'));
  };
  const pressArrows = async (handle: string, ...keys: string[]) => {
    const control = page().querySelector<HTMLElement>(`[tabindex][aria-label^=${handle}]`)!;
    control.focus();
    // Each key waits for the render, so that the next step starts from the place the last one led
    // to.
    for (const key of keys) {
      control.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
      await fixture.whenStable();
    }
  };

  beforeEach(async () => {
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([ViewState, LayoutState, StoryChaptersState]),
        { provide: ClipboardService, useValue: { copyToClipboard, hasReceiver: () => true } },
        { provide: ViewService, useValue: { toggleWhiteboard: vi.fn() } },
      ],
    });
    store = TestBed.inject(Store);
    // Undoes what an earlier test has set on these shared properties, such as the angle of the
    // camera. It comes before the component and the field of view are bound to them.
    Orvex.properties.applyDefaults();
    // The component must find a playing timeline when it is created: the tests of leaving the
    // whiteboard expect it to play on afterwards.
    Orvex.timeline.playing = true;
    TestBed.runInInjectionContext(bindFieldOfView);
    document.body.append(engine);
    fitEngine(window.innerWidth, window.innerHeight);
    fixture = TestBed.createComponent(ViewWhiteboardComponent);
    // Puts the page behind the engine canvas in document order.
    document.body.append(page());
    await fixture.whenStable();
  });

  it('draws with several fingers, and draws again once all is erased', async () => {
    store.dispatch(new ViewActions.SetWhiteboardBrushColor('#ff0000'));
    // One finger goes right along y = 50 while the other goes left along y = 150, so they pass
    // each other halfway. Points matched by nearness or by order of arrival instead of by finger
    // would be joined wrongly.
    await touch('touchStart', [50, 50], [150, 150]);
    await touch('touchMove', [120, 50], [80, 150]);
    await touch('touchMove', [150, 50], [50, 150]);
    await touch('touchEnd');
    for (const [x, y] of [
      [51, 50],
      [149, 50],
      [51, 150],
      [149, 150],
    ]) {
      expect([x, y, colorAt(x, y)]).toEqual([x, y, [255, 0, 0, 255]]);
    }
    // This is the middle between (120, 50), where the first finger was, and (150, 150), where the
    // second one began. A line that joined the two fingers would pass right here.
    expect(colorAt(135, 100)).toEqual([0, 0, 0, 0]);
    expect(store.selectSnapshot(getWhiteboardHasPaint)).toBe(true);

    store.dispatch(new ViewActions.SetWhiteboardEraserSize(32));
    await setMode(Erase);
    // Two sweeps from 20 to 200 cover both lines, which run from 50 to 150. Once nothing is left,
    // the listener in the tools goes back from Erase to Paint.
    for (const y of [50, 150]) {
      await mouse('mousePressed', [20, y]);
      await mouse('mouseMoved', [60, y]);
      await mouse('mouseMoved', [200, y]);
      await mouse('mouseReleased', [200, y]);
    }
    expect(store.selectSnapshot(getWhiteboardHasPaint)).toBe(false);
    expect(store.selectSnapshot(getWhiteboardAnnotateMode)).toBe(Paint);
  });

  it('leaves the browser no stroke to scroll on with, unless the page is enlarged', () => {
    const scale = vi.spyOn(visualViewport!, 'scale', 'get');
    const isKept = [1, 2].map((value) => {
      scale.mockReturnValue(value);
      const move = new TouchEvent('touchmove', { bubbles: true, cancelable: true });
      // dispatchEvent returns false when a listener has prevented the default, so the negation
      // says whether the whiteboard kept the move for itself. At scale 1 it does, at scale 2 the
      // browser may pan.
      return !page().querySelector('canvas')!.dispatchEvent(move);
    });
    expect(isKept).toEqual([true, false]);
  });

  it('leaves the next drawing the brush', async () => {
    await setMode(Text);
    fixture.destroy();
    expect(store.selectSnapshot(getWhiteboardAnnotateMode)).toBe(Paint);
  });

  it('begins a stroke where it is begun, also when another tool has broken off the last one', async () => {
    // The mouse is still down when the tools change, so this stroke never gets its release under
    // the tool that began it. What was remembered of it must not leak into the next one.
    await mouse('mousePressed', [20, 50]);
    await mouse('mouseMoved', [60, 50]);
    await setMode(Erase);
    await setMode(Paint);
    await mouse('mouseReleased', [60, 50]);
    await mouse('mousePressed', [60, 150]);
    await mouse('mouseMoved', [100, 150]);
    await mouse('mouseReleased', [100, 150]);
    // The point (80, 100) lies halfway between the end of the broken stroke at (60, 50) and the
    // start of the next at (60, 150) drawn to (100, 150), so it would be painted if the old start
    // were joined to the new end. The point (80, 150) lies within the second stroke.
    expect([colorAt(80, 100)[3], colorAt(80, 150)[3]]).toEqual([0, 255]);
  });

  it('can clear the first line before all have lifted their hands', async () => {
    await touch('touchStart', [50, 50]);
    await touch('touchMove', [100, 50]);
    // The finger is still down here, so the flag has to be set while drawing and not on release.
    // It is lifted afterwards so that it doesn't rest on the page in the next test.
    expect(store.selectSnapshot(getWhiteboardHasPaint)).toBe(true);
    await touch('touchEnd');
  });

  it('writes in what can be read on the ground, until somebody chooses a color', () => {
    const brush = () => store.selectSnapshot(getWhiteboardBrushColor);
    turnGround(0);
    expect(brush()).toBe('#ffffff');
    turnGround(255);
    expect(brush()).toBe('#000000');
    // Up to here the brush follows the ground, white on black and black on white. The explicit
    // choice ends that, so the next change of ground leaves the red alone.
    store.dispatch(new ViewActions.SetWhiteboardBrushColor('#ff0000'));
    turnGround(0);
    expect(brush()).toBe('#ff0000');
  });

  it('sets off only what was drawn and written on a ground of another shade', async () => {
    /** Beside dots of 8 pixels, and around texts. */
    const readEdges = async () => {
      await fixture.whenStable();
      // The dots stand at 100 and 250 with a radius of 4, so the pixels at 104 and 254 lie just
      // outside them. Only an edge can color these, and its red value tells a white edge (255)
      // from a black one (0).
      const beside = [104, 254].map((x) => {
        const [red, , , alpha] = colorAt(x, 200);
        return alpha > 128 ? red : 'none';
      });
      const around = texts().map((text) => {
        const { textShadow } = getComputedStyle(text);
        // The computed shadow starts with its color, such as "rgb(255, 255, 255)". After the
        // prefix is cut off, parseInt stops at the first comma and gives the red value.
        return textShadow === 'none' ? 'none' : parseInt(textShadow.slice('rgb('.length));
      });
      return { beside, around };
    };
    const write = async (x: number) => {
      await setMode(Paint);
      drawDot(x, 200);
      await setMode(Text);
      await press(x, 100);
      document.execCommand('insertText', false, 'Aorta');
      // In Text mode this press ends the text just written and begins none, so each call leaves
      // exactly one text.
      await press(300, 300);
    };
    // The brush is black on this ground, and white after the turn to black. So the first dot and
    // text need an edge only on black, the second ones only on white, as the expectations below
    // say in turn.
    turnGround(255);
    await write(100);
    expect(await readEdges()).toEqual({ beside: ['none', 'none'], around: ['none'] });
    turnGround(0);
    await write(250);
    await press(110, 110); // The tools take its colour.
    expect(await readEdges()).toEqual({ beside: [255, 'none'], around: [255, 'none'] });
    turnGround(255);
    expect(await readEdges()).toEqual({ beside: ['none', 0], around: ['none', 0] });
  });

  it('leaves no edge of what is erased, here or on another ground', async () => {
    turnGround(255);
    for (const x of [100, 200, 300]) drawDot(x, 100);
    // The first dot is erased on the ground it was drawn on, the second after the turn, when it
    // already has an edge. The third stays, to show that edges do appear on this ground.
    await setMode(Erase);
    drawDot(100, 100);
    turnGround(0);
    drawDot(200, 100);
    const edges = [104, 204, 304].map((x) => colorAt(x, 100)[3] > 64);
    expect(edges).toEqual([false, false, true]);
  });

  it('draws nothing with the fingers that shrink an enlarged page, also when one comes late', async () => {
    vi.spyOn(visualViewport!, 'scale', 'get').mockReturnValue(2);
    await touch('touchStart', [50, 50]);
    await touch('touchMove', [80, 50]);
    expect(colorAt(65, 50)[3]).toBe(255);
    // With the second finger the gesture becomes one that shrinks the page, so the line begun by
    // the first has to be taken back. The moves after one finger has lifted must not start a new
    // line either.
    await touch('touchStart', [80, 50], [150, 150]);
    await touch('touchMove', [100, 50], [130, 150]);
    await touch('touchEnd', [100, 50]);
    await touch('touchMove', [100, 150, 1]);
    await touch('touchEnd');
    expect(store.selectSnapshot(getWhiteboardHasPaint)).toBe(false);
  });

  it('keeps an enlarged page cleared, also when a second finger shrinks it', async () => {
    vi.spyOn(visualViewport!, 'scale', 'get').mockReturnValue(2);
    // This dot is there before the stroke. When the second finger takes the stroke back, a picture
    // remembered from its beginning would bring the dot back too, although Clear has come in
    // between.
    await press(150, 150);
    await touch('touchStart', [50, 50]);
    await touch('touchMove', [80, 50]);
    page().querySelector<HTMLElement>('[aria-label=Clear]')!.click();
    await touch('touchStart', [80, 50], [150, 250]);
    await touch('touchMove', [100, 50], [130, 250]);
    await touch('touchEnd');
    expect(colorAt(150, 150)[3]).toBe(0);
  });

  it('keeps what is drawn on the model and in view, whatever size the window gets', async () => {
    const { innerWidth: width, innerHeight: height } = window; // Upright
    const [red, nothing] = [
      [255, 0, 0, 255],
      [0, 0, 0, 0],
    ];
    // The brush of 8 pixels gives dots with a radius of 4, and the sums below count on that.
    store.dispatch(new ViewActions.SetWhiteboardBrushColor('#ff0000'));
    store.dispatch(new ViewActions.SetWhiteboardBrushSize(8));
    await press(10, height - 10);
    await press(width / 2 + 30, height / 2);
    await resizeTo(height, width);
    // The lower dot reaches down to height - 6, which is height / 2 - 6 from the middle, and only
    // width / 2 is left there after the turn. The ratio is width / (height - 12): for 400 by 800
    // it is 400 / 788, about 0.51.
    const scale = width / (height - 12); // The lower dot ends at the edge.
    // Places are scaled from the middle of the window. At 400 by 800 the dot from x = 10 comes to
    // 400 - 0.51 * 190, about 304, and its center lies 4 scaled pixels above the lower edge, at
    // about 398.
    const lowest = colorAt(height / 2 + scale * (10 - width / 2), width - scale * 4);
    expect([lowest, colorAt(height / 2 + scale * 30, width / 2)]).toEqual([red, red]);
    await resizeTo(2 * width, 2 * height);
    // Both sides have twice their first length now, so distances double: 10 becomes 20, and width
    // / 2 + 30 becomes width + 60. The detour through the flat window has left no trace.
    expect([colorAt(20, 2 * height - 20), colorAt(width + 60, height)]).toEqual([red, red]);

    drawDot(2 * width - 50, 50);
    // A new dot is 8 pixels wide on the screen, whatever the scale of the older ones. If it were
    // doubled with them, its radius would be 8 and the points 6 pixels away would be red.
    const around = [-6, -2, 2, 6].map((distance) => colorAt(2 * width - 50 + distance, 50));
    expect(around).toEqual([nothing, red, red, nothing]);
    await resizeTo(width, height);
    expect([colorAt(10, height - 10), colorAt(width - 25, 25)]).toEqual([red, red]);
    page().querySelector<HTMLElement>('[aria-label=Clear]')!.click();
    expect(store.selectSnapshot(getWhiteboardHasPaint)).toBe(false);
    expect(colorAt(10, height - 10)).toEqual(nothing);
  });

  it('shows as much around a drawing on an upright phone, also in a chapter with its own angle', async () => {
    const { innerWidth: width, innerHeight: height } = window;
    Orvex.properties.set({ 'camera.optics.fov': 50 });
    await resizeTo(height, width);
    drawDot(height / 2 + 60, width / 2);
    await resizeTo(width, height);
    // The shorter side measures the same before and after the turn, so the scale is 1 and the dot
    // stays 60 pixels from the middle. This has to hold for an angle of 50 as well as for the
    // default.
    expect(colorAt(width / 2 + 60, height / 2)[3]).toBe(255);
  });

  it('stays on the model where an upright phone is too narrow for all that was drawn', async () => {
    await resizeTo(844, 390);
    // This dot lies 412 pixels from the middle and can't be kept in view: upright there are only
    // 195 to each side. The other one, 60 from the middle, shows that the scale still follows the
    // model.
    drawDot(10, 195);
    drawDot(422 + 60, 195);
    await resizeTo(390, 844);
    // The scene is drawn with no wider angle, from top to bottom.
    const scale = (844 * Math.tan((55 * Math.PI) / 360)) / (390 * Math.tan(Math.PI / 3));
    expect(colorAt(195 + 60 * scale, 422)[3]).toBe(255);
    // At a scale of 0.65 the dot has a radius of about 2.6, so 5 pixels nearer to the middle there
    // is nothing. This tells the exact scale from one that is merely close.
    expect(colorAt(195 + 60 * scale - 5, 422)[3]).toBe(0);
  });

  it('keeps a stroke under the hand while the model moves aside', async () => {
    const { innerWidth: width, innerHeight: height } = window;
    const [x, y] = [Math.round(width / 2), Math.round(height / 2)];
    await mouse('mousePressed', [x - 40, y]);
    await mouse('mouseMoved', [x, y]);
    // The canvas gets 160 pixels wider while its height stays, so the middle of the model moves 80
    // to the right without any change of scale.
    fitEngine(width + 160, height);
    await mouse('mouseMoved', [x + 1, y]);
    await mouse('mouseReleased', [x + 1, y]);
    // Only once it is done, it goes with the model.
    expect([-38, -20, 0, 40].map((way) => colorAt(x + way, y)[3])).toEqual([255, 255, 255, 0]);
    fitEngine(width, height);
    // Now the model goes back by 80 and takes the finished line along, to between x - 120 and x -
    // 79, so nothing is left at x.
    expect(colorAt(x, y)[3]).toBe(0);
  });

  it('keeps on the model what was being drawn when a phone is turned', async () => {
    const { innerWidth: width, innerHeight: height } = window;
    const [x, y] = [Math.round(width / 2), Math.round(height / 2)];
    await touch('touchStart', [x - 60, y]);
    await touch('touchMove', [x - 20, y]);
    await resizeTo(height, width);
    await touch('touchEnd');
    await resizeTo(width, height);
    // The finger went from -60 to -20, so -40 is the middle of the line and 0 lies beyond its end.
    // The turn in mid-stroke must neither lose the line nor stretch it.
    expect([-40, 0].map((way) => colorAt(x + way, y)[3])).toEqual([255, 0]);
  });

  it('keeps texts on the model as far as the window reaches', async () => {
    const { innerWidth: width, innerHeight: height } = window;
    await setMode(Text);
    await press(250, 300);
    const placeOf = () => {
      const { x, y } = texts()[0].getBoundingClientRect();
      return [x, y].map(Math.round);
    };
    await resizeTo(2 * width, 2 * height);
    expect(placeOf()).toEqual([500, 600]);
    await resizeTo(80, height);
    // The place kept on the model would lie outside 80 pixels, so the text is shown at the edge.
    // That limit counts for display alone: after the last resize it stands at 250, 300 again.
    expect(placeOf()[0]).toBe(0);
    await resizeTo(width, 80);
    expect(placeOf()[1]).toBeGreaterThanOrEqual(0);
    await resizeTo(width, height);
    expect(placeOf()).toEqual([250, 300]);
    // Paper scales them with the model.
    engine.style.scale = '0.5';
    Orvex.events.fire('canvas.resized', { canvasWidth: width, canvasHeight: height });
    await fixture.whenStable();
    expect(placeOf()).toEqual([250, 300]);
  });

  it('scales texts with what is drawn around them, and from the size that one chooses there', async () => {
    const { innerWidth: width, innerHeight: height } = window;
    await setMode(Text);
    await press(100, 300);
    document.execCommand('insertText', false, 'Diastole, pulse 70');
    await fixture.whenStable();
    // The range measures the letters themselves, because the box alone could grow while the
    // letters keep their size.
    const words = new Range();
    words.selectNodeContents(texts()[0]);
    const measure = () =>
      [texts()[0], words].flatMap((part) => {
        const { x, y, width, height } = part.getBoundingClientRect();
        return [x, y, width, height];
      });
    const before = measure();
    for (const times of [0.5, 1, 2]) {
      await resizeTo(width * times, height * times);
      expect(measure()).toEqual(before.map((value) => expect.closeTo(value * times, 1)));
    }
    const doubled = words.getBoundingClientRect();
    // In the doubled window 32 is the size these letters already have on the screen, so nothing
    // changes. A chosen size counts in pixels as one sees them, and here it equals 16 at the first
    // window size.
    store.dispatch(new ViewActions.SetWhiteboardTextSize(32));
    await fixture.whenStable();
    expect(words.getBoundingClientRect().width).toBe(doubled.width);
    await resizeTo(width, height);
    await press(110, 310); // The tools take its size, and leave it alone.
    expect(words.getBoundingClientRect().width).toBeCloseTo(doubled.width / 2, 1);
    // Back in the first window the letters show at 16, so the same choice now doubles them.
    store.dispatch(new ViewActions.SetWhiteboardTextSize(32));
    await fixture.whenStable();
    expect(words.getBoundingClientRect().width).toBeCloseTo(doubled.width, 1);
  });

  it('leaves letters their size while the keyboard of a phone is open, and then the text its place', async () => {
    // Any media query is answered with yes, so the page takes itself for a touch device.
    vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
    const { innerWidth: width, innerHeight: height } = window;
    await setMode(Text);
    await press(100, 300);
    const measure = () => {
      const { x, y, width } = texts()[0].getBoundingClientRect();
      // The width on the screen divided by the layout width gives the scale set by transforms: 1
      // means that the letters are neither shrunk nor enlarged.
      return [x, y, width / texts()[0].offsetWidth];
    };
    const before = measure();
    // The low window of 190 stands for the opened keyboard. The second round checks that the first
    // closing has left nothing behind that would shift or scale the text when the keyboard opens
    // again.
    for (const words of ['Diastole, pulse 70', ' and systole, pulse 140']) {
      await resizeTo(width, 190);
      document.execCommand('insertText', false, words);
      await fixture.whenStable();
      expect(measure()[2]).toBeCloseTo(1);
      await resizeTo(width, height);
      expect(measure()).toEqual(before.map((value) => expect.closeTo(value)));
    }
    // This press ends the text. From then on it scales with the window like any other, as half the
    // size shows.
    await press(300, 200);
    await resizeTo(width / 2, height / 2);
    expect(measure()[2]).toBeCloseTo(0.5);
  });

  it('leaves a text its place and size when the window gets lower as somebody taps', async () => {
    const { innerWidth: width, innerHeight: height } = window;
    await setMode(Text);
    drawDot(100, 300);
    // The page hears of it before the model has its new place.
    vi.spyOn(window, 'innerHeight', 'get').mockReturnValue(0.6 * height);
    Orvex.events.fire('canvas.resized', { canvasWidth: width, canvasHeight: height });
    await fixture.whenStable();
    await resizeTo(width, 0.6 * height);
    await resizeTo(width, height);
    const { x, y, width: shown } = texts()[0].getBoundingClientRect();
    expect([x, y, shown / texts()[0].offsetWidth]).toEqual(
      [100, 300, 1].map((value) => expect.closeTo(value)),
    );
  });

  it('keeps texts apart while a phone is turned, and then puts them back', async () => {
    const { innerWidth: width, innerHeight: height } = window;
    const measure = () => texts().map((text) => text.getBoundingClientRect());
    await setMode(Text);
    await press(100, 200);
    // The long text fills many lines in an upright window. The press at (300, 100) ends it, and
    // the next one begins the second text below it.
    document.execCommand('insertText', false, 'heart beat '.repeat(18));
    await press(300, 100);
    await press(215, 250);
    document.execCommand('insertText', false, 'Aorta');
    await fixture.whenStable();
    const before = measure();
    await resizeTo(height, width);
    const [long, short] = measure();
    // In the flat window the long text is laid out wider and therefore lower, and the short one
    // moves to its right side. Turned back, both must match the first measurements exactly, so the
    // arrangement may not replace the stored places.
    expect(long.height).toBeLessThan(before[0].height);
    expect(short.left).toBeGreaterThanOrEqual(long.right);
    await resizeTo(width, height);
    expect(measure()).toEqual(before);
  });

  it.each([
    ['move', [10, 20, 0, 0]],
    ['se', [0, 0, 10, 20]],
  ])('drags a text by "%s" from where it is when the tablet is turned', async (name, change) => {
    const { innerWidth: width, innerHeight: height } = window;
    await setMode(Text);
    await press(100, 100);
    const [text] = texts();
    text.textContent = 'Aorta';
    const measure = () => {
      const { x, y, width, height } = text.getBoundingClientRect();
      return [x, y, width, height];
    };
    const handle = page().querySelector(`.whiteboard-label__handle--${name}`)!;
    const send = async (type: string, clientX: number, clientY: number) => {
      const init = { pointerId: 1, pointerType: 'touch', clientX, clientY, bubbles: true };
      handle.dispatchEvent(new PointerEvent(type, init));
      await fixture.whenStable();
    };
    await send('pointerdown', 150, 90);
    await send('pointermove', 180, 120);
    await resizeTo(height, width);
    const before = measure();
    // The first move after the turn jumps from (180, 120) to (300, 20), which is the turning of
    // the tablet and not a drag. It only sets a new start, so what counts is the way from there to
    // (310, 40): 10 and 20.
    await send('pointermove', 300, 20);
    await send('pointermove', 310, 40);
    await send('pointerup', 310, 40);
    const way = measure().map((value, index) => Math.round(value - before[index]));
    expect(way).toEqual(change);
  });

  it('shows what one writes above the tools, with the keyboard of a phone and without', async () => {
    const { innerWidth, innerHeight } = window;
    await setMode(Text);
    await press(100, innerHeight - 100);
    // Three hundred pixels less height is what a keyboard takes. The text was begun below the new
    // lower edge, so it has to move up to be seen.
    await resizeTo(innerWidth, innerHeight - 300);
    document.execCommand('insertText', false, 'The beat starts here and goes on to the ventricles');
    await fixture.whenStable();
    const getBottom = () => texts()[0].getBoundingClientRect().bottom;
    // The last 64 pixels of the window belong to the tools, and a text that grows to more lines
    // must still end above them.
    expect(getBottom()).toBeLessThanOrEqual(innerHeight - 300 - 64);
    await resizeTo(innerWidth, innerHeight);
    expect(getBottom()).toBeLessThanOrEqual(innerHeight - 64);
  });

  it.each([
    ['written there', 16, 16, 256],
    ['of large letters', 32, 4, 256],
    ['from before the phone was turned', 16, 16, 600],
  ])('keeps a long text whole in a low window, %s', async (_, size, beats, heightBefore) => {
    await setMode(Text);
    await resizeTo(320, heightBefore);
    await press(160, 120);
    store.dispatch(new ViewActions.SetWhiteboardTextSize(size));
    document.execCommand('insertText', false, 'heart beat '.repeat(beats));
    await fixture.whenStable();
    await resizeTo(320, 256);
    const [text] = texts();
    const { left, right, top, bottom } = text.getBoundingClientRect();
    expect(left).toBeGreaterThanOrEqual(0);
    expect(right).toBeLessThanOrEqual(320);
    expect(top).toBeGreaterThanOrEqual(0);
    expect(bottom).toBeLessThanOrEqual(256 - 64);
    // The box fitting into the window is not enough: the content may not be taller than the box
    // either, or its last lines would be cut off.
    expect(text.scrollHeight).toBeLessThanOrEqual(text.clientHeight);
  });

  it('undoes only what was typed in the text that has the focus', async () => {
    await setMode(Text);
    const pressKey = (key: string, target = document.activeElement!) => {
      // On a Cyrillic layout the key that is Z elsewhere gives another letter, so the shortcut has
      // to be recognized by the place of the key, its code.
      const code = key === 'я' ? 'KeyZ' : '';
      const init = { key, code, ctrlKey: true, bubbles: true, cancelable: true };
      // True means that the whiteboard prevented the default, so the browser's own undo does not
      // run as well.
      return !target.dispatchEvent(new KeyboardEvent('keydown', init));
    };
    const read = () => texts().map((text) => text.innerText.trim());
    // Letters come one by one as from a keyboard. How they are grouped into steps is what the test
    // looks at, and a single insertion would hide it.
    const write = (text: string) =>
      [...text].forEach((character) => document.execCommand('insertText', false, character));
    await press(100, 100);
    write('Aorta');
    // The first press ends "Aorta", the second begins a new text at the same spot.
    await press(300, 200);
    await press(300, 200);
    write('Left vein');
    pressKey('z');
    expect(read()).toEqual(['Aorta', 'Left']);
    // One of these removes "Left" and the others find nothing to undo. They are still taken from
    // the browser, whose history covers the page and would go on with "Aorta".
    for (let time = 0; time < 3; time++) expect(pressKey('z')).toBe(true);
    expect(read()).toEqual(['Aorta', '']);
    for (let time = 0; time < 4; time++) pressKey('y');
    expect(read()).toEqual(['Aorta', 'Left vein']);
    // Outside a text the shortcut is kept from the browser too, and no text changes.
    expect(pressKey('z', document.body)).toBe(true);
    // The caret goes before "vein", so the next words land in the middle. Undo has to restore the
    // place as well as the letters.
    getSelection()!.modify('move', 'backward', 'word');
    write('x');
    pressKey('я');
    write('axillary ');
    expect(read()).toEqual(['Aorta', 'Left axillary vein']);
    pressKey('z');
    pressKey('z');
    expect(read()).toEqual(['Aorta', 'Left vein']);
    // Inserted in one go, like a paste, and followed by a typed character. They are separate
    // steps, so one undo takes the "!" and leaves "renal ".
    document.execCommand('insertText', false, 'renal ');
    write('!');
    pressKey('z');
    expect(read()).toEqual(['Aorta', 'Left renal vein']);
  });

  it.each(['[aria-label=Eraser]', '[aria-label=Download]', '.whiteboard-label__handle--move'])(
    'goes on writing after a press on %s',
    async (selector) => {
      await setMode(Text);
      await press(100, 100);
      document.execCommand('insertText', false, 'Aort');
      // Takes the focus from the text before the press. If the press didn't give it back, the last
      // letter would not reach the text.
      document.querySelector<HTMLElement>(selector)!.focus();
      await pressOn(selector);
      document.execCommand('insertText', false, 'a');
      expect(texts()[0].textContent).toBe('Aorta');
    },
  );

  it('goes on writing where one was also when the browser forgets it with the press', async () => {
    await setMode(Text);
    await press(100, 100);
    document.execCommand('insertText', false, 'Aort');
    // Plays a browser that drops the selection on a press. The "a" still has to follow "Aort", so
    // the place of the caret must be remembered apart from the selection.
    page().addEventListener('mousedown', () => getSelection()!.removeAllRanges());
    await pressOn('.whiteboard-label__handle--move');
    document.execCommand('insertText', false, 'a');
    expect(texts()[0].textContent).toBe('Aorta');
  });

  it('writes what is typed over a menu that was opened by mouse, not by keyboard', async () => {
    const pressKey = (key: string) =>
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    const isInMenu = () => expect(document.activeElement?.role).toBe('menuitem');
    await setMode(Text);
    await press(100, 100);
    document.execCommand('insertText', false, 'Aort');
    await pressOn('[aria-label=Color]');
    await vi.waitFor(isInMenu);
    // The key arrives at a menu item. It has to move the focus back to the text before the browser
    // would insert the letter, which the next line does in its place.
    pressKey('a');
    document.execCommand('insertText', false, 'a');
    expect(texts()[0].textContent).toBe('Aorta');
    await fixture.whenStable();
    // No press has closed the menu. The input event reached the document, where the tools close
    // their menus.
    expect(page().querySelector('[aria-expanded=true]')).toBeNull();
    // Makes the keyboard the last input used, and click() sends no pointer events, so this opening
    // counts as one by keyboard. There the letter belongs to the menu, and the focus stays.
    pressKey('Tab');
    const tool = page().querySelector<HTMLElement>('[aria-label=Color]')!;
    tool.focus();
    tool.click();
    await vi.waitFor(isInMenu);
    pressKey('a');
    isInMenu();
  });

  it.each(['Text', 'Color'])('opens "%s" on what is chosen', async (name) => {
    await setMode(Text);
    await TestBed.inject(Store).dispatch(new ViewActions.SetWhiteboardBrushColor('#ff0000'));
    await pressOn(`[aria-label=${name}]`);
    // The menu must focus the item marked as current, not simply its first one. The focus moves
    // only after the menu has opened, hence the waiting.
    const isCurrent = () => expect(document.activeElement?.textContent).toContain('current');
    await vi.waitFor(isCurrent);
  });

  it('goes on with a text for whoever types after a finger has chosen a colour', async () => {
    await setMode(Text);
    await press(100, 100);
    document.execCommand('insertText', false, 'Aort');
    const { x, y } = document.querySelector('[aria-label=Color]')!.getBoundingClientRect();
    // A point 10 pixels inside the corner is enough to hit the button. Touch leaves the focus on
    // other elements than a mouse does, so this way is checked by itself.
    await touch('touchStart', [x + 10, y + 10]);
    await touch('touchEnd');
    await vi.waitFor(() => expect(document.activeElement?.role).toBe('menuitem'));
    const key = new KeyboardEvent('keydown', { key: 'a', bubbles: true });
    document.activeElement!.dispatchEvent(key);
    document.execCommand('insertText', false, 'a');
    expect(texts()[0].textContent).toBe('Aorta');
  });

  it('writes where one taps, and keeps only what holds a text', async () => {
    await setMode(Text);
    await press(100, 100);
    expect(document.activeElement).toBe(texts()[0]);
    // The press ends the open text and, since that is empty, removes it. It doesn't begin another:
    // that takes a further press.
    await press(300, 200);
    expect(texts()).toHaveLength(0);
    await press(100, 100);
    texts()[0].textContent = 'Aorta';
    await touch('touchStart', [300, 200]);
    await touch('touchEnd');
    await fixture.whenStable();
    expect(document.activeElement).toBe(document.body);
    // With no text in focus this inserts nothing, which proves that the tap has really ended the
    // writing and not just hidden the handles.
    document.execCommand('insertText', false, 's');
    expect(texts().map(({ textContent }) => textContent)).toEqual(['Aorta']);
    expect(page().querySelector('.whiteboard-label__handle')).toBeNull();

    // This lies inside the box of 110 by 40 that begins at (100, 100), so it takes up the text
    // again and shows its handles.
    await press(120, 110);
    page()
      .querySelector('.whiteboard-label__handle')!
      .dispatchEvent(new KeyboardEvent('keydown', { key: 'Backspace', bubbles: true }));
    await fixture.whenStable();
    expect(texts()).toHaveLength(0);
    // The handle that had the focus is removed with the text, so the focus goes to the pressed
    // tool and not to the body.
    expect(document.activeElement?.ariaLabel).toBe('Text');

    await press(100, 100);
    expect(texts()).toHaveLength(1);
    // After the reset no text may count as open. If one did, the next press would merely end it
    // and leave none.
    fixture.componentInstance.reset();
    await press(300, 200);
    expect(texts()).toHaveLength(1);
  });

  it('leaves the text to whoever has begun it while another hand rested there', async () => {
    await setMode(Text);
    // This finger rests while the mouse begins a text. Its lifting must neither end that text nor
    // begin one at (50, 300).
    await touch('touchStart', [50, 300]);
    await press(100, 100);
    await touch('touchEnd');
    await fixture.whenStable();
    expect(texts()).toHaveLength(1);
    expect(document.activeElement).toBe(texts()[0]);
  });

  it.each([
    ['before', ['touch', 'pen']],
    ['after', ['pen', 'touch']],
  ])('only ends a text with a pen whose hand lands %s it', async (_, pointerTypes) => {
    await setMode(Text);
    await press(100, 100);
    texts()[0].textContent = 'Aorta';
    const canvas = page().querySelector('canvas')!;
    const send = (type: string, pointerType: string) => {
      // The length of the type gives two different ids, 5 for touch and 3 for pen. Both are
      // primary, since browsers name one primary pointer for each type, so that flag can't tell
      // the hand from the pen.
      const init = { pointerId: pointerType.length, pointerType, isPrimary: true, bubbles: true };
      canvas.dispatchEvent(new PointerEvent(type, { ...init, clientX: 300, clientY: 200 }));
    };
    for (const pointerType of pointerTypes) send('pointerdown', pointerType);
    // Only the pen is lifted, and the hand stays down to the end. Together they end the open text
    // without beginning one, and the next tap of the pen begins the second.
    send('pointerup', 'pen');
    await fixture.whenStable();
    expect(texts()).toHaveLength(1);
    send('pointerdown', 'pen');
    send('pointerup', 'pen');
    await fixture.whenStable();
    expect(texts()).toHaveLength(2);
  });

  it('writes with the tap that closes an open menu, and draws only with a stroke', async () => {
    const isMenuOpen = () => !!page().querySelector('[aria-expanded=true]');
    const openMenu = async (tool: string) => {
      // A click from script sends no pointerdown, so the menu opens without the tools first seeing
      // a press.
      page().querySelector<HTMLElement>(`[aria-label=${tool}]`)!.click();
      await fixture.whenStable();
      expect(isMenuOpen()).toBe(true);
    };
    const stroke = async (from: number, to: number) => {
      await mouse('mousePressed', [from, 100]);
      await mouse('mouseMoved', [to, 100]);
      await mouse('mouseReleased', [to, 100]);
    };
    await openMenu('Brush');
    await press(100, 100);
    expect([isMenuOpen(), colorAt(100, 100)[3]]).toEqual([false, 0]);
    await openMenu('Brush');
    // Four pixels are too short a way to count as a stroke, so this is still the tap that closes
    // the menu and leaves no dot. Once no menu is open, the same tap draws.
    await stroke(100, 104); // Hands tremble.
    expect([isMenuOpen(), colorAt(102, 100)[3]]).toEqual([false, 0]);
    await press(100, 100);
    expect(colorAt(100, 100)[3]).toBe(255);
    await openMenu('Color');
    await stroke(200, 240);
    // The stroke is painted from near its start at 200, so the part made before it was known to be
    // a stroke is not lost.
    expect([isMenuOpen(), colorAt(201, 100)[3]]).toEqual([false, 255]);
    await openMenu('Text');
    await press(100, 200);
    expect(isMenuOpen()).toBe(false);
    expect(document.activeElement).toBe(texts()[0]);
  });

  it('opens one menu in place of the other, also by key', async () => {
    // Brush comes twice, to show that a menu closed by another one opens again.
    for (const tool of ['Brush', 'Color', 'Brush']) {
      page().querySelector<HTMLElement>(`[aria-label=${tool}]`)!.click();
      await fixture.whenStable();
      const open = [...page().querySelectorAll('[aria-expanded=true]')];
      expect(open.map(({ ariaLabel }) => ariaLabel)).toEqual([tool]);
      // Closing the first menu must not send the focus back to its button, or the keys would miss
      // the new menu.
      expect(document.activeElement!.closest('.view-whiteboard-menu')).not.toBeNull();
    }
  });

  it('lets those who use the keyboard place texts as well', async () => {
    await setMode(Text);
    const write = page().querySelector<HTMLElement>('.view-whiteboard__write')!;
    const writeThere = async (words: string) => {
      write.focus();
      // The control stands where the text will be while it has the focus. The new text must appear
      // at exactly that place.
      const shown = placeOf(write).slice(0, 2);
      write.click();
      await vi.waitFor(() => expect(document.activeElement).toBe(texts().at(-1)));
      await fixture.whenStable();
      expect(placeOf(texts().at(-1)!).slice(0, 2)).toEqual(shown);
      texts().at(-1)!.textContent = words;
    };
    const placeOf = (element: HTMLElement) => {
      const { x, y, width, height } = element.getBoundingClientRect();
      // Counted from the middle of the window, where the first text is placed, so that the numbers
      // don't depend on the window size.
      return [x - innerWidth / 2, y - innerHeight / 2, width, height];
    };
    await writeThere('Aorta');
    // An arrow key moves or resizes by 8 pixels. Five to the left and one up give -40 and -8, and
    // resizing once each way turns 110 by 40 into 118 by 48.
    await pressArrows('Move', ...Array<string>(5).fill('ArrowLeft'), 'ArrowUp');
    await pressArrows('Resize', 'ArrowRight', 'ArrowDown');
    await writeThere('Heart');
    await pressArrows('Move', 'ArrowDown');
    expect(texts().map(placeOf)).toEqual([
      [-40, -8, 118, 48],
      [78, 8, 110, 40],
    ]);
    texts()[0].focus();
    await fixture.whenStable();
    await pressArrows('Move', 'ArrowUp');
    expect(placeOf(texts()[0])).toEqual([-40, -16, 118, 48]);
    // More steps than there is room for: the text stops 22 pixels below the upper edge, and its
    // growth below stops 12 pixels before the right one.
    await pressArrows('Move', ...Array<string>(99).fill('ArrowUp'));
    expect(texts()[0].getBoundingClientRect().top).toBe(22);
    await pressArrows('Resize', ...Array<string>(200).fill('ArrowRight'));
    expect(texts()[0].getBoundingClientRect().right).toBe(innerWidth - 12);
    // An empty text placed by keyboard also goes as soon as the focus leaves it.
    await writeThere('');
    write.focus();
    await fixture.whenStable();
    expect(texts()).toHaveLength(2);
  });

  it('places them beside the labels that the model shows', async () => {
    await setMode(Text);
    const write = page().querySelector<HTMLElement>('.view-whiteboard__write')!;
    const findPlace = async (style: string) => {
      const label = document.createElement('div');
      label.className = 'label__tag';
      // The given style comes last, so its inset and height win over the ones before. By default
      // the label has its upper left corner in the middle of the window, right where a text would
      // go.
      label.style.cssText = `position: fixed; inset: 50% auto auto 50%; height: 60px; ${style}`;
      document.body.append(label);
      // The place is looked for when the control gets the focus, so it has to lose it first if an
      // earlier call left it there.
      write.blur();
      write.focus();
      await fixture.whenStable();
      label.remove();
      const { x, y } = write.getBoundingClientRect();
      return [x - innerWidth / 2, y - innerHeight / 2];
    };
    // A label 80 pixels wide pushes the text to its right edge, while one that is hidden takes no
    // room.
    expect(await findPlace('width: 80px')).toEqual([80, 0]);
    expect(await findPlace('width: 80px; visibility: hidden')).toEqual([0, 0]);
    // Without room beside it, as much of it as can be stays in sight.
    expect(await findPlace('inset: 0 0 0 9px; height: auto')).toEqual([-innerWidth / 2, 0]);
  });

  it('shows a text whole, however it is pasted, enlarged and resized', async () => {
    await setMode(Text);
    await press(100, 100);
    const [text] = texts();
    expect([text.offsetWidth, text.offsetHeight]).toEqual([110, 40]);
    const isWhole = () => {
      const lastWord = new Range();
      // The range starts after "Beat of the left " and covers the last word. A single rectangle
      // means that the word isn't broken over two lines, and the heights show that no line is cut
      // off.
      lastWord.setStart(text.firstChild!, 'Beat of the left '.length);
      lastWord.setEndAfter(text.firstChild!);
      return lastWord.getClientRects().length === 1 && text.scrollHeight <= text.clientHeight;
    };
    document.execCommand('insertText', false, 'Beat of the left ventricle');
    await fixture.whenStable();
    expect(isWhole()).toBe(true);
    store.dispatch(new ViewActions.SetWhiteboardTextSize(32));
    await fixture.whenStable();
    expect(isWhole()).toBe(true);
    // Twenty steps of 8 pixels would make the box far too narrow. It stops at the width of the
    // longest word, which in large letters is more than the 110 it began with.
    await pressArrows('Resize', 'ArrowUp', ...Array<string>(20).fill('ArrowLeft'));
    expect(isWhole()).toBe(true);
    expect(text.offsetWidth).toBeGreaterThan(110);
    const { x, y, right, bottom } = text.getBoundingClientRect();
    await mouse('mousePressed', [x, y]);
    await mouse('mouseMoved', [right - 30, bottom - 20]);
    await mouse('mouseReleased', [right - 30, bottom - 20]);
    await fixture.whenStable();
    expect(isWhole()).toBe(true);
    const after = text.getBoundingClientRect();
    // Pulling the upper left corner past the smallest size must not push the box along: the
    // opposite corner stays where it was.
    expect([after.right, after.bottom]).toEqual([right, bottom]);
    // A word without a gap that is wider than the window has to be broken, since the box may not
    // grow beyond the edge for it.
    document.execCommand('insertText', false, 's'.repeat(200));
    await fixture.whenStable();
    expect(text.getBoundingClientRect().right).toBeLessThanOrEqual(innerWidth);
  });

  it('asks before it closes with a drawing or a text, and keeps the focus there', async () => {
    const { toggleWhiteboard } = TestBed.inject(ViewService);
    const answer = async (name: string) => {
      await pressOn('[aria-label="Close Whiteboard"]');
      const getButtons = () => [
        ...document.querySelectorAll<HTMLElement>('[role=alertdialog] button'),
      ];
      // The dialog opens with some delay, and the focus must come to one of its buttons before the
      // answer is given.
      await vi.waitFor(() => expect(getButtons()).toContain(document.activeElement));
      getButtons()
        .find(({ textContent }) => textContent.trim() === name)!
        .click();
      await vi.waitFor(() => expect(getButtons()).toHaveLength(0));
    };
    await press(50, 50);
    await answer('Cancel');
    expect(colorAt(50, 50)[3]).toBe(255);
    // The drawing is removed, so the next question can only be due to the text.
    page().querySelector<HTMLElement>('[aria-label=Clear]')!.click();
    await setMode(Text);
    await press(100, 100);
    document.execCommand('insertText', false, 'Aorta');
    await answer('Cancel');
    expect(texts()).toHaveLength(1);
    expect(toggleWhiteboard).not.toHaveBeenCalled();
    await answer('Delete');
    expect(toggleWhiteboard).toHaveBeenCalledWith(false);
  });

  it('lets the chapter play on afterwards, but leaves another one alone', async () => {
    const plays: boolean[] = [];
    // Listening begins after the first component was created, so only what is dispatched from here
    // on is counted.
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(PlayAnimation))
      .subscribe(({ play }) => plays.push(play));
    fixture.destroy();
    expect(plays).toEqual([true]);
    fixture = TestBed.createComponent(ViewWhiteboardComponent);
    await fixture.whenStable();
    store.dispatch(new ChapterActions.SetChapters([new StoryChapter({ id: 'c1' })]));
    // Another chapter is chosen while the whiteboard is open. Leaving it adds no further true to
    // the list, because the chapter that was playing is no longer the one shown.
    store.dispatch(new ChapterActions.SelectChapterById('c1'));
    fixture.destroy();
    expect(plays).toEqual([true, false]);
  });

  it.each(['timeline.paused', 'timeline.scrubbed'] as const)(
    'lets the chapter stand still afterwards if a page has held it meanwhile (%s)',
    (event) => {
      const onPlay = vi.fn();
      TestBed.inject(Actions).pipe(ofActionDispatched(PlayAnimation)).subscribe(onPlay);
      // The timeline was playing at the start, so without this event leaving would dispatch
      // PlayAnimation.
      Orvex.events.fire(event, { time: 0 });
      fixture.destroy();
      expect(onPlay).not.toHaveBeenCalled();
    },
  );

  it('hands out a picture of the drawing, without its own tools', async () => {
    const requests: TakePicture[] = [];
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(TakePicture))
      .subscribe((action) => {
        requests.push(action);
        // Runs while the action is being dispatched: the class must already be on the element that
        // is handed over as the layer, or the tools would be in the picture.
        expect(page().querySelector('.view-whiteboard--exporting')).toBe(action.layers[0]);
      });
    const button = page().querySelector<HTMLElement>('[aria-label=Download]')!;
    button.focus();
    button.click();
    button.click();
    // The second click came while the first picture was still being made, and it is ignored.
    expect(requests).toHaveLength(1);
    // The chapter keeps its own picture.
    expect(requests[0].chapterId).toBe('');
    const { x, y } = button.getBoundingClientRect();
    // Where the button was, the point now hits the host of the tools and not the drawing, so a
    // second click there doesn't paint. At the left edge the canvas is free as before.
    const below = [x + 9, 9].map((left) => document.elementFromPoint(left, y + 9)?.tagName);
    expect(below).toEqual(['APP-VIEW-WHITEBOARD-TOOLS', 'CANVAS']);
    const blob = new Blob(['x'], { type: 'image/png' });
    // The answer carries the dimensions of the request but another chapter id, and it is accepted
    // all the same. The single letter of the blob is "eA==" in the data URL.
    store.dispatch(new TakePictureSuccess('c1', blob, requests[0].dimensions));
    await vi.waitFor(() =>
      expect(copyToClipboard).toHaveBeenCalledWith('data:image/png;base64,eA==', 'image'),
    );
    await fixture.whenStable();
    expect(page().querySelector('.view-whiteboard--exporting')).toBeNull();
    // The button couldn't keep the focus while the tools were hidden, so it has to be given back
    // once the picture is done.
    expect(document.activeElement).toBe(button);

    button.click();
    store.dispatch(new TakePictureFailure('c1', new Error(), requests[1].dimensions));
    await vi.waitFor(() =>
      expect(document.body.textContent).toContain('The picture could not be made.'),
    );
  });
});

// Letters are made lower case, and a run of other characters becomes one underscore: " (" as well
// as "é " give a single one, and the closing bracket leaves no double one before "drawing".
it.each([
  ['Heart Anatomy (Part 2)', 'heart_anatomy_part_2_drawing.png'],
  ['Café Tour', 'caf_tour_drawing.png'],
])('names the picture of "%s"', (story, name) => {
  expect(getFileName(story)).toBe(name);
});

// A new box is 110 by 40. At 355 it would leave a window of 360, so it goes to 238 and ends 12
// before the edge. From 630 it goes up to 524, with 76 pixels below it, and from 3 down to 22.
it.each([
  [200, 100, 200, 100],
  [355, 3, 238, 22],
  [0, 630, 0, 524],
])('opens a text that is begun at %i, %i in reach', (x, y, left, top) => {
  expect(createTextBox({ x, y }, 360, 640)).toMatchObject({ x: left, y: top });
});

it.each([
  [360, 640],
  [1200, 700],
])('finds a place of its own for each text that is begun by keyboard in %i by %i', (...window) => {
  const texts: DOMRect[] = [];
  for (let count = 0; count < 20; count++) {
    const { x, y, width, height } = createTextBox(findFreePlace(texts, [], ...window), ...window);
    // Boxes that merely touch count as free, hence the comparisons with equality. Being beyond one
    // side of each earlier text is enough.
    const isFree = texts.every(
      (text) => x >= text.right || y >= text.bottom || x + width <= text.x || y + height <= text.y,
    );
    // The count is compared along with the result, so a failure names the text that found no room.
    expect([count, isFree]).toEqual([count, true]);
    texts.push(new DOMRect(x, y, width, height));
  }
});

// Each text is given as its old x and y and then the new ones, and the results follow in one row.
// In the first case both stop at 238, the second 40 lower; in the second both stop at 524, the
// other 110 further left, from 130 to 20.
it.each([
  ['into a column at the side', [400, 100, 260, 240], [520, 104, 380, 244], [238, 240, 238, 280]],
  ['into a row at the bottom', [10, 500, 130, 700], [10, 600, 130, 800], [130, 524, 20, 524]],
  ['as they overlapped before', [200, 100, 60, 240], [220, 120, 80, 260], [60, 240, 80, 260]],
  ['back beside the tools', [10, 590, 10, 590], [200, 100, 200, 100], [10, 590, 200, 100]],
  ['off one that is back', [80, 200, 100, 100], [110, 110, 110, 110], [100, 70, 110, 110]],
])('moves texts with a phone that is turned: %s', (_, one, other, places) => {
  const texts = [one, other].map(([fromX, fromY, x, y]) => ({
    from: { x: fromX, y: fromY },
    to: { x, y, width: 110, height: 40 },
  }));
  expect(arrangeTexts(texts, 360, 640).flatMap(({ x, y }) => [x, y])).toEqual(places);
});

it('keeps the opposite corner of a text that is resized', () => {
  const box = { x: 10, y: 20, width: 110, height: 40 };
  // The right and lower edges, 120 and 60, stay where they are, so the new corner at 0, 0 makes
  // them the width and height.
  expect(dragCorner(box, 'nw', { x: 0, y: 0 })).toEqual({ x: 0, y: 0, width: 120, height: 60 });
  // The corner is pulled to the left of the box, which would give 0 - 10 = -10, so the width ends
  // at 0. The height is 99 - 20 = 79.
  expect(dragCorner(box, 'se', { x: 0, y: 99 })).toEqual({ x: 10, y: 20, width: 0, height: 79 });
});
