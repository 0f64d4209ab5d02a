/*
 * Picks a story from the address, loads it into the global `Orvex` engine and fills the page with
 * its title, chapters and buttons. From then on the engine's events lead: an activated chapter
 * brings its text, background and labels, and marker updates move those labels. Pointer and
 * buttons act on the camera, the scene and the timeline. Two variables are shared: `selectedId`,
 * which `select` alone changes, and `shownLabels`, which `showChapter` replaces and `placeLabels`
 * reads.
 */
import type { BranchTimeline } from '../../engine/timeline/branch-timeline';
import type { ChapterRecord } from '../../engine/timeline/chapter-record';

/** A plain page around the engine: the sample stories, without the viewer. */

interface Label {
  title: string;
  description: string;
  objectId: string;
  /** The place on the object that it names. */
  pos: [x: number, y: number, z: number];
  labelOffset: [x: number, y: number];
}

const STORIES: Record<string, string> = {
  body: 'production/maleAdult/maleAdult_standard.json',
  heart: 'production/maleAdult/heart',
};
const ASSETS = ['tweens', 'reflections', 'lights', 'geometry', 'material', 'transform', 'morph'];
/**
 * Two colors of four numbers each; `showBackground` uses the first three of each.
 */
const LIGHT_COLORS = [250, 250, 252, 1, 200, 206, 216, 1];
const XRAY_ON_LIGHT = [0.2, 0.2, 0.3];
const XRAY_ON_DARK = [0.6, 0.7, 0.9];
const TURN_PER_PIXEL = 0.4;
/**
 * In pixels of pointer travel: a press that moved 3 still selects, one that moved 4 doesn't.
 */
const CLICK_REACH = 4;

const element = (id: string) => document.getElementById(id)!;
const storyName = new URLSearchParams(location.search).get('story') ?? 'body';
/**
 * A story that isn't listed, such as `?story=lungs`, opens the body.
 */
const moduleId = STORIES[storyName] ?? STORIES['body'];
let selectedId: string | null = null;
/**
 * Ties each marker of the current chapter to its box and line, so that both can be moved with it
 * and removed with it.
 */
let shownLabels: {
  id: string;
  box: HTMLElement;
  line: SVGLineElement;
  offset: Label['labelOffset'];
}[] = [];

// Cuts are filled instead of showing the hollow inside.
Orvex.scene.enableSolidObjects = true;

Orvex.init.init(() => {
  const { events, modules, renderer, timeline } = Orvex;
  // Both listeners are in place before loading starts, so an event raised during activation
  // already finds them.
  events.on('timeline.chapters.activated', ({ newChapterIndex }) => showChapter(newChapterIndex));
  events.on('scene.markers.updated', placeLabels);
  // Each step needs the one before: the fetched data goes into `create`, the created module names
  // the root objects for `load`, and rendering and animation start once `load` has called back.
  modules.fetch(moduleId, () => {
    modules.create(moduleId, modules.moduleData[moduleId], () => {
      describeStory();
      const module = modules.modules[moduleId];
      modules.activate(moduleId, 0, {}, () => {
        modules.load(moduleId, module.rootObjects, ASSETS, () => {
          renderer.enableRender();
          timeline.enableAnimation();
          Orvex.init.start();
          document.body.dataset['ready'] = 'true';
        });
      });
    });
  });
  followPointer();
});

function describeStory(): void {
  const { displayName, chapters = [] } = Orvex.modules.moduleData[moduleId];
  element('title').textContent = displayName ?? '';
  for (const name of Object.keys(STORIES)) {
    const link = document.createElement('a');
    link.href = `?story=${name}`;
    link.textContent = name === 'body' ? 'The body' : 'The heart';
    element('stories').append(link);
  }
  for (const [index, chapter] of chapters.entries()) {
    const button = document.createElement('button');
    button.textContent = chapter.displayName ?? '';
    // The root is looked up at the click, not when the button is made. The index comes from the
    // records, so `_chapters` must keep their order.
    button.onclick = () => openChapter(Orvex.timeline.activeRoot!._chapters[index]);
    const item = document.createElement('li');
    item.append(button);
    element('chapters').append(item);
  }
  element('play').onclick = () => {
    const { timeline } = Orvex;
    if (timeline.playing) timeline.pause();
    else timeline.play({ startTime: timeline.time });
  };
  element('hide').onclick = () => {
    // Must come before `select(null)`, which forgets the id.
    if (selectedId) Orvex.scene.setEnabledObjects({ objects: { [selectedId]: false } });
    select(null);
  };
  element('xray').onclick = () => {
    for (const id of Orvex.scene.getEnabledLeaves()) {
      const object = Orvex.scene.objects[id];
      // Each structure flips its own state, and the selected one keeps its state, so it stands out
      // solid among the others if it was solid before.
      if (object.isLeaf() && id !== selectedId) object.setXRay(!object.xray);
    }
  };
  element('reset').onclick = () => openChapter(Orvex.timeline.activeRoot!._nowBranch!);
}

/** Shows the chapter as it is meant to be, also when it is the current one. */
function openChapter(chapter: BranchTimeline): void {
  const { scene, timeline } = Orvex;
  select(null);
  // Goes through all leaves, not just the enabled ones as the X-ray button does: a structure may
  // have been hidden after it was made see-through.
  for (const id of scene.getLeaves()) {
    const object = scene.objects[id];
    if (object.isLeaf() && object.xray) object.setXRay(false);
  }
  chapter.reset();
  timeline.scrub({ chapterId: chapter.id });
  timeline.play({ startChapterId: chapter.id, numChapters: 1 });
}

