import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import * as EngineSelectors from '../../engine-bridge/engine/engine.selectors';
import { GraphService } from '../../engine-bridge/graph/graph.service';
import { VisibilityLayersService } from '../../engine-bridge/layers/visibility-layers.service';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { disableXray } from '../../engine-bridge/paint/disable-xray';
import { OriginalRecipe } from '../../engine-bridge/paint/paint-presets';
import { PaintRecipe } from '../../engine-bridge/paint/paint-recipe';
import { PaintService } from '../../engine-bridge/paint/paint.service';
import * as ViewActions from '../../shell/view/view.actions';
import { getMultiPickModeEnabled } from '../../shell/view/view.selectors';
import { getAllChaptersCurrentLayers } from '../../story/chapters/story-chapters.selectors';
import { getStory } from '../../story/load/story.selectors';
import { ViewService } from '../../ui/view-service/view.service';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';
import {
  taking,
  toCoordinates,
  toFlag,
  toFlags,
  toId,
  toNumber,
  toNumbers,
  toPosition,
} from '../params';
import { toPickInfo } from '../records/view-records';
import { getCanvasPos } from './canvas-projection';
import { pickAt } from './pick-at';
import { createCapture } from './scene-capture';
import { describeObjects, spreadToParts } from './scene-objects';
import { createStoryDescriber } from './story-describer';
import { createStoryOpener } from './story-opener';

const CLICK_MODES = new Map<unknown, EngineTool>([
  ['hide', EngineTool.Hide],
  ['fade', EngineTool.Fade],
]);

const OBJECT = { objectId: toId };
const SWITCH = { enable: toFlag };
const TRANSFORM = {
  ...{ pivot: toCoordinates, translate: toCoordinates },
  ...{ scale: toCoordinates, rotate: toCoordinates },
};

export function createSceneProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const engineService = inject(EngineService);
  const graphService = inject(GraphService);
  const layersService = inject(VisibilityLayersService);
  const paintService = inject(PaintService);
  const viewService = inject(ViewService);
  const { capture, restore } = createCapture();
  const openStory = createStoryOpener();

  const setXray = (isOn: boolean) => {
    if (!isOn) return disableXray(store, engineService);
    store.dispatch(new EngineActions.SetXrayMode(true));
    engineService.fireEvent(EngineEvent.SceneXrayEnabled);
    return true;
  };
  const setTool = (tool: EngineTool) => store.dispatch(new EngineActions.SetActiveTool(tool));
  const setMultiPick = (isOn: boolean | undefined) =>
    store.dispatch(
      new ViewActions.SetMultiPickModeEnabled(
        isOn ?? !store.selectSnapshot(getMultiPickModeEnabled),
      ),
    );
  const paint = (recipe: PaintRecipe, objectId: unknown) => {
    const id = toId(objectId);
    if (id) store.dispatch(new NodeActions.UpdateNodesPaint(recipe, [id], null, false));
  };

  const hidden = { hideDefinition: true };
  return [
    ...toProcedures({ 'scene.metadata': createStoryDescriber() }),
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
      'scene.setClickMode': acknowledge((mode) =>
        setTool(CLICK_MODES.get(mode) ?? EngineTool.Select),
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
      'scene.capture': capture,
      'scene.restore': restore,
      'scene.enableXray': () => setXray(true),
      'scene.disableXray': () => setXray(false),
      'scene.load': acknowledge((id) => {
        const storyId = toId(id);
        if (storyId) openStory(storyId);
      }),
      // "/" is no local folder.
      'scene.setBaseDirectory': acknowledge((path) =>
        Orvex.events.fire('scene.setBaseDirectory', toId(path) ?? '/'),
      ),
      'native.setSdkOffline': acknowledge((isOffline) =>
        Orvex.events.fire('native.setSdkOffline', isOffline),
      ),
      'scene.reset': acknowledge(() => {
        viewService.resetChapter();
        store.dispatch(new NodeActions.RestoreNodes());
      }),
      'scene.info': taking(OBJECT, ({ objectId }) => ({
        name: store.selectSnapshot(getStory)?.displayName,
        objects: describeObjects(store.selectSnapshot(getNodes), objectId),
      })),
      'scene.pick': (place) => toPickInfo(pickAt(engineService, place)),
      'scene.selectObjects': acknowledge((params) => {
        const { replace, ...selection } = toFlags(params);
        if (replace) store.dispatch(new NodeActions.UpdateNodesChecked(false));
        store.dispatch(new NodeActions.UpdateNodesChecked(false, null, selection));
      }),
      'scene.showObjects': acknowledge((params) => {
        const { replace: _, ...visibility } = toFlags(params);
        const patch = spreadToParts(visibility);
        store.dispatch(new NodeActions.UpdateNodesShown(true, null, patch, false));
      }),
      'scene.isolateObject': acknowledge((ids) => {
        const graph = store.selectSnapshot(EngineSelectors.getViewGraph);
        const known = [ids].flat().filter((id) => graph.nodes[id]);
        if (!known.length) return Orvex.log.warn('scene.isolateObject', `No such objects: ${ids}`);
        const others = graphService.getInverseSelection(graph, known);
        store.dispatch(new NodeActions.UpdateNodesShown(false, others, null, false));
      }),
      'scene.transformObject': acknowledge(
        taking({ ...OBJECT, ...TRANSFORM }, ({ objectId = '', ...transform }) =>
          engineService.transformObject(objectId, transform),
        ),
      ),
      'scene.colorObject': acknowledge(({ objectId, ...recipe }) =>
        paint(PaintRecipe.fromEngine(recipe), objectId),
      ),
      'scene.getColor': ({ objectId }) => {
        const node = store.selectSnapshot(getNodes)[objectId];
        if (!node) throw new Error(`There is no object "${objectId}"`);
        return PaintRecipe.toEngine(node.paint);
      },
      'scene.uncolorObject': acknowledge(({ objectId }) => paint(OriginalRecipe, objectId)),
      'scene.disableHighlight': acknowledge(() => paintService.disableHighlight()),
      'scene.enableHighlight': acknowledge(() => paintService.enableHighlight()),
      'scene.setHighlightColor': acknowledge((color) => {
        const channels = toNumbers(3)(color);
        if (channels) paintService.setHighlightColor(channels);
      }),
      'scene.setLayersSliderPosition': acknowledge(({ position, record }) => {
        const fraction = Math.min(Math.max(toNumber(position) ?? 0, 0), 1);
        const index = layersService.fractionToIndex(fraction);
        const within = layersService.fractionToPosition(fraction, index);
        if (record === true) layersService.recordLayerIndexPosition(index, within);
        else layersService.synchronizeScene(index, within, false);
      }),
      'scene.getLayers': () => store.selectSnapshot(getAllChaptersCurrentLayers),
    }),
  ];
}
