/*
 * Runs the slider against the real node, chapter and undo states and a scene with three objects,
 * one for each layer. The tests compare three things that have to agree: what the slider shows,
 * which objects the scene shows, and whether there is a step to undo. Drags and keys change the
 * first two at once or after a short delay, but the third only when the gesture ends. Distances
 * are in pixels on a track of 300, so 3 px are one percent.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { NodeStates } from '../../engine-bridge/nodes/node-state';
import { OriginalRecipe } from '../../engine-bridge/paint/paint-presets';
import { mouse, touch } from '../../shell/testing/real-input';
import { provideTestStore } from '../../shell/testing/test-store';
import * as UndoActions from '../../shell/undo/undo.actions';
import { canUndo } from '../../shell/undo/undo.selectors';
import { StoryChapter } from '../../story/chapters/story-chapter';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import { StoryChaptersState } from '../../story/chapters/story-chapters.state';
import { VisibilityLayersService } from '../../story/layers/visibility-layers.service';
import { UndoState } from '../undo/undo.state';
import { ViewLayersSliderComponent } from './view-layers-slider.component';

/**
 * Each layer holds one object of the same name, which lets isShown look objects up by layer name.
 * With three layers the muscle begins at 50 % and the bone at 100 %.
 */
const LAYERS = ['skin', 'muscle', 'bone'].map((id) => ({ name: id, objectIds: [id] }));
/** Its track is 300 px wide. */
const WIDTH = '328px';