/**
 * Called by the engine's event rather than by the buttons, so the page also follows when the
 * chapter changes in another way.
 */
function showChapter(index: number): void {
  const chapter = Orvex.modules.moduleData[moduleId].chapters![index];
  const buttons = element('chapters').querySelectorAll('button');
  buttons.forEach((button, place) => button.classList.toggle('current', place === index));
  element('description').textContent = chapter.description ?? '';
  showBackground(chapter);
  // The old labels go first, because the new markers use the same ids again, from `label0` on.
  for (const { id, box, line } of shownLabels) {
    Orvex.scene.markers.delete(id);
    box.remove();
    line.remove();
  }
  shownLabels = ((chapter.hotspots ?? []) as Label[]).map((label, place) => {
    const box = document.createElement('div');
    box.className = 'label';
    const title = document.createElement('strong');
    title.textContent = label.title;
    // `append` takes the description as text, so markup in it would show as plain characters.
    box.append(title, label.description);
    // An SVG line needs its namespace; `createElement` would make an unknown HTML element that
    // draws nothing.
    const line = document.createElementNS('http://www.w3.org/2000/svg', 'line');
    element('lines').append(line);
    element('labels').append(box);
    const { objectId, pos } = label;
    const { id } = Orvex.scene.markers.create({ id: `label${place}`, objectId, pos });
    return { id, box, line, offset: label.labelOffset };
  });
}

function showBackground({ background }: ChapterRecord): void {
  // The default serves both a chapter without a background and a background without colors.
  const { colors = LIGHT_COLORS } = (background ?? {}) as { colors?: number[] };
  const [inner, outer] = [colors.slice(0, 3), colors.slice(4, 7)];
  element('stage').style.background = `radial-gradient(circle, rgb(${inner}), rgb(${outer}))`;
  // The red of the inner color decides between light and dark: 250 takes the X-ray color for light
  // ground, 20 the one for dark.
  const [r, g, b] = inner[0] < 128 ? XRAY_ON_DARK : XRAY_ON_LIGHT;
  Orvex.renderer.setXrayBGColor(r, g, b);
}

function placeLabels(): void {
  for (const { id, box, line, offset } of shownLabels) {
    const { canvasPos, occluded } = Orvex.scene.markers.markers[id];
    // With the marker at 300, 200 and an offset of 40, -30 the box goes to 340, 170, and the line
    // joins the two points.
    const [x, y] = [canvasPos[0] + offset[0], canvasPos[1] + offset[1]];
    box.hidden = occluded;
    box.style.left = `${x}px`;
    box.style.top = `${y}px`;
    // `hidden` belongs to HTML elements, so the SVG line is hidden by its style.
    line.style.display = occluded ? 'none' : '';
    const ends = { x1: canvasPos[0], y1: canvasPos[1], x2: x, y2: y };
    for (const [name, value] of Object.entries(ends)) line.setAttribute(name, `${value}`);
  }
}

/**
 * Null clears the selection. The old highlight goes off before the new one comes on, so choosing
 * the same structure twice leaves it lit. An object that isn't a leaf gets no highlight, but its
 * name is shown.
 */
function select(objectId: string | null): void {
  const highlight = (id: string | null, on: boolean) => {
    const object = id ? Orvex.scene.objects[id] : undefined;
    if (object?.isLeaf()) object.setHighlight(on);
  };
  highlight(selectedId, false);
  highlight(objectId, true);
  selectedId = objectId;
  const name = element('structure');
  const object = objectId ? Orvex.scene.objects[objectId] : undefined;
  name.hidden = !object;
  name.textContent = object ? `${object.displayName} · ${object.description}` : '';
}

/** Drag turns, drag with the right button or Shift shifts, the wheel comes nearer, and a click selects. */
function followPointer(): void {
  const canvas = element('theCanvas');
  const { camera } = Orvex.renderer;
  // Adds up the whole way, not the distance from the start: 10 pixels out and 10 back make 20,
  // which is no click.
  let moved = 0;
  // The right button drags, so its menu must not open.
  canvas.oncontextmenu = (event) => event.preventDefault();
  canvas.onpointerdown = ({ pointerId }) => {
    moved = 0;
    // Keeps moves and the release coming to the canvas when the pointer leaves it during a drag.
    canvas.setPointerCapture(pointerId);
  };
  canvas.onpointermove = ({ buttons, movementX, movementY, shiftKey }) => {
    if (!buttons) return;
    moved += Math.abs(movementX) + Math.abs(movementY);
    if (buttons === 2 || shiftKey) {
      // Ties the shift to the distance looked at: with a distance of 100 and a canvas 500 pixels
      // high, 10 pixels shift by 2.
      const scale = camera.lookDistance / canvas.clientHeight;
      camera.pan({ x: movementX * scale, y: movementY * scale });
    } else {
      camera.rotateY(-movementX * TURN_PER_PIXEL);
      camera.rotateX(movementY * TURN_PER_PIXEL);
    }
  };
  canvas.onpointerup = ({ offsetX, offsetY }) => {
    // A click that hits nothing gives null and clears the selection.
    if (moved < CLICK_REACH) select(Orvex.renderer.pick.pick(offsetX, offsetY)?.objectId ?? null);
  };
  canvas.addEventListener('wheel', (event) => {
    // Keeps the page from scrolling along.
    event.preventDefault();
    // Only the direction counts: a `deltaY` of 3 or of 120 zooms by the same 0.6.
    camera.zoom(Math.sign(event.deltaY) * 0.6);
  });
}
