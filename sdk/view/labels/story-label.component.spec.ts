/*
 * Renders a single story label in the browser and checks what people see, press and hear of it.
 * The engine's marker is a fixed object, and the rest of the state comes from store slices. A test
 * changes the label through its input, the selection through select(), and what depends on the
 * marker by firing the engine's event for updated markers. After a change it waits for the fixture
 * to be stable, or polls, before it reads the page.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { EngineService } from '../../engine-bridge/engine.service';
import { EngineStateDefaults } from '../../engine-bridge/engine/engine.model';
import { EngineNodesDefaults } from '../../engine-bridge/nodes/engine-nodes.model';
import { mouse, pressKey } from '../../shell/testing/real-input';
import { provideTestStore } from '../../shell/testing/test-store';
import { LabelsStateDefaults } from '../../story/labels/labels.model';
import { LabelTheme, PinType, StoryLabel } from '../../story/labels/story-label';
import { elementToCanvas } from '../../story/pictures/element-to-canvas';
import { TakePicture } from '../../story/pictures/story-thumbnails.actions';
import { StoryLabelComponent } from './story-label.component';
import { TagBox, TagPlaces } from './tag-places';

/**
 * Its id is the one that tests pass to select(), and its objectId is the node that one of them
 * checks in the engine's state.
 */
const LABEL = { id: 'l1', title: 'Aorta', objectId: 'a' } as StoryLabel;

// The spies sit on the engine's global objects, which outlive a test's component and would carry
// over into the next test.
afterEach(() => vi.restoreAllMocks());

/**
 * A label given as selected here is so from its first drawing on. That differs from calling
 * select() later, which is what moves the focus.
 */
async function show(label: StoryLabel, selectedLabel: string | null = null) {
  // The spot counts as covered by the model from the start. Tests that set `occludable` build on
  // this.
  const marker = { id: 'l1', canvasPos: [300, 300], viewPos: [0, 0, -5], occluded: true };
  vi.spyOn(Orvex.scene.markers, 'create').mockReturnValue(marker as never);
  TestBed.configureTestingModule({
    providers: [
      provideTestStore([], {
        engine: { ...EngineStateDefaults, enginePosition: { width: 900, height: 600 } },
        engineNodes: EngineNodesDefaults,
        labels: { ...LabelsStateDefaults, labels: [label], selectedLabel },
      }),
    ],
  });
  const fixture = TestBed.createComponent(StoryLabelComponent);
  fixture.componentRef.setInput('label', label);
  await fixture.whenStable();
  const find = (selector: string): HTMLElement => fixture.nativeElement.querySelector(selector);
  return { fixture, find };
}

/**
 * Swaps the state without dispatching an action, so spies on dispatch do not count it. The other
 * slices are passed along because reset replaces the whole state. An id that fits no label closes
 * the open one.
 */
function select(selectedLabel: string): void {
  const store = TestBed.inject(Store);
  const { labels, ...others } = store.snapshot();
  store.reset({ ...others, labels: { ...labels, selectedLabel } });
}

it('is selected with Enter, but not where that follows a link', async () => {
  const { find } = await show({ ...LABEL, description: '[More](/more)' });
  const dispatch = vi.spyOn(TestBed.inject(Store), 'dispatch');
  // The event bubbles, so a key released on the link reaches the label's own listeners too. These
  // have to tell from where it came.
  const press = (selector: string) =>
    find(selector).dispatchEvent(new KeyboardEvent('keyup', { key: 'Enter', bubbles: true }));
  press('a');
  expect(dispatch).not.toHaveBeenCalled();
  press('.label__tag');
  expect(dispatch).toHaveBeenCalledOnce();
});

/** Browsers send a click after each tap, and screen readers nothing else. */
const TAP = ['pointerdown', 'pointerup', 'click'];
// A double tap brings two clicks and must still select once. A screen reader's click comes without
// pointer events and with a detail of 0.
it.each([
  ['a tap', TAP, 1],
  ['a double tap', [...TAP, ...TAP], 1],
  ['the click of a screen reader', ['click'], 0],
])('is selected with %s, but not with one on a picture that it holds', async (_, types, detail) => {
  const images = [{ urls: { default: '#' } }];
  const contentBlocks = [{ type: 'images', images }] as StoryLabel['contentBlocks'];
  const { find } = await show({ ...LABEL, contentBlocks });
  const dispatch = vi.spyOn(TestBed.inject(Store), 'dispatch');
  const press = (selector: string, clientX: number) => {
    for (const type of types) {
      find(selector).dispatchEvent(new PointerEvent(type, { bubbles: true, clientX, detail }));
    }
  };
  // The picture comes first: the spy adds up its calls, so the single call expected at the end can
  // only come from the title.
  press('img', 100);
  expect(dispatch).not.toHaveBeenCalled();
  press('.label__title', 0);
  expect(dispatch).toHaveBeenCalledOnce();
});