describe('ViewLayersSliderComponent', () => {
  let fixture: ComponentFixture<ViewLayersSliderComponent>;
  let store: Store;
  const find = (part: string) =>
    fixture.nativeElement.querySelector(`.view-layers-slider__${part}`) as HTMLElement;
  const isShown = () => LAYERS.map(({ name }) => (Orvex.scene.objects[name] as any).shown);
  /** What it says, and where it stands. */
  const state = () => {
    const { left } = fixture.nativeElement.getBoundingClientRect();
    // In pixels from the left edge of the component, while the bar below is in percent: at 75 %
    // the two are 225 and 75.
    const offset = Math.round(find('handle').getBoundingClientRect().left - left);
    const bar = Math.round(parseFloat(find('bar').style.width));
    return [find('handle').ariaValueText, bar, offset];
  };

  // Begins with nothing peeled and nothing to undo. Both chapters get the same nodes and layers,
  // so a test can switch to the second and tell whether a change has leaked into it.
  async function open(layers = LAYERS): Promise<void> {
    TestBed.configureTestingModule({
      providers: [provideTestStore([EngineNodesState, StoryChaptersState, UndoState])],
    });
    store = TestBed.inject(Store);
    const nodes: NodeStates = {};
    for (const { name: objectId } of LAYERS) {
      Orvex.scene.createObject({ objectId, shown: true });
      nodes[objectId] = { objectId, shown: true, paint: OriginalRecipe } as (typeof nodes)[string];
    }
    TestBed.inject(VisibilityLayersService).initObservables();
    const visibilityLayers = { src: { layers }, current: { layers, index: 0, position: 0 } };
    store.dispatch(new NodeActions.InitNodeState({ c1: nodes, c2: nodes }));
    // The nodes and the story each keep their own current chapter, so both have to be set.
    store.dispatch(new NodeActions.SetActiveChapter('c1'));
    const chapters = ['c1', 'c2'].map((id) => new StoryChapter({ id, visibilityLayers }));
    store.dispatch(new ChapterActions.SetChapters(chapters));
    store.dispatch(new ChapterActions.SelectChapterById('c1'));
    fixture = TestBed.createComponent(ViewLayersSliderComponent);
    // Set before the first rendering, so that the slider measures itself at this width from the
    // start.
    fixture.nativeElement.style.width = WIDTH;
    await fixture.whenStable();
  }

  async function press(key: string): Promise<void> {
    // Has to bubble, or no listener further out could tell which keys the slider keeps to itself.
    find('handle').dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    await fixture.whenStable();
  }

  /** Answers where the handle stood. The button stays down. */
  async function dragOffSkin(): Promise<DOMRect> {
    const place = find('handle').getBoundingClientRect();
    const { x, y } = place;
    // The handle is 28 px wide, so 14 px in is its middle.
    await mouse('mousePressed', [x + 14, y + 14]);
    await mouse('mouseMoved', [x + 100, y + 14]);
    // 239 less the 14 where the pointer took hold is 225 px, or 75 % of the way.
    await mouse('mouseMoved', [x + 239, y + 14]);
    // The scene follows a drag on a 20 ms timer, so it may lag behind the handle.
    await vi.waitFor(() => expect(isShown()).toEqual([false, true, true]));
    return place;
  }

  afterEach(() => {
    // The scene is shared by the whole suite, so its objects would otherwise still be there in the
    // next test.
    for (const { name } of LAYERS) Orvex.scene.destroyObject(name);
  });

  it('peels the model while it is dragged, and records where the drag ends as one step', async () => {
    await open();
    const { x, y } = await dragOffSkin();
    await fixture.whenStable();
    expect(state()).toEqual(['muscle, 75 %', 75, 225]);
    // The scene has already changed, but with the button down there is nothing to undo.
    expect(store.selectSnapshot(canUndo)).toBe(false);

    await mouse('mouseReleased', [x + 239, y + 14]);
    await fixture.whenStable();
    expect(state()).toEqual(['muscle, 75 %', 75, 225]);

    store.dispatch(new UndoActions.Undo('c1'));
    await fixture.whenStable();
    expect(state()).toEqual(['skin, 0 %', 0, 0]);
    // One undo brings back the start and leaves no further step, so the moves along the way were
    // not recorded.
    expect([isShown(), store.selectSnapshot(canUndo)]).toEqual([[true, true, true], false]);
  });

  it('follows the finger that has taken it, while others move on the same screen', async () => {
    await open();
    const { x, y } = find('handle').getBoundingClientRect();
    // Far enough below the slider not to touch it.
    const other = (left: number): [number, number] => [left, y + 200];
    await touch('touchStart', other(20));
    // The finger on the handle is the second one on the screen, so the slider cannot simply follow
    // the first.
    await touch('touchStart', other(20), [x + 14, y + 14]);
    await touch('touchMove', other(40), [x + 89, y + 14]);
    await touch('touchMove', other(200), [x + 89, y + 14]);
    await touch('touchEnd', [...other(200), 0]);
    // The third number is the finger: 0 was the one elsewhere, which has gone, and 1 still holds
    // the handle.
    await touch('touchMove', [x + 239, y + 14, 1]);
    await touch('touchEnd');
    await fixture.whenStable();
    expect(state()).toEqual(['muscle, 75 %', 75, 225]);
  });

  it('comes to whoever slides along its track, as one step', async () => {
    await open();
    const { x, y } = find('handle').getBoundingClientRect();
    // Lands on the track, 50 px to the right of the middle of the handle.
    await mouse('mousePressed', [x + 64, y + 14]);
    await mouse('mouseMoved', [x + 239, y + 14]);
    await mouse('mouseReleased', [x + 239, y + 14]);
    await fixture.whenStable();
    // The handle is centred under the pointer: 239 less half its width is 225.
    expect(state()).toEqual(['muscle, 75 %', 75, 225]);
    store.dispatch(new UndoActions.Undo('c1'));
    // If the click after the release were recorded as well, one undo would not be enough.
    expect(store.selectSnapshot(canUndo)).toBe(false);
  });

  it('leaves the model as it was when it is flicked back to where it stood', async () => {
    await open();
    const { x, y } = await dragOffSkin();
    // Both events are sent in one go, so the 20 ms timer cannot run in between. The release itself
    // has to bring the scene back.
    for (const type of ['pointermove', 'pointerup']) {
      window.dispatchEvent(new PointerEvent(type, { pointerId: 1, clientX: x + 14 }));
    }
    expect(isShown()).toEqual([true, true, true]);
    // Lets go of the real mouse button, which is still down. This must not record anything either.
    await mouse('mouseReleased', [x, y + 14]);
    expect(store.selectSnapshot(canUndo)).toBe(false);
  });

  it('leaves the next chapter alone when it begins under the finger', async () => {
    await open();
    const { x, y } = await dragOffSkin();
    // The change of chapter ends the drag, so the release below finds none and records nothing for
    // the new chapter.
    store.dispatch(new NodeActions.SetActiveChapter('c2'));
    store.dispatch(new ChapterActions.SelectChapterById('c2'));
    await mouse('mouseReleased', [x + 239, y + 14]);
    expect(store.selectSnapshot(canUndo)).toBe(false);
  });

  it('leaves the model as it is recorded when it is closed under the finger', async () => {
    await open();
    const { x, y } = await dragOffSkin();
    fixture.destroy();
    // Holds right after the slider is destroyed, without waiting for a timer: the skin that the
    // drag had hidden is back.
    expect(isShown()).toEqual([true, true, true]);
    await mouse('mouseReleased', [x, y + 14]);
    expect(store.selectSnapshot(canUndo)).toBe(false);
  });

  it('goes where its track is clicked, and on from there with the keys', async () => {
    await open();
    const { x, y } = find('track').getBoundingClientRect();
    const click = async (clientX: number) => {
      const event = new MouseEvent('click', { clientX, bubbles: true });
      // Sends the click to whatever lies at that point, so an element that covered the track would
      // make the test fail.
      document.elementFromPoint(clientX, y)!.dispatchEvent(event);
      await fixture.whenStable();
      return find('handle').ariaValueNow;
    };
    // 310 of 300 px would be more than the whole way, and -10 less than none; they end at 100 and
    // 0.
    expect(await click(x + 310)).toBe('100');
    expect(await click(x - 10)).toBe('0');
    await click(x + 75);
    expect(state()).toEqual(['skin, 25 %', 25, 75]);
    // The keys that follow only work because the click has moved the focus to the handle.
    expect(document.activeElement).toBe(find('handle'));

    const onPage = vi.fn();
    fixture.nativeElement.addEventListener('keydown', onPage);
    // The order counts, as each key goes on from the value before: from 25, one up is 26, ten up
    // 36, one down 35, ten down 25.
    const steps = { ArrowUp: '26', PageUp: '36', ArrowLeft: '35', PageDown: '25', End: '100' };
    // At 100 a further step to the right changes nothing. Home goes back the whole way.
    for (const [key, value] of Object.entries({ ...steps, ArrowRight: '100', Home: '0' })) {
      await press(key);
      expect([key, find('handle').ariaValueNow]).toEqual([key, value]);
    }
    // The listener sits on the host, so it would have heard any key the handle let through.
    expect(onPage).not.toHaveBeenCalled();
    await press('r');
    expect(onPage).toHaveBeenCalledOnce();
  });

  // Control moves nothing and so ends the run at once, as does losing the focus. The pause needs
  // no event: the test waits up to 5 seconds for the slider's own timer of 700 ms.
  it.each([
    ['another key', () => press('Control')],
    ['a click elsewhere', () => find('handle').blur()],
    ['a pause', () => vi.waitFor(() => expect(store.selectSnapshot(canUndo)).toBe(true), 5000)],
  ])('records what keys did in one go as one step, which ends with %s', async (_, end) => {
    await open();
    find('handle').focus();
    // Goes over 10, 11 and 12 % to 100 %. Recorded one by one, these would take four undos.
    for (const key of ['PageUp', 'ArrowRight', 'ArrowRight', 'End']) await press(key);
    await end();
    store.dispatch(new UndoActions.Undo('c1'));
    await fixture.whenStable();
    expect([state()[0], isShown()]).toEqual(['skin, 0 %', [true, true, true]]);
    store.dispatch(new UndoActions.Redo('c1'));
    await fixture.whenStable();
    // At the end the bone is still shown, as the last layer never fades.
    expect([state()[0], isShown()]).toEqual(['bone, 100 %', [false, false, true]]);
  });

  it('stands where a page has peeled the model to, and goes on from there', async () => {
    await open();
    // Half of the muscle's way, which runs from 50 to 100 %, is 75 % of the whole.
    TestBed.inject(VisibilityLayersService).synchronizeScene(1, 0.5, false);
    await fixture.whenStable();
    expect(state()).toEqual(['muscle, 75 %', 75, 225]);
    await press('PageUp');
    // The key adds its 10 % to where the page left the model, not to where the slider last was.
    expect([state()[0], isShown()]).toEqual(['muscle, 85 %', [false, true, true]]);
  });

  it('goes on to the next layer as soon as one sees no more of the one before', async () => {
    await open();
    const { x, y } = find('handle').getBoundingClientRect();
    await mouse('mousePressed', [x + 14, y + 14]);
    // 163 less 14 is 149 px, or 49.7 %. That is close enough to the muscle's start to be taken for
    // it, so the slider settles at exactly 50 %.
    await mouse('mouseMoved', [x + 163, y + 14]);
    await mouse('mouseReleased', [x + 163, y + 14]);
    await fixture.whenStable();
    expect(state()).toEqual(['muscle, 50 %', 50, 150]);
    expect(isShown()).toEqual([false, true, true]);
  });

  it('stands where it stood when its bar gets narrower', async () => {
    await open();
    await press('End');
    // Less the 28 px of the handle this leaves a track of 150 px, so the same 100 % is now 150 px
    // from the left.
    fixture.nativeElement.style.width = '178px';
    await vi.waitFor(() => expect(state()).toEqual(['bone, 100 %', 100, 150]));
  });

  it('names the layer above itself, where no window cuts the name off', async () => {
    await open();
    const bar = fixture.nativeElement.getBoundingClientRect();
    // At the two ends the handle stands furthest out, so a name centred on it would be the first
    // to stick out there.
    for (const key of ['Home', 'End']) {
      await press(key);
      const { left, right } = find('name').getBoundingClientRect();
      expect([key, left >= bar.left, right <= bar.right]).toEqual([key, true, true]);
    }
  });

  it('fades a single layer', async () => {
    // With one layer there is no next start to reach, so the whole way belongs to the skin, and
    // its name stays to the end.
    await open(LAYERS.slice(0, 1));
    await press('End');
    expect(state()).toEqual(['skin, 100 %', 100, 300]);
  });
});
