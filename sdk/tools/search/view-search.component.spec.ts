/*
 * Runs the search panel in a real browser, against a real store and a small global scene, with the
 * announcer and the view service replaced by spies. Before each test the scene is filled, its
 * graph and node state go into the store, and the panel opens in tree mode on a small screen. The
 * tests then click, type and press keys as a user would, let the page settle, and compare the
 * drawn rows, the focus, the scroll position, the store and the announcements. They wait in real
 * time, so the delays used here have to fit those of the components.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { Store } from '@ngxs/store';
import { userEvent } from 'vitest/browser';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getViewGraph, getViewGraphNode } from '../../engine-bridge/engine/engine.selectors';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import { NodeDescription } from '../../engine-bridge/engine/node-description';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getCheckedNodeIds, getNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { buildInitialNodeState } from '../../engine-bridge/nodes/initial-node-state';
import { PaintService } from '../../engine-bridge/paint/paint.service';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import { CompatibilityService } from '../../shell/environment/compatibility.service';
import { keepFocus } from '../../shell/input/keep-focus';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import { SearchDisplayMode } from '../../shell/view/view.model';
import { ViewState } from '../../shell/view/view.state';
import { ViewService } from '../../ui/view-service/view.service';
import { TreeComponent } from '../tree/tree.component';
import { ViewSearchComponent } from './view-search.component';

/** Each object, and the group that it lies in. */
const PARENTS = {
  'body-root': undefined,
  heart: 'body-root',
  atrium: 'heart',
  valve: 'heart',
  lung: 'body-root',
};
/**
 * These are created as groups. The root has no row of its own: the tree begins with heart and
 * lung.
 */
const GROUPS = ['body-root', 'heart'];
/** Only in the scene where a long list is wanted. */
const RIBS = Array.from({ length: 24 }, (_, index) => `rib ${index}`);
/**
 * The valve is missing here on purpose of the tests below: the tree finds it, the list doesn't.
 * The ribs are named in every test, but matter just where a test creates them in the scene.
 */
const CHAPTER = {
  id: 'c1',
  showObjects: { atrium: true, lung: true, ...Object.fromEntries(RIBS.map((id) => [id, true])) },
};

