/*
 * Plays a person and the embedding page at once, from inside the viewer's frame. A table gives
 * actions their weights, a bag filled by these weights is drawn from, and the steps run one after
 * another with a task between them. Hands are imitated by events dispatched on whatever lies at a
 * point, or by focus and click on controls in reach; the embedding page's part goes through the
 * api of the parent window. A step is written to the parent's list before it is done and may gain
 * a detail afterwards. At the end the back end's behaviour is set to the empty one.
 */
import type { Tools } from './page-tools';

/** The page around the viewer's frame. */
interface Lesson {
  api: { send(procedure: string, params?: unknown): void };
  /** What was done, the latest last. */
  steps: string[];
}

interface Point {
  x: number;
  y: number;
}

export interface Visit {
  tools: Tools;
  count: number;
  /** The stories that are there. */
  stories: string[];
}

/**
 * Does what people and an embedding page do with the viewer, in an order that follows from the tools' seed, while
 * things go wrong around it. It runs in the viewer's frame, so that all it needs is inside it.
 */
export async function visitRandomly({ tools, count, stories }: Visit): Promise<void> {
  const { random, between, chance, choose, loseContext } = tools;
  // Needs a parent of the same origin. The list of steps is the parent's own, so it can be read
  // there while the visit still goes on.
  const { api, steps } = parent as unknown as Lesson;
  /** The viewer redraws what it shows in between. */
  const nextTask = () => new Promise((resolve) => setTimeout(resolve));
  // A page behind another one draws a frame a second.
  window.open = () => null;
  document.addEventListener('click', (event) => {
    if ((event.target as Element).closest('[target=_blank]')) event.preventDefault();
  });

  // Hands

  const anyPoint = () => ({ x: random() * innerWidth, y: random() * innerHeight });
  // A share of 0 gives the start and 1 the end: from x 100 to 200, 0.6 gives 160.
  const inBetween = (from: Point, to: Point, share: number) => ({
    x: from.x + share * (to.x - from.x),
    y: from.y + share * (to.y - from.y),
  });
  const anyPointer = () => ({
    pointerType: choose(['mouse', 'touch']),
    shiftKey: chance(0.2),
    buttons: 1,
  });
  const point = (type: 'down' | 'move' | 'up', { x, y }: Point, options: PointerEventInit) => {
    // Looked up again for each event, so the parts of a drag may reach different elements.
    const target = document.elementFromPoint(x, y) ?? document.body;
    const init = {
      ...{ bubbles: true, cancelable: true, composed: true, clientX: x, clientY: y },
      ...{ isPrimary: true, pointerId: 1, ...options },
    };
    target.dispatchEvent(new PointerEvent(`pointer${type}`, init));
    target.dispatchEvent(new MouseEvent(`mouse${type}`, init));
    // Pointer events made by script don't lead to a click, so it is sent by hand, after a drag as
    // well as a tap.
    if (type === 'up') target.dispatchEvent(new MouseEvent('click', init));
  };
  // Only the page's own listeners react: the browser doesn't type text or move the focus for key
  // events made by script.
  const type = (key: string, options: KeyboardEventInit = {}) => {
    const target = document.activeElement ?? document.body;
    const init = { key, bubbles: true, cancelable: true, composed: true, ...options };
    for (const event of ['keydown', 'keyup']) target.dispatchEvent(new KeyboardEvent(event, init));
  };
  /** What a hand can reach: nothing lies over its middle. */
  const findInReach = (selector: string) =>
    [...document.querySelectorAll<HTMLElement>(selector)].filter((element) => {
      const { left, top, width, height } = element.getBoundingClientRect();
      // Elements that aren't laid out have no width, and a middle outside the window hits nothing,
      // so both drop out.
      const hit = width > 0 && document.elementFromPoint(left + width / 2, top + height / 2);
      // The hit may be an icon inside the button, or a label around an input.
      return !!hit && (element.contains(hit) || hit.contains(element));
    });
  // Gives the control's name for the step, or undefined when nothing is in reach. The focus is set
  // first because a click by script doesn't move it.
  const press = (selector: string) => {
    const control = choose(findInReach(selector));
    control?.focus();
    control?.click();
    return control?.getAttribute('aria-label') ?? control?.textContent.trim().slice(0, 30);
  };

  // The embedding page

  const anyId = () => choose(Object.keys(Orvex.scene.objects)) ?? 'none';
  const anyFlag = () => ({ [anyId()]: chance() });
  const anyName = () => `mine${Math.floor(between(0, 3))}`;
  // These only make the parameters; the call action sends them. They are functions so that ids
  // come from the scene as it is at that moment.
  const calls: Record<string, () => unknown> = {
    'timeline.play': () => ({}),
    'timeline.pause': () => ({}),
    'timeline.nextChapter': () => ({}),
    'timeline.previousChapter': () => ({}),
    'camera.orbit': () => ({ yaw: between(-180, 180), pitch: between(-90, 90) }),
    'camera.set': () => ({ objectId: anyId(), animate: chance() }),
    'scene.selectObjects': () => ({ ...anyFlag(), replace: chance() }),
    'scene.showObjects': anyFlag,
    'scene.isolateObject': () => [anyId()],
    'scene.colorObject': () => ({ objectId: anyId(), tintColor: [1, 0, 0], opacity: random() }),
    'scene.uncolorObject': () => ({ objectId: anyId() }),
    'scene.setLayersSliderPosition': () => ({ position: random() }),
    'scene.enableXray': () => ({}),
    'scene.disableXray': () => ({}),
    'scene.reset': () => ({}),
    'annotations.create': () => ({ annotationId: anyName(), title: 'Here', objectId: anyId() }),
    'labels.create': () => ({ labelId: anyName(), title: 'Mine', objectId: anyId() }),
    'labels.destroy': anyName,
    'hotspots.create': () => ({ objectId: anyId(), type: 'circle-plus' }),
    'focus.focusObject': () => ({ objectId: anyId(), select: true, xray: chance() }),
    'quiz.enter': () => ({}),
    'quiz.next': () => ({}),
    'quiz.exit': () => ({}),
  };

  const KEYS =
    '1 2 3 . , / ? R w e Delete Escape Enter PageDown ArrowLeft ArrowDown Home End'.split(' ');
  const CONTROLS =
    'button:enabled, input:enabled, [role=tab], [role=treeitem], [role=option], .label__tag';
  const SIZES = [
    [320, 480],
    [640, 320],
    [1000, 240],
  ];
  /** Of the back end. */
  const BEHAVIOURS = [
    {},
    {},
    { fails: 'descriptions' },
    { fails: 'thumbs' },
    { dropsSocket: true },
  ];
  /** How many of a thousand each makes up, and what it does. It may say more of that. */
  const actions: Record<string, [share: number, act: () => unknown]> = {
    tap: [
      40,
      () => {
        const [place, pointer] = [anyPoint(), anyPointer()];
        point('down', place, pointer);
        point('up', place, { ...pointer, buttons: 0 });
      },
    ],
    drag: [
      80,
      () => {
        const [from, to, pointer] = [anyPoint(), anyPoint(), anyPointer()];
        point('down', from, pointer);
        // The last move reaches the end point before the pointer is let go.
        for (const share of [0.1, 0.6, 1]) point('move', inBetween(from, to, share), pointer);
        point('up', to, { ...pointer, buttons: 0 });
      },
    ],
    wheel: [
      40,
      () => {
        const { x, y } = anyPoint();
        // Browsers report a pinch on a touchpad as a wheel with ctrlKey set.
        const init = { bubbles: true, cancelable: true, clientX: x, clientY: y, ctrlKey: chance() };
        const event = new WheelEvent('wheel', { ...init, deltaY: between(-100, 100) });
        document.elementFromPoint(x, y)?.dispatchEvent(event);
      },
    ],
    key: [
      110,
      () => {
        const key = choose(KEYS);
        type(key);
        return key;
      },
    ],
    undo: [60, () => type(choose(['z', 'y']), { metaKey: true })],
    press: [355, () => press(CONTROLS)],
    menu: [
      60,
      async () => {
        press('[aria-label="View Menu"]');
        await nextTask();
        return press('[role=menuitem]');
      },
    ],
    write: [
      30,
      () => {
        const field = choose(findInReach('input:enabled')) as HTMLInputElement | undefined;
        // Inputs in reach may also be checkboxes or sliders, which take no such text.
        if (field?.type !== 'text' && field?.type !== 'search') return;
        field.value = choose(['heart', 'aorta', 'x', '']);
        // Setting the value by script sends no input event.
        field.dispatchEvent(new Event('input', { bubbles: true }));
      },
    ],
    call: [
      190,
      () => {
        const procedure = choose(Object.keys(calls));
        const params = calls[procedure]();
        api.send(procedure, params);
        return `${procedure} ${JSON.stringify(params)}`;
      },
    ],
    openStory: [
      8,
      () => {
        const id = choose(stories);
        api.send('scene.load', id);
        return id;
      },
    ],
    resize: [
      4,
      () => {
        const [width, height] = choose(SIZES);
        Object.assign(frameElement!, { width, height });
        return width;
      },
    ],
    failRequests: [
      20,
      () => {
        const behaviour = JSON.stringify(choose(BEHAVIOURS));
        void fetch('/behaviour', { method: 'POST', body: behaviour });
        return behaviour;
      },
    ],
    loseContext: [3, loseContext],
  };
  // The shares add up to 1000, so press fills 355 places and is drawn about 35 times in 100,
  // loseContext 3 times in 1000.
  const bag = Object.keys(actions).flatMap((name) => Array<string>(actions[name][0]).fill(name));

  for (let index = 0; index < count; index++) {
    const name = choose(bag);
    // push returns the new length; one less is the index of this step.
    const place = steps.push(`${index} ${name}`) - 1;
    const detail = await actions[name][1]();
    if (detail !== undefined) steps[place] += ` ${detail}`;
    await nextTask();
  }
  await fetch('/behaviour', { method: 'POST', body: '{}' });
}