it('folds its text while one that people have opened would cover it', async () => {
  const label = { ...LABEL, description: 'The largest artery' };
  const { fixture, find } = await show(label);
  const places = TestBed.inject(TagPlaces);
  const isFolded = async () => {
    // Signals compare objects by identity, so a fresh copy counts as a new label and has the
    // component work out its layout again.
    fixture.componentRef.setInput('label', { ...label });
    await fixture.whenStable();
    return find('.label__body').matches('.label__body--collapse');
  };
  const size = { width: 900, height: 600, lowest: 600 };
  // The box fills the whole canvas of 900 by 600, so it covers the label's text wherever that is
  // laid out.
  const opened = Object.assign(new TagBox(), { ...size, isOpened: true });
  places.put(opened);
  expect(await isFolded()).toBe(false); // It belongs to the story.
  places.mayFold = () => true;
  expect(await isFolded()).toBe(true);
  places.remove(opened);
  // mayFold still returns true here, so it is the removed box alone that lets the text unfold.
  expect(await isFolded()).toBe(false);
});

it('ends above the buttons below also where it begins under what stands in the corner', async () => {
  // The pin is at 300, so this offset takes the tag to about 100 from the left, below a card that
  // is 300 wide.
  const label: StoryLabel = { ...LABEL, offset: [-200, 0] };
  const { fixture, find } = await show(label);
  TestBed.inject(TagPlaces).titleCard.set({ width: 300, height: 100 });
  // Nearly 2000 characters need more height than there is, so the limit decides how tall the tag
  // gets.
  const description = 'The largest artery. '.repeat(99);
  fixture.componentRef.setInput('label', { ...label, description });
  // Of the canvas's 600 pixels, the card takes 100 above and 68 stay free below, which leaves 432.
  await expect.poll(() => find('.label__tag').offsetHeight).toBe(600 - 68 - 100);
});

it('folds as soon as the label is to', async () => {
  const { fixture, find } = await show({ ...LABEL, description: 'The largest artery' });
  const readFolds = () =>
    ['tag', 'body'].map((part) => find(`.label__${part}`).matches(`.label__${part}--collapse`));
  expect(readFolds()).toEqual([false, false]);
  const changes = { hideTag: true, collapseDescription: true };
  fixture.componentRef.setInput('label', { ...fixture.componentInstance.label(), ...changes });
  await fixture.whenStable();
  expect(readFolds()).toEqual([true, true]);
});

it('is open when it is shown again while it is selected', async () => {
  const tag = { hideTag: true, expandTag: true };
  const text = { description: 'An artery', collapseDescription: true, showDescription: true };
  // Both the tag and the text are set to be folded, and to open on selection. As the label is
  // selected before it is first drawn, it has to be open without any change of the selection.
  const { find } = await show({ ...LABEL, ...tag, ...text }, 'l1');
  expect(find('.label__body').checkVisibility()).toBe(true);
});

it('is a button as long as it shows no links, and then a group that tells what it says', async () => {
  const label = { ...LABEL, description: '[More](/more)' };
  const { fixture, find } = await show({ ...label, collapseDescription: true });
  // The element is kept across the change, so the test also shows that the role changes in place.
  // What is inside a button is no longer told apart by screen readers, so links in it would be
  // lost to them.
  const tag = find('.label__tag');
  expect(tag.role).toBe('button');
  fixture.componentRef.setInput('label', label);
  await fixture.whenStable();
  expect(tag.role).toBe('group');
  expect(tag.ariaDescribedByElements?.map((text) => text.textContent.trim())).toEqual(['More']);
});

it('tells the name of a folded label, whatever its id, and what it says once it is selected', async () => {
  // Attributes that refer to ids split them at spaces, so "my label" would be taken for two.
  // References to the elements themselves avoid that.
  const { fixture, find } = await show({ ...LABEL, id: 'my label', description: 'An artery' });
  const readNames = () => {
    const elements = find('.label__pin').ariaLabelledByElements!;
    // Elements without text are left out, so an empty description does not count as part of the
    // name.
    return elements.map((element) => element.textContent.trim()).filter(Boolean);
  };
  fixture.componentRef.setInput('collapsed', true);
  await fixture.whenStable();
  expect(readNames()).toEqual(['Aorta']);
  select('my label');
  await fixture.whenStable();
  expect(readNames()).toEqual(['Aorta', 'An artery']);
});