describe('ViewSearchComponent', () => {
  const announce = vi.fn();
  const toggleSearch = vi.fn();
  let fixture: ComponentFixture<ViewSearchComponent>;
  let page: HTMLElement;
  let store: Store;

  // The exclamation mark is for the compiler alone. Where nothing matches, this gives null, and
  // the test fails at its next use.
  const find = (selector: string) => page.querySelector<HTMLElement>(selector)!;
  // It reads what is drawn. Folded parts are missing from it, and so are rows of a long list that
  // lie far from the view.
  const rows = () =>
    [...page.querySelectorAll('.tree-node')].map((row) => row.getAttribute('data-id'));
  const row = (id: string) => find(`[data-id="${id}"]`);
  // The 50 ms give resize observers and short timers their turn before the wait for Angular. They
  // must stay well below the 600 ms after which the count is announced.
  const settle = async () => {
    await new Promise((resolve) => setTimeout(resolve, 50));
    await fixture.whenStable();
  };
  // It replaces the whole text with a single input event, not key by key.
  const type = async (text: string) => {
    const field = find('input') as HTMLInputElement;
    field.value = text;
    field.dispatchEvent(new Event('input'));
    await settle();
  };

  beforeEach(async () => {
    // The order of the entries matters: a parent is created before the parts that name it.
    for (const [objectId, parentObjectId] of Object.entries(PARENTS)) {
      const group = GROUPS.includes(objectId);
      Orvex.scene.createObject({ objectId, parentObjectId, group, displayName: objectId });
    }
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([EngineState, EngineCameraState, EngineNodesState, ViewState], {
          storyChapters: { chapters: [CHAPTER], selectedChapter: 'c1' },
          breakpoint: { breakpoint: BreakpointSize.Small },
        }),
        { provide: LiveAnnouncer, useValue: { announce } },
        { provide: ViewService, useValue: { leaveSelectedLabel() {}, toggleSearch } },
      ],
    });
    announce.mockClear();
    toggleSearch.mockClear();
    store = TestBed.inject(Store);
    // From here on each step needs the one before: the graph reads the scene, the node state is
    // built from the graph, and the component finds both mode and nodes in the store.
    const graph = TestBed.inject(EngineService).createViewGraph({}, false);
    store.dispatch(new NodeActions.InitNodeState(buildInitialNodeState(graph, [CHAPTER])));
    store.dispatch(new NodeActions.SetActiveChapter('c1'));
    store.dispatch(new ViewActions.SetSearchDisplayMode(SearchDisplayMode.Tree));
    fixture = TestBed.createComponent(ViewSearchComponent);
    page = fixture.nativeElement;
    // The fixed height gives the panel something to scroll in and the list a room to fill. Tests
    // of the layout measure against it.
    page.style.cssText = 'display: block; height: 600px';
    document.body.append(page);
    await settle();
  });
  afterEach(() => {
    fixture.destroy();
    // The scene is global and outlives the test bed. What stayed in it would meet the same ids in
    // the next test.
    Orvex.scene.destroyObject('body-root');
  });

  it('begins with a closed tree, whose rows select, open and close', async () => {
    expect(rows()).toEqual(['heart', 'lung']);
    // A plain click does two things to a group: it selects it with its parts, and it opens it.
    row('heart').click();
    await settle();
    expect(rows()).toEqual(['heart', 'atrium', 'valve', 'lung']);
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['heart', 'atrium', 'valve']);
    expect(announce).toHaveBeenCalledWith('heart selected, expanded');

    // With Shift the rest of the choice stays. Lung joins heart, atrium and valve; then atrium
    // leaves, and heart with it, as it is no longer chosen as a whole. Valve and lung remain.
    row('lung').dispatchEvent(new MouseEvent('click', { shiftKey: true }));
    row('atrium').dispatchEvent(new MouseEvent('click', { shiftKey: true }));
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['valve', 'lung']);
    expect(announce).toHaveBeenCalledWith('atrium not selected');

    // The button folds the branch and leaves the choice alone, even for the valve that is now out
    // of sight.
    row('heart').querySelector('button')!.click();
    await settle();
    expect(rows()).toEqual(['heart', 'lung']);
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['valve', 'lung']);
  });

  it('has the focus with its first picture, so that people can type at once, also another word', () => {
    const field = find('input') as HTMLInputElement;
    // Set without an input event, so the query stays empty. The text is there to be selected.
    field.value = 'aorta';
    find('#treeTab').focus();
    store.dispatch(new ViewActions.SetSearchDisplayMode(SearchDisplayMode.List));
    // A single pass of rendering has to be enough: nothing is awaited here, so a focus that came
    // later would fail the test.
    TestBed.tick();
    expect(document.activeElement).toBe(field);
    // From 0 to 5 is all of "aorta", so the next key replaces it.
    expect([field.selectionStart, field.selectionEnd]).toEqual([0, 5]);
  });

  it('marks no names as text where somebody adds one with Shift', async () => {
    // These are clicks of the browser itself. Dispatched events wouldn't make it select text, and
    // the test would prove nothing.
    await userEvent.click(row('heart'));
    await settle();
    await userEvent.click(row('lung'), { modifiers: ['Shift'] });
    expect(store.selectSnapshot(getCheckedNodeIds)).toContain('lung');
    expect(getSelection()!.toString()).toBe('');
  });

  it.each(['Enter', ' '])(
    'selects a row once with the key "%s", and adds one with Shift',
    (key) => {
      // Shift is given for each half of the key press, since people may let go of it before the
      // key.
      const press = (id: string, shiftAtStart: boolean, shiftAtEnd: boolean) => {
        const name = row(id).querySelector('[role=button]')!;
        const send = (type: string, shiftKey: boolean) =>
          name.dispatchEvent(new KeyboardEvent(type, { key, shiftKey, bubbles: true }));
        send('keydown', shiftAtStart);
        send('keyup', shiftAtEnd);
      };
      press('lung', false, false);
      // One press sends two events, but must select and announce once.
      expect(announce.mock.calls).toEqual([['lung selected']]);
      // Heart is added, taken away and added again. In the last round Shift is up before the key
      // is, yet lung must stay chosen: what counts is Shift at the start.
      for (const shiftAtEnd of [true, true, false]) press('heart', true, shiftAtEnd);
      const checkedIds = store.selectSnapshot(getCheckedNodeIds);
      expect(checkedIds.toSorted()).toEqual(['atrium', 'heart', 'lung', 'valve']);
    },
  );

  it('opens a new tree at what is chosen, or else at the only part that shows', () => {
    // Each call creates a further panel and reads from the store which nodes it has opened.
    const openAnew = () => {
      TestBed.createComponent(ViewSearchComponent);
      const { nodes } = store.selectSnapshot(getViewGraph);
      return Object.keys(nodes).filter((id) => nodes[id].boolState['expanded']);
    };
    const show = (ids: string[], shown: boolean) => {
      // This changes the scene's own objects, past the store.
      for (const id of ids) Object.assign(Orvex.scene.objects[id], { shown });
    };
    show(Object.keys(PARENTS), true);
    expect(openAnew()).toEqual([]);
    // Without lung, heart is the only part left to see below the root, so it opens by itself.
    show(['lung'], false);
    expect(openAnew()).toEqual(['heart']);
    show(['lung'], true);
    // Both parts show again, so now it is the choice that opens heart, the group around the valve.
    store.dispatch(new NodeActions.UpdateNodesChecked(true, ['valve']));
    expect(openAnew()).toEqual(['heart']);
  });

  it('leaves structures the descriptions that they have', () => {
    const info = { description: 'It closes.' } as NodeDescription;
    const valve = store.selectSnapshot(getViewGraphNode)('valve')!;
    // The description is stored before another panel is created, which must not replace the node
    // by a bare one.
    store.dispatch(new EngineActions.SetNodeInfo(valve, info));
    TestBed.createComponent(ViewSearchComponent);
    // Checks both places: the info as a whole, and its fields spread over the node.
    expect(store.selectSnapshot(getViewGraphNode)('valve')).toMatchObject({ info, ...info });
  });

  it('shows a hidden group with one click on its eye, though only its parts were hidden', async () => {
    store.dispatch(new NodeActions.UpdateNodesShown(true));
    // The patch names the two parts and not heart. The group has to count as hidden because of
    // them.
    store.dispatch(new NodeActions.UpdateNodesShown(false, null, { atrium: false, valve: false }));
    // The store has changed but the page hasn't been drawn yet, so the eye is awaited.
    const eye = await vi.waitFor(() => {
      const found = row('heart').querySelector<HTMLElement>('.tree-node__eye');
      expect(found).toBeTruthy();
      return found!;
    });
    eye.click();
    // The chapter shows no more of it.
    const { atrium, valve } = store.selectSnapshot(getNodes);
    expect([atrium.shown, valve.shown]).toEqual([true, false]);
    // The click on the eye lies within the row, but must not select it.
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual([]);
  });

  it('brings back what people choose, unless only a few of its parts are hidden', () => {
    const shown = () => {
      const nodes = store.selectSnapshot(getNodes);
      return ['atrium', 'valve', 'lung'].filter((id) => nodes[id].shown);
    };
    const chooseAfterShowing = (id: string, ids: string[]) => {
      // It has a value for every object, so nothing remains from the call before. What isn't
      // listed, the groups included, is hidden.
      const patch = Object.fromEntries(Object.keys(PARENTS).map((key) => [key, ids.includes(key)]));
      store.dispatch(new NodeActions.UpdateNodesShown(true, null, patch));
      row(id).click();
      return shown();
    };
    // The chapter shows the atrium alone of the heart.
    expect(chooseAfterShowing('heart', [])).toEqual(['atrium']);
    // The atrium comes back because the chapter shows it. The valve isn't part of the chapter, but
    // was visible and stays so.
    expect(chooseAfterShowing('heart', ['valve'])).toEqual(['atrium', 'valve']);
    // The valve is still hidden, and choosing its group doesn't bring it in.
    expect(chooseAfterShowing('heart', ['atrium'])).toEqual(['atrium']);
    // Choosing lung shows lung and leaves the hidden valve as it was.
    expect(chooseAfterShowing('lung', ['atrium'])).toEqual(['atrium', 'lung']);

    const isFadedAway = vi.spyOn(TestBed.inject(PaintService), 'isFadedAway');
    // Lung alone counts as faded away from here on.
    isFadedAway.mockImplementation((id) => id === 'lung');
    chooseAfterShowing('heart', ['atrium', 'valve', 'lung']);
    chooseAfterShowing('lung', ['atrium', 'valve', 'lung']);
    const nodes = Object.values(store.selectSnapshot(getNodes));
    // Both were chosen, one after the other, but only the faded one gets the mark. The empty array
    // drops a node from the result.
    expect(nodes.flatMap((node) => (node.unfaded ? node.objectId : []))).toEqual(['lung']);
  });

  it('finds parts in closed groups, and in the list only what the chapter shows', async () => {
    // The letter is in heart, atrium and valve, which makes three. The tree still draws one row,
    // as heart is closed.
    await type('A');
    expect(rows()).toEqual(['heart']);
    expect(page.textContent).toContain('3 structures found in these branches');
    store.dispatch(new EngineActions.ExpandNode({ id: 'heart' } as any));
    await settle();
    expect(rows()).toEqual(['heart', 'atrium', 'valve']);

    // The chapter shows atrium and lung, and of these only atrium has an "a". The query is kept
    // from one tab to the other.
    find('#searchTab').click();
    await settle();
    expect(rows()).toEqual(['atrium']);
    expect(document.activeElement).toBe(find('input'));

    const HINT = 'The tree holds all structures';
    // The valve is in the scene but not in the chapter, so the list is empty and the hint leads to
    // the tree. The next word is in neither, and the hint would mislead.
    await type('valve');
    expect(page.textContent).toContain(HINT);
    await type('xyz');
    expect(page.textContent).toContain('No results');
    expect(page.textContent).not.toContain(HINT);
  });

  it('fills its whole height with a long list, and has its first rows again for the next round by keyboard', async () => {
    // The list builds its graph when it is first shown, so ribs created before the click on its
    // tab are in it.
    for (const objectId of RIBS) {
      Orvex.scene.createObject({ objectId, parentObjectId: 'body-root', displayName: objectId });
    }
    find('#searchTab').click();
    await settle();
    const { bottom } = find('cdk-virtual-scroll-viewport').getBoundingClientRect();
    const last = [...page.querySelectorAll('.tree-node')].at(-1)!;
    // This is the last row drawn, not the last rib. It must reach the lower edge, or there would
    // be a gap below.
    expect(last.getBoundingClientRect().bottom).toBeGreaterThanOrEqual(bottom);

    const [first] = rows();
    // Far more than the list is high, so the browser stops at its end.
    find('cdk-virtual-scroll-viewport').scrollTop = 1e4;
    await vi.waitFor(() => expect(rows()).not.toContain(first));
    // The focus has to leave the field first: only its return brings the first rows back.
    find('#searchTab').focus();
    find('input').focus();
    await vi.waitFor(() => expect(rows()).toContain(first));
  });

  it('makes the rows of its list higher where larger text breaks a name into more lines', async () => {
    for (const [index, objectId] of RIBS.entries()) {
      // One rib gets a name too long for a line, but keeps its id, by which the chapter shows it.
      // The query then finds this rib alone.
      const displayName = index === 20 ? 'Left proximal phalanx of middle finger' : objectId;
      Orvex.scene.createObject({ objectId, parentObjectId: 'body-root', displayName });
    }
    // The narrow page makes the name break.
    page.style.width = '280px';
    find('#searchTab').click();
    await type('phalanx');
    const row = find('app-tree-nested-node');
    expect(row.offsetHeight).toBe(64);
    const { style } = document.documentElement;
    style.fontSize = '32px';
    // The style belongs to the document and not to the fixture. It is taken off even if an
    // expectation below fails, so that later tests have the usual text size.
    onTestFinished(() => void style.removeProperty('font-size'));
    const name = find('.tree-node__label');
    // The new height takes a detour through the resize observer and another rendering. Equal
    // heights mean that no line of the name is cut off.
    await vi.waitFor(() => {
      expect(name.clientHeight).toBe(name.scrollHeight);
      expect(row.offsetHeight).toBeGreaterThan(name.offsetHeight + 20);
    });
  });

  it.each(['treeTab', 'searchTab'])('begins at the top with a new word in the %s', async (tab) => {
    for (const objectId of RIBS) {
      Orvex.scene.createObject({ objectId, parentObjectId: 'body-root', displayName: objectId });
    }
    const graph = TestBed.inject(EngineService).createViewGraph({}, false);
    // The tree draws the graph in the store, which was made before the ribs, so it needs a new
    // one.
    store.dispatch(new EngineActions.SetGraph(graph));
    find(`#${tab}`).click();
    await settle();
    // Rows above the visible part may still be in the page, so the first one in the document isn't
    // always the one on top. This takes the first that begins at or below the panel's edge.
    const getTopRow = () => {
      const { top } = find('#searchPanel').getBoundingClientRect();
      const isInView = (node: Element) => node.getBoundingClientRect().top >= top;
      return [...page.querySelectorAll('.tree-node')].find(isInView)?.getAttribute('data-id');
    };
    [...page.querySelectorAll('.tree-node')].at(-1)!.scrollIntoView();
    await settle();
    // Makes sure that the scrolling did happen. Otherwise the last expectation would hold without
    // any return to the top.
    expect(getTopRow()).not.toBe('rib 0');
    await type('rib');
    expect(getTopRow()).toBe('rib 0');
  });

  it('leads to a structure far down the tree', async () => {
    for (let index = 0; index < 200; index++) {
      const objectId = `bone ${index}`;
      Orvex.scene.createObject({ objectId, parentObjectId: 'body-root', displayName: objectId });
    }
    const graph = TestBed.inject(EngineService).createViewGraph({}, false);
    store.dispatch(new EngineActions.SetGraph(graph));
    await settle();
    // With so little height, bone 150 lies far outside the view.
    page.style.height = '260px';
    const tree = fixture.debugElement.query(By.directive(TreeComponent)).componentInstance;
    // The event of a scrolling element doesn't bubble, so the document has to catch it on the way
    // down. One must begin to wait before the scrolling starts, or the event may be missed.
    const waitForEnd = () =>
      new Promise((resolve) =>
        document.addEventListener('scrollend', resolve, { capture: true, once: true }),
      );
    let ended = waitForEnd();
    tree.scrollNodeIntoView({ objectId: 'bone 150' });
    await ended;
    await settle();
    const panel = find('#searchPanel').getBoundingClientRect();
    const { top, bottom } = row('bone 150').getBoundingClientRect();
    // The row has to lie wholly within the panel, not just touch it.
    expect(top).toBeGreaterThanOrEqual(panel.top);
    expect(bottom).toBeLessThanOrEqual(panel.bottom);

    // Whoever scrolls on at once isn't led back.
    ended = waitForEnd();
    tree.scrollNodeIntoView({ objectId: 'bone 150' });
    // A dispatched wheel event scrolls nothing. It tells the tree that the user has taken over,
    // and the next lines do the scrolling.
    page.dispatchEvent(new WheelEvent('wheel'));
    const list = find('app-tree-search');
    list.scrollTop = 0;
    await ended;
    await settle();
    expect(list.scrollTop).toBe(0);
  });

  it('still shows what it has searched for when the browser brings the page back', async () => {
    await type('lung');
    const form = document.createElement('form');
    form.append(page);
    // A reset gives a field its default value, so the test fails if the query is set as the
    // current value alone.
    form.reset(); // as some browsers do then
    expect(find('input')).toHaveProperty('value', 'lung');
  });

  it('says how many it has found once the typing pauses', async () => {
    await type('l');
    await type('lu');
    // Two words took about 100 ms, so the pause of 600 ms isn't over.
    expect(announce).not.toHaveBeenCalled();
    await vi.waitFor(() => expect(announce).toHaveBeenCalled());
    // Only the last word is counted: "lu" is in lung. The "l" before it would have given two, lung
    // and valve.
    expect(announce.mock.calls).toEqual([['1 structure found']]);
  });

  it.each([
    ['choose one of them', () => row('lung').click()],
    ['close the search', () => (page.inert = true)],
  ])('no longer says so to those who %s meanwhile', async (_, goOn) => {
    await type('lung');
    goOn();
    // Longer than the 600 ms after which the count would come.
    await new Promise((resolve) => setTimeout(resolve, 700));
    // Choosing a row has an announcement of its own, so this rules out the count and not every
    // call.
    expect(announce).not.toHaveBeenCalledWith('1 structure found');
  });

  it('goes round its tabs with the arrow keys, and closes with Escape', () => {
    // The events bubble, so it doesn't matter whether the element itself or one around it listens.
    const press = (target: Element, event: string, key: string) =>
      target.dispatchEvent(new KeyboardEvent(event, { key, bubbles: true }));
    find('#treeTab').focus();
    press(find('#treeTab'), 'keydown', 'ArrowLeft');
    expect(document.activeElement).toBe(find('#searchTab'));
    press(find('#searchTab'), 'keydown', 'ArrowRight');
    expect(document.activeElement).toBe(find('#treeTab'));

    // Escape is sent as the key comes up, unlike the arrows.
    press(find('input'), 'keyup', 'Escape');
    expect(toggleSearch).toHaveBeenCalledExactlyOnceWith(null, false);
  });

  it('leads with Enter from the field to the first result, if there is one, and leaves the choice', async () => {
    find('#searchTab').click();
    await settle();
    // It starts from the field each time, as a call before may have moved the focus to a row.
    const enter = async (text: string, init = {}) => {
      find('input').focus();
      await type(text);
      const press = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, ...init });
      find('input').dispatchEvent(press);
      await settle();
      return document.activeElement;
    };
    expect(await enter('liver')).toBe(find('input'));
    expect(await enter('rib', { isComposing: true })).toBe(find('input'));
    // The focus goes to the name within the row, which has the role of a button, and not to the
    // row itself.
    expect(await enter('lung')).toBe(row('lung').querySelector('[role=button]'));
    // Moving to a result must not choose it.
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual([]);
  });

  it('lets a finger open the tree without a keyboard over it, and type where it searches', async () => {
    // A device without hover stands for one that is used by touch.
    vi.spyOn(TestBed.inject(CompatibilityService), 'isHoverSupported').mockReturnValue(false);
    find('#searchTab').click();
    await settle();
    expect(document.activeElement).toBe(find('input'));
    // A click from code doesn't move the focus as a finger would, so the tab gets it first. The
    // field must not take it away, as that would bring up the keyboard.
    find('#treeTab').focus();
    find('#treeTab').click();
    await settle();
    expect(document.activeElement).toBe(find('#treeTab'));
  });

  it('keeps screen readers to itself only where it covers the view', async () => {
    const dialog = find('[role=dialog]');
    expect(dialog.ariaModal).toBe('true');
    // A reset replaces the whole state, so the rest is copied from the snapshot.
    store.reset({ ...store.snapshot(), breakpoint: { breakpoint: BreakpointSize.Medium } });
    await fixture.whenStable();
    expect(dialog.ariaModal).toBe('false');
  });

  it.each([
    ['closes over what was chosen', 'lung', '', 1],
    ['stays open for who types on', 'lung', 'atr', 0],
    ['stays open for who goes on in a branch', 'heart', '', 0],
  ])('%s when a phone is turned', async (_, id, text, closings) => {
    // The setup starts with a small screen, so a test must go to the medium one before it can turn
    // back.
    const turn = (breakpoint: BreakpointSize) =>
      store.reset({ ...store.snapshot(), breakpoint: { breakpoint } });
    turn(BreakpointSize.Medium);
    row('lung').click();
    // What was clicked last decides: lung is a single structure, while heart is a group in which
    // one may go on.
    row(id).click();
    if (text) await userEvent.type(find('input'), text);
    expect(toggleSearch).not.toHaveBeenCalled();
    turn(BreakpointSize.Small);
    // Nothing is awaited after the turn, so the call has to come along with the change in the
    // store.
    expect(toggleSearch).toHaveBeenCalledTimes(closings);
  });

  it.each([false, true])('gives the focus back, unless that has gone on: %j', async (goesOn) => {
    // The panel from the setup would hold the focus itself. The later call in the cleanup does no
    // harm, as a fixture is destroyed once.
    fixture.destroy();
    TestBed.runInInjectionContext(keepFocus);
    const [opener, other] = ['Menu', 'Quiz'].map((name) => {
      const button = document.createElement('button');
      button.textContent = name;
      document.body.append(button);
      return button;
    });
    // The focus must be here before the search is created, as this is the place to return to.
    opener.focus();
    const search = TestBed.createComponent(ViewSearchComponent);
    document.body.append(search.nativeElement);
    await vi.waitFor(() =>
      expect(document.activeElement).toBe(search.nativeElement.querySelector('input')),
    );
    // Now the user has moved on, and closing the search must not pull the focus back to the
    // opener.
    if (goesOn) other.focus();
    search.destroy();
    search.nativeElement.remove();
    TestBed.tick();
    await vi.waitFor(() => expect(document.activeElement).toBe(goesOn ? other : opener));
    // The buttons were added by hand, so no fixture takes them away.
    opener.remove();
    other.remove();
  });
});
