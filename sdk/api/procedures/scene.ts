import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { getCanvasPos } from '../../engine-bridge/camera/canvas-projection';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import * as EngineSelectors from '../../engine-bridge/engine/engine.selectors';
import { GraphService } from '../../engine-bridge/graph/graph.service';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { switchXray } from '../../engine-bridge/paint/switch-xray';
import { EngineRecipe } from '../../engine-bridge/paint/engine-recipe';
import { FadeService } from '../../engine-bridge/paint/fade.service';
import { PaintRecipe } from '../../engine-bridge/paint/paint-recipe';
import { PaintService } from '../../engine-bridge/paint/paint.service';
import * as ViewActions from '../../shell/view/view.actions';
import { getMultiPickModeEnabled } from '../../shell/view/view.selectors';
import {
  getAllChaptersCurrentLayers,
  getSelectedChapterId,
} from '../../story/chapters/story-chapters.selectors';
import { VisibilityLayersService } from '../../story/layers/visibility-layers.service';
import { getStory } from '../../story/load/story.selectors';
import { ViewService } from '../../ui/view-service/view.service';
import {
  acknowledge,
  ApiProcedureDescriptor,
  forNextStory,
  keepingStory,
  toProcedures,
} from '../api-procedure';
import {
  required,
  taking,
  toCoordinates,
  toFlag,
  toFlags,
  toId,
  toListOf,
  toNumber,
  toNumbers,
  toOneOf,
  toPosition,
  toShare,
  wanting,
  Warn,
} from '../params';
import { toPickInfo } from '../records/view-records';
import { describeUnknown } from '../unknown-ids';
import { pickAt } from './pick-at';
import { createCapture } from './scene-capture';
import { describeObjects, spreadToParts } from './scene-objects';
import { createStoryDescriber } from './story-describer';
import { createStoryOpener } from './story-opener';

const CLICK_MODES = { select: EngineTool.Select, hide: EngineTool.Hide, fade: EngineTool.Fade };
const CLICK_MODE_NAMES = ['select', 'hide', 'fade'] as const;

const OBJECT = { objectId: toId };
const THIS_OBJECT = { objectId: required(toId) };
const toObjectIds = wanting('id | [id]', (given) => {
  const ids = toListOf(toId)([given].flat());
  return ids?.length ? ids : undefined;
});
const SWITCH = { enable: toFlag };
const TRANSFORM = {
  ...{ pivot: toCoordinates, translate: toCoordinates },
  ...{ scale: toCoordinates, rotate: toCoordinates },
};
const toPaint = <Name extends keyof EngineRecipe, W extends string>(
  name: Name,
  wanted: W,
  lowest = 0,
) =>
  wanting(wanted, (value) => {
    // Paint that changes with the angle of view also holds numbers of other kinds.
    const shares = EngineRecipe.isFresnel(value) ? [] : ([value].flat() as (number | false)[]);
    const isPaint = shares.every((share) => !share || (share >= lowest && share <= 1));
    return isPaint ? PaintRecipe.fromEngine({ [name]: value })[name] : undefined;
  });
const PAINT = {
  tintColor: toPaint('tintColor', '[red, green, blue] from 0 to 1'),
  opacity: toPaint('opacity', 'number from 0 to 1'),
  saturation: toPaint('saturation', 'number from -1 to 1', -1),
  brightness: toPaint('brightness', 'number from -1 to 1', -1),
  contrast: toPaint('contrast', 'number from -1 to 1', -1),
};