it('has the focus once it is selected, also if the model has hidden it', async () => {
  // The marker is occluded, so this label starts out hidden. Hidden elements cannot take the
  // focus, so the label must be shown before it is given that.
  const { fixture, find } = await show({ ...LABEL, occludable: true });
  select('l1');
  await fixture.whenStable();
  expect(document.activeElement).toBe(find('.label__tag'));
});

it('keeps the focus when it is closed where the model hides it, until that goes elsewhere', async () => {
  const { fixture, find } = await show({ ...LABEL, occludable: true });
  const isSeenOnceClosed = async () => {
    select('');
    await fixture.whenStable();
    // The marker is the same as before. The event makes the label look again at whether the model
    // covers it.
    Orvex.events.fire('scene.markers.updated');
    return find('.label__tag').checkVisibility({ visibilityProperty: true });
  };
  // A key comes before the selection, so the focus belongs to somebody at the keyboard. The next
  // test does the same with the mouse.
  await pressKey();
  select('l1');
  await fixture.whenStable();
  expect(await isSeenOnceClosed()).toBe(true);
  // The first closing kept the label in sight because it had the focus. Without that, the same
  // steps must hide it.
  find('.label__tag').blur();
  expect(await isSeenOnceClosed()).toBe(false);
});

it('has no frame of the keyboard’s when its pin was pressed', async () => {
  const { fixture, find } = await show(LABEL);
  const { x, y, width, height } = find('.label__pin').getBoundingClientRect();
  const center: [number, number] = [x + width / 2, y + height / 2];
  // Whether :focus-visible matches depends on how people last used the page, which events
  // dispatched by a script do not change. So the mouse is moved to real coordinates and pressed
  // there.
  await mouse('mousePressed', center);
  await mouse('mouseReleased', center);
  select('l1');
  await fixture.whenStable();
  expect(document.activeElement).toBe(find('.label__tag'));
  expect(find('.label__tag').matches(':focus-visible')).toBe(false);
});

it('leaves the focus where it is when a selected label is shown again', async () => {
  const { find } = await show(LABEL, 'l1');
  expect(find('.label').classList).toContain('label--selected');
  // With nothing focused, the body is the active element. A label that is selected from the start
  // must not take the focus from where somebody is working.
  expect(document.activeElement).toBe(document.body);
});

it('is joined to its line in pictures, too, where it shows no arrow', async () => {
  const text = { description: 'An artery', collapseDescription: true };
  // The tag is up and to the left of its pin, so the line has to begin at the right edge of the
  // name.
  const place = { theme: LabelTheme.Annotation, offset: [-50, -50] as [number, number] };
  const { find } = await show({ ...LABEL, ...text, ...place });
  TestBed.inject(Store).dispatch(new TakePicture('c1'));
  expect(find('.label__caret').checkVisibility()).toBe(false);
  const name = find('.label__tag').getBoundingClientRect();
  const line = find('.label__wire').getBoundingClientRect();
  // With 0 digits, the two may differ by less than half a pixel.
  expect(line.left).toBeCloseTo(name.right, 0);
});

it('has a pale edge around its name in pictures, too, for where that reaches over the model', async () => {
  const { find } = await show({ ...LABEL, theme: LabelTheme.Annotation });
  TestBed.inject(Store).dispatch(new TakePicture('c1'));
  const name = find('.label__title');
  name.style.visibility = 'visible';
  const canvas = await firstValueFrom(elementToCanvas(name, true));
  const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
  // The image data is one flat list with four bytes a pixel, for red, green, blue and opacity:
  // pixel 2 takes bytes 8 to 11.
  const pixels = Array.from({ length: data.length / 4 }, (_, index) =>
    data.slice(4 * index, 4 * index + 4),
  );
  // Red alone stands for brightness, which is enough to tell dark letters from a pale edge. Pixels
  // that are not nearly opaque are left out, as their color says little.
  const count = (isMeant: (brightness: number) => boolean) =>
    pixels.filter(([red, , , opacity]) => opacity > 200 && isMeant(red)).length;
  expect(count((brightness) => brightness < 80)).toBeGreaterThan(20);
  expect(count((brightness) => brightness > 200)).toBeGreaterThan(20);
});

