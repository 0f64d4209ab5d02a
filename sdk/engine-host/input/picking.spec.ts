/*
 * Drives an engine host with mouse input, and for fingers with hand-made pointer events, and
 * checks which engine actions come out. The host's rectangle starts at 100, 20 and the scene pick
 * is mocked, so the pointer's x decides what is hit unless a test sets another answer. Each test
 * names the action types it watches with `record`, acts, and compares the shared list `actions`,
 * which is emptied before each test. Types that weren't recorded go unnoticed.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, ActionType, ofActionDispatched, Store } from '@ngxs/store';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineRect, EngineTool, EngineVisibility } from '../../engine-bridge/engine/engine.model';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { createTreeGraph, TreeGraphNode } from '../../engine-bridge/graph/tree-graph';
import { mouse } from '../../shell/testing/real-input';
import { LayoutService } from '../../ui/layout/layout.service';
import { createHost } from '../host-for-tests';

const HAND = { id: 'hand', depth: 0, boolState: {}, numState: {} } as TreeGraphNode;
/**
 * Answers of the mocked pick. A null `objectId` means nothing was hit, and the actions then carry
 * no node.
 */
const hit = { objectId: 'hand', worldPos: new Float32Array(3) };
const miss = { objectId: null };

describe('a mouse over the model', () => {
  let element: HTMLElement;
  let actions: any[];
  /** What lies right of 50 px of the engine. */
  const pickScene = vi.fn(({ x }: { x: number }) => (x > 50 ? hit : miss));
  const record = (...types: ActionType[]) =>
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(...types))
      .subscribe((action) => actions.push(action));
  const pause = () => new Promise((resolve) => setTimeout(resolve, 30));

  const click = async (x: number, button: 'left' | 'right' = 'left') => {
    // Together: on a busy machine, each takes as long as a press that is held.
    await Promise.all([
      mouse('mousePressed', [x, 50], button),
      mouse('mouseReleased', [x, 50], button),
    ]);
  };

  const offersHiding = vi.fn();

  beforeEach(async () => {
    element = createHost([EngineState, EngineCameraState, EngineNodesState]).nativeElement;
    TestBed.inject(LayoutService).offersHiding = offersHiding.mockReturnValue(true);
    // The mock outlives the tests: the reset clears its calls and any answer a test has set, and
    // brings back the function given to `vi.fn`.
    TestBed.inject(EngineService).pickScene = pickScene.mockReset();
    const store = TestBed.inject(Store);
    // With the left edge at 100, a page x above 150 hits the hand: 180 becomes 80 in the engine,
    // 120 becomes 20.
    const position = new EngineRect(100, 20, 200, 200, EngineVisibility.Shown);
    store.dispatch(new EngineActions.SetGraph({ ...createTreeGraph(), nodes: { hand: HAND } }));
    store.dispatch(new EngineActions.SetEnginePosition(position));
    // Outside the rectangle, so each test starts with the mouse off the model. What this move sets
    // off is dropped with the old list.
    await mouse('mouseMoved', [10, 10], 'none');
    await pause();
    actions = [];
  });

  it('tells which structure it rests on, once', async () => {
    record(EngineActions.HoverNode);
    // 180 and 190 both hit, 110 and 120 both miss: four moves, but only the two changes are told.
    for (const x of [180, 190, 110, 120]) {
      await mouse('mouseMoved', [x, 50], 'none');
      await pause();
    }
    expect(actions).toEqual([
      new EngineActions.HoverNode(HAND, hit),
      new EngineActions.HoverNode(),
    ]);
  });

  // The last value is how many ClickNode the double click makes. If the hand wasn't chosen, the
  // first click chooses it and the second adds none: 1. If it was, the first lets go of it and the
  // second must choose it again: 2.
  it.each([
    ['clicks structures, flies to them and opens their menu', false, 1],
    ['chooses again what the first of two clicks has let go of', true, 2],
  ])('%s', async (_, wasChosen, clicks) => {
    const { ClickNode, FlyToObject, SetContextmenu } = EngineActions;
    record(ClickNode, FlyToObject, SetContextmenu);
    vi.spyOn(Orvex.renderer.camera.fly, 'flyTo').mockReturnValue();
    const store = TestBed.inject(Store);
    const hand = { objectId: 'hand', checked: wasChosen, paint: {} };
    store.dispatch([
      new NodeActions.InitNodeState({ c1: { hand } } as never),
      new NodeActions.SetActiveChapter('c1'),
    ]);
    const clicked = TestBed.inject(Actions).pipe(ofActionDispatched(ClickNode));
    // Toggles the choice on each click that hit something, so the second click of a pair meets the
    // state the first has left.
    clicked.subscribe(({ node }) => {
      const isChosen = store.selectSnapshot(getNodes)['hand'].checked;
      if (node) store.dispatch(new NodeActions.UpdateNodesChecked(!isChosen, ['hand']));
    });
    await click(120);
    await Promise.all([click(180), click(180)]); // quick enough for a double click on any machine
    await click(180, 'right');
    // Picks are asked for in the engine's own pixels: 180 - 100 and 50 - 20.
    expect(pickScene).toHaveBeenLastCalledWith({ x: 80, y: 30, rayPick: true });
    expect(actions).toEqual([
      new ClickNode(undefined, expect.anything(), miss),
      ...Array(clicks).fill(new ClickNode(HAND, expect.anything(), hit)),
      new FlyToObject('hand'),
      new SetContextmenu(HAND, hit),
    ]);
  });

  it('flies to what the first of two clicks has hit, also where that lies covered since', async () => {
    record(EngineActions.FlyToObject);
    // The second pick finds the sleeve, as if it had come before the hand between the two clicks.
    pickScene.mockReturnValueOnce(hit).mockReturnValueOnce({ ...hit, objectId: 'sleeve' });
    await Promise.all([click(180), click(180)]);
    expect(actions).toEqual([new EngineActions.FlyToObject('hand')]);
  });

  it('takes two quick taps of a finger on two structures for two', async () => {
    record(EngineActions.ClickNode, EngineActions.FlyToObject);
    const nodes = { hand: HAND, sleeve: { ...HAND, id: 'sleeve' } };
    TestBed.inject(Store).dispatch(new EngineActions.SetGraph({ ...createTreeGraph(), nodes }));
    // 180 becomes 80, the hand, and 215 becomes 115, the sleeve: the taps are 35 px apart.
    pickScene.mockImplementation(({ x }) => ({ ...hit, objectId: x < 100 ? 'hand' : 'sleeve' }));
    const canvas = element.querySelector('canvas')!;
    for (const clientX of [180, 215]) {
      const finger = { pointerType: 'touch', isPrimary: true, clientX, clientY: 50, bubbles: true };
      canvas.dispatchEvent(new PointerEvent('pointerdown', finger));
      canvas.dispatchEvent(new PointerEvent('pointerup', finger));
    }
    // A FlyToObject would add a third entry, so this also shows that no double click was seen.
    expect(actions.map(({ node }: any) => node?.id)).toEqual(['hand', 'sleeve']);
  });

  it('ends the marking of text elsewhere on the page', async () => {
    const text = document.body.appendChild(document.createElement('p'));
    text.textContent = 'About seventy times a minute';
    // Without marked text at the start, the check for an empty selection would prove nothing.
    getSelection()!.selectAllChildren(text);
    await click(180);
    expect(getSelection()!.toString()).toBe('');
    text.remove();
  });

  it.each([EngineTool.Hide, EngineTool.Fade])(
    'lets each quick click at another place %s, and a double click once',
    async (tool) => {
      record(EngineActions.ClickNode, EngineActions.FlyToObject);
      TestBed.inject(Store).dispatch(new EngineActions.SetActiveTool(tool));
      // Four hits: the second at 180 makes a double click and adds nothing, while 210 and 240
      // count although they are as quick. That leaves 3 ClickNode and no flight.
      await Promise.all([180, 180, 210, 240].map((x) => click(x)));
      expect(actions).toEqual(
        Array(3).fill(new EngineActions.ClickNode(HAND, expect.anything(), hit)),
      );
    },
  );

  it('opens no menu for the right button that pans, for a finger that is held, nor where the page offers none', async () => {
    record(EngineActions.SetContextmenu);
    // The mouse moves 20 px while the button is down, so the release ends a pan, not a click.
    await mouse('mousePressed', [180, 50], 'right');
    await mouse('mouseMoved', [200, 50], 'right');
    await mouse('mouseReleased', [200, 50], 'right');
    // `defaultPrevented` stays false on an event that isn't cancelable, so the check below needs
    // this.
    const held = { pointerType: 'touch', clientX: 180, clientY: 50, cancelable: true };
    const event = new PointerEvent('contextmenu', held);
    element.dispatchEvent(event);
    expect(event.defaultPrevented).toBe(true);
    offersHiding.mockReturnValue(false);
    await click(180, 'right');
    expect(actions).toEqual([]);
  });
});