export function createSceneProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const engineService = inject(EngineService);
  const fadeService = inject(FadeService);
  const graphService = inject(GraphService);
  const layersService = inject(VisibilityLayersService);
  const paintService = inject(PaintService);
  const viewService = inject(ViewService);
  const { captureWhole, restore } = createCapture();
  const openStory = createStoryOpener();

  const setXray = (isOn: boolean) => switchXray(store, engineService, isOn);
  const setTool = (tool: EngineTool) => store.dispatch(new EngineActions.SetActiveTool(tool));
  const setMultiPick = (isOn: boolean | undefined) =>
    store.dispatch(
      new ViewActions.SetMultiPickModeEnabled(
        isOn ?? !store.selectSnapshot(getMultiPickModeEnabled),
      ),
    );
  /** Those that the story has. It tells of the others. */
  const filterKnown = (ids: string[], warn: Warn): string[] => {
    const nodes = store.selectSnapshot(getNodes);
    const unknown = ids.filter((id) => !nodes[id]);
    if (unknown.length) warn(describeUnknown('structure', ...unknown));
    return ids.filter((id) => nodes[id]);
  };

  const hidden = { hideDefinition: true };
  return [
    ...toProcedures({
      /**
       * Tells the titles and texts of the story and its chapters. Put the address of your viewer before `thumbnail` and
       * `images` to show these pictures. A sound's `fullUrl` without a `/` at its start lies below `/content/states/` there.
       * @example viewer.send('scene.metadata', ({ chapters }) => console.log(chapters[0].title));
       */
      'scene.metadata': createStoryDescriber(),
    }),
    ...toProcedures(
      {
        'focus.focusObject': acknowledge(
          taking({ objectId: toId, select: toFlag, xray: toFlag }, ({ objectId, select, xray }) => {
            setXray(!!select && !!xray);
            if (!objectId) return;
            if (select) store.dispatch(new NodeActions.UpdateNodesChecked(true, [objectId]));
            store.dispatch(new EngineActions.FlyToObject(objectId, true, 1));
          }),
        ),
        'dissect.setEnabled': acknowledge(({ enable }) =>
          setTool(enable === true ? EngineTool.Hide : EngineTool.Select),
        ),
      },
      hidden,
    ),
    ...toProcedures({
      /**
       * What a click on a structure does: it selects, hides or fades it. With any other word, it selects. People can take
       * another tool, and after a quiz or in another story, clicks select again.
       * @example viewer.send('scene.setClickMode', 'hide');
       */
      'scene.setClickMode': acknowledge(
        taking(toOneOf(CLICK_MODE_NAMES), (mode = 'select') => setTool(CLICK_MODES[mode])),
      ),
      'scene.getClickMode': () => store.selectSnapshot(EngineSelectors.getActiveTool),
    }),
    ...toProcedures(
      {
        'pick.single.setEnabled': acknowledge(
          taking(SWITCH, ({ enable }) => setMultiPick(enable === undefined ? undefined : !enable)),
        ),
        'pick.multi.setEnabled': acknowledge(taking(SWITCH, ({ enable }) => setMultiPick(enable))),
        'scene.getCanvasPos': taking(
          { worldPos: toPosition, offset: toPosition },
          ({ worldPos, offset }) => (worldPos ? getCanvasPos(worldPos, offset) : null),
        ),
      },
      hidden,
    ),
    ...toProcedures({
      /**
       * Gives what one sees as a record, which your page can keep for `scene.restore`: all but cuts, x-ray, drawings,
       * which label is open, and the moment of the animation. While a chapter loads, the record waits for it.
       * @example viewer.send('scene.capture', (view) => (window.kept = view));
       */
      'scene.capture': keepingStory(captureWhole),
      /**
       * Opens the story of a kept view again, and shows it as it was. What you ask after this is done to it. A running quiz
       * ends, and what `quiz.set` has set is gone: send it again.
       * @example viewer.send('scene.restore', window.kept);
       */
      'scene.restore': forNextStory(restore),
      /**
       * Shows what isn't selected as if it were made of glass, until another chapter. The selection has its own colours then.
       * @example viewer.send('scene.enableXray');
       */
      'scene.enableXray': () => setXray(true),
      /**
       * Ends the x-ray.
       * @example viewer.send('scene.disableXray');
       */
      'scene.disableXray': () => setXray(false),
      /**
       * Opens another story in the same frame. What you ask before `scene.ready` comes may still be done to the old one.
       * @example viewer.send('scene.load', 'production/maleAdult/heart');
       */
      'scene.load': forNextStory(
        acknowledge(
          taking(required(toId), (storyId) => {
            if (storyId) openStory(storyId);
          }),
        ),
      ),
      // "/" is no local folder.
      'scene.setBaseDirectory': forNextStory(
        acknowledge((path) => Orvex.events.fire('scene.setBaseDirectory', toId(path) ?? '/')),
      ),
      'native.setSdkOffline': forNextStory(
        acknowledge((isOffline) => Orvex.events.fire('native.setSdkOffline', isOffline)),
      ),
      /**
       * Shows the structures as they were at the start of the chapter, whole or cut, and flies back there.
       * @example viewer.send('scene.reset');
       */
      'scene.reset': acknowledge(() => {
        viewService.resetChapter();
        setXray(false);
        store.dispatch(new NodeActions.RestoreNodes());
        layersService.reset();
        const chapterId = store.selectSnapshot(getSelectedChapterId) ?? '';
        engineService.getChapter(chapterId)?.initClippingPlanes();
      }),
      /**
       * Tells of one structure or, without an `objectId`, of all. Only those without parts tell whether they are `shown`
       * and `selected`: for a group, look at its `children`.
       * @example viewer.send('scene.info', ({ objects }) => console.table(objects));
       */
      'scene.info': taking(OBJECT, ({ objectId }) => ({
        name: store.selectSnapshot(getStory)?.displayName,
        objects: describeObjects(store.selectSnapshot(getNodes), objectId),
      })),
      'scene.pick': (place) => toPickInfo(pickAt(engineService, place)),
      /**
       * Selects structures, or lets go of them. When `camera.set` then flies to one of them, its name stands there, too.
       * `replace: true` first lets go of all others. Parts of a group that is selected can't be let go of alone. Where people
       * have selected a group, name its parts too to let go of them.
       * @example viewer.send('scene.selectObjects', { [trunk]: true });
       */
      'scene.selectObjects': acknowledge(
        taking(required(toFlags), (flags, warn) => {
          const { replace, ...selection } = { ...flags };
          filterKnown(Object.keys(selection), warn);
          store.dispatch(new NodeActions.UpdateNodesChecked(false, null, selection, !!replace));
        }),
      ),
      /**
       * Shows or hides structures in this chapter, with all their parts. When some come back, what was isolated is as in
       * the chapter.
       * @example viewer.send('scene.showObjects', { 'maleAdult_standard-Aortic_Arch_3768_ID': false });
       */
      'scene.showObjects': acknowledge(
        taking(toFlags, (flags) => {
          const { replace: _, ...visibility } = { ...flags };
          const patch = spreadToParts(visibility);
          const nodes = store.selectSnapshot(getNodes);
          const bringsBack = Object.keys(patch).some((id) => patch[id] && !nodes[id]?.shown);
          const paints = bringsBack ? fadeService.letGo() : {};
          store.dispatch(new NodeActions.UpdateNodesShown(true, null, patch, false));
          store.dispatch(new NodeActions.UpdateNodesPaint({}, null, paints, false));
        }),
      ),
      /**
       * Hides all but one structure, or a list of them, in this chapter. Those that were hidden before stay hidden.
       * @example viewer.send('scene.isolateObject', trunk);
       */
      'scene.isolateObject': acknowledge(
        taking(required(toObjectIds), (ids = [], warn) => {
          const known = filterKnown(ids, warn);
          if (!known.length) return;
          const graph = store.selectSnapshot(EngineSelectors.getViewGraph);
          const others = graphService.getInverseSelection(graph, known);
          const paints = fadeService.standOut(known);
          store.dispatch(new NodeActions.UpdateNodesShown(false, others, null, false));
          store.dispatch(new NodeActions.UpdateNodesPaint({}, null, paints, false));
          const isEmpty = !engineService.getVisibleLeaves().length;
          if (isEmpty) warn('Nothing is left to see. scene.showObjects shows what is hidden');
        }),
      ),
      'scene.transformObject': acknowledge(
        taking({ ...THIS_OBJECT, ...TRANSFORM }, ({ objectId = '', ...transform }) =>
          engineService.transformObject(objectId, transform),
        ),
      ),
      /**
       * Paints a structure in this chapter. Saturation, brightness and contrast are those of the model at 0. The tint is
       * multiplied with the model's own colours: where it turns dark, more saturation and brightness bring it out. While the
       * structure is selected, the mark covers its paint. The face of a cut through it keeps its own colour.
       * @example viewer.send('scene.colorObject', { objectId: trunk, tintColor: [0, 1, 0], saturation: 1 });
       */
      'scene.colorObject': acknowledge(
        taking({ ...THIS_OBJECT, ...PAINT }, ({ objectId, ...members }, warn) => {
          if (!objectId || !filterKnown([objectId], warn).length) return;
          const recipe = new PaintRecipe(members);
          store.dispatch(new NodeActions.UpdateNodesPaint(recipe, [objectId], null, false));
        }),
      ),
      'scene.getColor': taking(THIS_OBJECT, ({ objectId = '' }) => {
        const node = store.selectSnapshot(getNodes)[objectId];
        if (!node) throw new Error(describeUnknown('structure', objectId));
        const { steady: _, ...paint } = PaintRecipe.toEngine(node.paint);
        return paint;
      }),
      /**
       * Takes the paint off again. What the chapter has see-through is so again.
       * @example viewer.send('scene.uncolorObject', { objectId: trunk });
       */
      'scene.uncolorObject': acknowledge(
        taking(THIS_OBJECT, ({ objectId }, warn) => {
          const paints = fadeService.uncolor(filterKnown(objectId ? [objectId] : [], warn));
          store.dispatch(new NodeActions.UpdateNodesPaint({}, null, paints, false));
        }),
      ),
      'scene.disableHighlight': acknowledge(() => paintService.disableHighlight()),
      'scene.enableHighlight': acknowledge(() => paintService.enableHighlight()),
      'scene.setHighlightColor': acknowledge(
        taking(required(toNumbers(3)), (channels) => {
          if (channels) paintService.setHighlightColor(channels);
        }),
      ),
      /**
       * Peels the layers of the chapter off, from 0 for none to 1 for all. With `record: true`, people can undo that.
       * Without, it lasts until another chapter. A chapter without "Layers" in its menu, like the heart's first, stays
       * as it is.
       * @example viewer.send('scene.setLayersSliderPosition', { position: 0.5 });
       */
      'scene.setLayersSliderPosition': acknowledge(
        taking({ position: toNumber, record: toFlag }, ({ position = 0, record }, warn) => {
          const fraction = toShare(position, warn);
          const index = layersService.fractionToIndex(fraction);
          const within = layersService.fractionToPosition(fraction, index);
          if (record) layersService.recordLayerIndexPosition(index, within);
          else layersService.synchronizeScene(index, within, false);
        }),
      ),
      'scene.getLayers': () => store.selectSnapshot(getAllChaptersCurrentLayers),
    }),
  ];
}
