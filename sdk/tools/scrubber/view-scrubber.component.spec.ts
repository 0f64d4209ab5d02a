/*
 * Drives the scrubber with real mouse input, clicks and keys, and checks both what it draws and
 * what it asks of the animation. A fake `AnimationService` shares the variables `now` and
 * `isPlaying` with the tests and stands for the running story. Time moves in two ways, by `play`
 * for the story going on and by `scrub` for a jump, and each fires the event that announces it.
 * The dispatched `PlayAnimation` actions are collected in `played`, where false is a pause and
 * true is playing on.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import { mouse } from '../../shell/testing/real-input';
import { provideTestStore } from '../../shell/testing/test-store';
import { AnimationService } from '../../story/animation/animation.service';
import { ViewScrubberComponent } from './view-scrubber.component';

/** When the chapter begins, in the story's time. */
const START = 10;

describe('ViewScrubberComponent', () => {
  let fixture: ComponentFixture<ViewScrubberComponent>;
  let played: boolean[];
  let now: number;
  let isPlaying: boolean;
  // Stores the time before it fires, so that whoever reads `getTime` on the event finds the new
  // one.
  const scrub = vi.fn(({ time }) => {
    now = time;
    Orvex.events.fire('timeline.scrubbed', { time });
  });

  const find = (part: string) =>
    fixture.nativeElement.querySelector(`.view-scrubber__${part}`) as HTMLElement;
  const barWidth = () => parseFloat(find('bar').style.width);
  // Measured from the left edge of the component, so it does not depend on where the page puts the
  // fixture.
  const handleLeft = () =>
    find('handle').getBoundingClientRect().left -
    fixture.nativeElement.getBoundingClientRect().left;
  const center = (): [number, number] => {
    const { x, y, width, height } = find('handle').getBoundingClientRect();
    return [x + width / 2, y + height / 2];
  };

  /** The button stays down. Answers where the drag began. */
  async function drag(): Promise<[number, number]> {
    // The starting place is returned because the handle may move during the drag, while the
    // pointer's way is counted from here.
    const [x, y] = center();
    await mouse('mousePressed', [x, y]);
    await mouse('mouseMoved', [x + 20, y]);
    return [x, y];
  }

  async function open(lastTime = 8, showHandle = true): Promise<void> {
    const animationService = {
      getChapterLocalTimerange: () => ({ firstTime: 0, lastTime }),
      getTime: () => now,
      isPlaying: () => isPlaying,
      getLocalTime: (time: number) => time - START,
      mapLocalTimeToGlobal: (_: string, time: number) => time + START,
      scrub,
      pause: () => {},
      // Playing on from the very end starts the chapter over. The test of the keys depends on
      // this.
      unpause: () => {
        if (now === START + lastTime) scrub({ time: START });
      },
    };
    // Set again on each opening, since some tests open a second scrubber after the first has moved
    // the time.
    now = START;
    isPlaying = true;
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([EngineState, EngineCameraState], {
          storyChapters: { chapters: [], selectedChapter: 'c1' },
        }),
        { provide: AnimationService, useValue: animationService },
      ],
    });
    played = [];
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(EngineActions.PlayAnimation))
      .subscribe(({ play }) => played.push(play));
    fixture = TestBed.createComponent(ViewScrubberComponent);
    // With this width the handle travels 80px from start to end. For a chapter of 8 that makes
    // 10px for each unit of time.
    fixture.nativeElement.style.width = '120px';
    fixture.componentRef.setInput('showHandle', showHandle);
    await fixture.whenStable();
  }

  const STEP = 30; // ms
  async function play(time: number): Promise<void> {
    now = time;
    Orvex.events.fire('timeline.playing', { time });
    // Gives the scrubber time to take up the event before the view is awaited.
    await new Promise((resolve) => setTimeout(resolve, STEP));
    await fixture.whenStable();
  }

  // Forgets the calls but keeps the implementation, which the next test needs.
  afterEach(() => scrub.mockClear());

  it('follows the chapter, and stays at the start of one without length', async () => {
    await open();
    expect([barWidth(), handleLeft()]).toEqual([0, 0]);
    await play(START + 6);
    // 6 of 8 is 75%, and 75% of the 80px is 60px.
    expect([barWidth(), handleLeft()]).toEqual([75, 60]);
    // An embedding page may change its mind at once.
    scrub({ time: START + 4 });
    // Follows without a pause. The later time has to win: 2 of 8 is 25%, or 20px.
    scrub({ time: START + 2 });
    await vi.waitFor(() => expect([barWidth(), handleLeft()]).toEqual([25, 20]));

    // Needed before `open` can configure the test bed a second time; it also removes the first
    // fixture.
    TestBed.resetTestingModule();
    await open(0);
    // A length of 0 would mean dividing by zero, so the bar has to stay at 0 whatever the time is.
    await play(START + 6);
    expect(barWidth()).toBe(0);
  });

  it('scrubs from where its handle stands, and plays on if it played before', async () => {
    await open();
    await play(START + 8);
    const [x, y] = center();
    await mouse('mousePressed', [x, y]);
    await mouse('mouseMoved', [x - 8, y]);
    await mouse('mouseMoved', [x - 10, y]);
    // Two moves, yet a single pause: it belongs to the drag and not to each step of it.
    expect(played).toEqual([false]);
    // The handle stood at the end, 8, and 10px to the left is one unit less, so 7. The call may
    // come a little after the move, hence the waiting.
    await vi.waitFor(() =>
      expect(scrub).toHaveBeenLastCalledWith({ time: START + 7, which: 'first' }),
    );
    // Far beyond the left end, so the time is held at the start of the chapter.
    await mouse('mouseMoved', [x - 200, y]);
    await mouse('mouseReleased', [x - 200, y]);
    expect(scrub).toHaveBeenLastCalledWith({ time: START, which: 'second' });
    expect(played).toEqual([false, true]);
  });

  it('plays on also when it is closed under the finger', async () => {
    await open();
    const [x, y] = await drag();
    fixture.destroy();
    await mouse('mouseReleased', [x + 20, y]);
    // Destroying the component ends the drag and plays on. The release that follows must not add a
    // second true.
    expect(played).toEqual([false, true]);
  });

  it('leaves the next chapter alone when it begins under the finger', async () => {
    await open();
    const [x, y] = await drag();
    const store = TestBed.inject(Store);
    // Another chapter is selected while the button is still down.
    store.reset({ ...store.snapshot(), storyChapters: { chapters: [], selectedChapter: 'c2' } });
    // Drops the calls made by the drag so far, so that only later ones count.
    scrub.mockClear();
    await mouse('mouseMoved', [x + 40, y]);
    await mouse('mouseReleased', [x + 40, y]);
    // The drag is given up: no scrubbing in the new chapter, and no playing on either.
    expect([scrub.mock.calls, played]).toEqual([[], [false]]);
  });

  it('goes to where its track is clicked, unless it only shows the time', async () => {
    await open();
    isPlaying = false;
    const click = (place: number) => {
      const { x, width } = find('track').getBoundingClientRect();
      // `place` is a share of the track's width: 0 is its left end, 1 its right end, and values
      // outside lie beside it.
      find('track').dispatchEvent(new MouseEvent('click', { clientX: x + place * width }));
    };
    click(0.5);
    await fixture.whenStable();
    expect(scrub).toHaveBeenCalledExactlyOnceWith({ time: START + 4, which: 'first' });
    // The chapter was not playing before, so the click pauses and does not play on.
    expect([barWidth(), handleLeft(), played]).toEqual([50, 40, [false]]);
    // Its ends lie between pixels, and the pointer's place is told in whole ones.
    click(-0.01);
    // In the calls checked in these tests, `which` is 'second' where the time is the chapter's
    // start, and 'first' elsewhere.
    expect(scrub).toHaveBeenLastCalledWith({ time: START, which: 'second' });
    click(1.01);
    expect(scrub).toHaveBeenLastCalledWith({ time: START + 8, which: 'first' });

    TestBed.resetTestingModule();
    scrub.mockClear();
    await open(8, false);
    // Without its handle the scrubber only displays, and the same click does nothing.
    click(0.5);
    expect(scrub).not.toHaveBeenCalled();
  });

  it('goes on and back by keys, and no further than the chapter', async () => {
    await open();
    await play(START + 4);
    const goTo = async (key: string) => {
      find('handle').dispatchEvent(new KeyboardEvent('keydown', { key }));
      await fixture.whenStable();
      return find('handle').ariaValueNow;
    };
    // The value is a percentage. From 50 the arrow adds 2, which gives 52, and the page key takes
    // 10 away, which gives 42.
    expect([await goTo('ArrowRight'), await goTo('PageDown')]).toEqual(['52', '42']);
    // The key leads to the end, but the chapter was playing, so it is unpaused there and jumps
    // back to its start.
    expect(await goTo('End'), 'It plays on, from its start').toBe('0');
    isPlaying = false;
    // Without playing the end is kept, and a further step up stays at 100.
    expect([await goTo('End'), await goTo('ArrowUp')]).toEqual(['100', '100']);
    expect(await goTo('Home')).toBe('0');
    expect(scrub).toHaveBeenLastCalledWith({ time: START, which: 'second' });
  });
});