it('is a pin alone where it says nothing', async () => {
  const { find } = await show({ ...LABEL, title: '', theme: LabelTheme.StudioNext });
  for (const part of ['tag', 'wire']) {
    // Both parts are still in the page, so it is their width that tells that nothing is seen of
    // them.
    expect(find(`.label__${part}`).getBoundingClientRect().width).toBe(0);
  }
});

it('has its line right under its name, also where people set paragraphs further apart', async () => {
  const { find } = await show({ ...LABEL, theme: LabelTheme.Annotation });
  const header = find('.label__header');
  // Read before the style is added. Reading offsetHeight makes the browser lay out the page at
  // once, so the comparison below needs no waiting.
  const { offsetHeight } = header;
  const style = document.createElement('style');
  style.textContent = 'p { margin-bottom: 2em !important }';
  document.head.append(style);
  onTestFinished(() => style.remove());
  expect(header.offsetHeight).toBe(offsetHeight);
});

it('grows as soon as the browser’s text does', async () => {
  const { find } = await show(LABEL);
  const { style } = document.documentElement;
  style.fontSize = '32px';
  onTestFinished(() => void style.removeProperty('font-size'));
  await vi.waitFor(() => {
    // Fired again on each try, since the label is placed anew on this event and the new text size
    // may arrive after the first one. From the usual 16 pixels, 32 make a scale of 2.
    Orvex.events.fire('scene.markers.updated');
    expect(find('.label').style.transform).toContain('scale(2)');
  });
});

it('offers to open while its structure is chosen, but not itself', async () => {
  const { fixture, find } = await show({ ...LABEL, pinType: PinType.PlusMinus });
  const readPicture = () => find('img').getAttribute('src');
  const store = TestBed.inject(Store);
  // The node "a" is the structure that the label names. It is checked in the active chapter while
  // no label is selected, so the pin is marked but still offers a plus.
  const engineNodes = { nodeState: { c1: { a: { checked: true } } }, activeChapterId: 'c1' };
  store.reset({ ...store.snapshot(), engineNodes });
  await fixture.whenStable();
  expect(find('.label-pin').classList).toContain('label-pin--selected');
  expect(readPicture()).toContain('plus');
  select('l1');
  await fixture.whenStable();
  expect(readPicture()).toContain('minus');
});

it('leaves the model to be turned where its pin is pulled, but not pressed', async () => {
  const { find } = await show(LABEL);
  const canvas = document.createElement('canvas');
  // This canvas takes the place of the engine's, so the test can hear which presses the label
  // passes on.
  vi.spyOn(TestBed.inject(EngineService), 'getCanvas').mockReturnValue(canvas);
  const onPress = vi.fn();
  canvas.addEventListener('pointerdown', onPress);
  const send = (type: string, clientX: number) => {
    const finger = { pointerId: 5, pointerType: 'touch', isPrimary: true, bubbles: true, clientX };
    find('.label__pin').dispatchEvent(new PointerEvent(type, finger));
  };
  // A finger that slips by 5 pixels still presses the pin, and nothing is passed on. One that
  // moves by 30 turns the model. The listener adds up its calls over both rounds.
  for (const [distance, presses] of [
    [5, 0],
    [30, 1],
  ]) {
    send('pointerdown', 100);
    send('pointermove', 100 + distance);
    send('pointerup', 100 + distance);
    expect(onPress).toHaveBeenCalledTimes(presses);
  }
  // The press passed on has the same pointer and begins at 100, where the finger came down, not at
  // 130, where it was by then.
  expect(onPress.mock.lastCall![0]).toMatchObject({ pointerId: 5, clientX: 100 });
});

it('tells that the pointer has left when it goes from under it, once', async () => {
  const { fixture, find } = await show(LABEL);
  const fire = vi.spyOn(TestBed.inject(EngineService), 'fireEvent');
  // The pointer is over the label again when that is destroyed, so one more "left" has to follow.
  // These events do not bubble, so they go to the label's own element.
  for (const type of ['pointerenter', 'pointerleave', 'pointerenter']) {
    find('.label').dispatchEvent(new PointerEvent(type));
  }
  fixture.destroy();
  const heard = fire.mock.calls.map(([event]) => event).filter((event) => /^labels/.test(event));
  expect(heard).toEqual(['labels.entered', 'labels.left', 'labels.entered', 'labels.left']);
});
