/*
 * Keeps the engine's part of the NGXS store and turns dispatched actions into changes of it or
 * calls to the engine. Many handlers patch a single field; those for rendering properties, the
 * camera and playback call a service instead. The view graph is what the rest share: flags,
 * expansion, layers and descriptions are written into its node objects, and afterwards a new outer
 * record goes into the store, patched directly or by way of SetGraph. Queries for descriptions
 * pass through several actions, and the latest one is remembered outside the store, so that late
 * answers can be told from current ones.
 */
import { inject, Injectable } from '@angular/core';
import { Action, State, StateContext, Store } from '@ngxs/store';
import { catchError, map, of, switchMap } from 'rxjs';
import { askAgain } from '../../shell/http/server-reach';
import { AnimationService } from '../../story/animation/animation.service';
import {
  getSelectedChapter,
  getSelectedChapterId,
} from '../../story/chapters/story-chapters.selectors';
import { EngineCameraState } from '../camera/engine-camera.state';
import { EngineService } from '../engine.service';
import { ElectionRule } from '../graph/election';
import { GraphUtils } from '../graph/graph-utils';
import { GraphService } from '../graph/graph.service';
import { createTreeGraph, TreeGraph } from '../graph/tree-graph';
import { ContentInfoService } from './content-info.service';
import * as EngineActions from './engine.actions';
import {
  ENGINE,
  EngineRect,
  EngineStateDefaults,
  EngineStateModel,
  EngineVisibility,
} from './engine.model';

type Context = StateContext<EngineStateModel>;

/** Between the layers of two structures, so that others fit in. */
const LAYER_STEP = 20;

/**
 * The camera's state is a child, so its values lie inside this state's own record in the store.
 */
@State<EngineStateModel>({
  name: ENGINE,
  defaults: EngineStateDefaults,
  children: [EngineCameraState],
})
@Injectable()
export class EngineState {
  private readonly animationService = inject(AnimationService);
  private readonly contentInfoService = inject(ContentInfoService);
  private readonly engineService = inject(EngineService);
  private readonly graphService = inject(GraphService);
  private readonly store = inject(Store);
  /**
   * Compared by identity, not by content: asking twice for the same node makes two queries, and
   * just the later one counts as current. Nothing renders from it, so it stays out of the store.
   */
  private lastQuery?: EngineActions.QueryNodeInfo;

  // The engine

  @Action(EngineActions.Load)
  load(ctx: Context) {
    return ctx.dispatch(new EngineActions.LoadSuccess('engine'));
  }
  @Action(EngineActions.LoadSuccess)
  loadSuccess(ctx: Context, { result }: EngineActions.LoadSuccess) {
    ctx.patchState({ engine: result });
  }
  @Action(EngineActions.SetReady)
  setReady(ctx: Context, { ready }: EngineActions.SetReady) {
    ctx.patchState({ ready });
  }
  @Action(EngineActions.SetEngineChapter)
  setEngineChapter(ctx: Context, { chapterId }: EngineActions.SetEngineChapter) {
    ctx.patchState({ chapter: chapterId });
  }
  @Action(EngineActions.SetChapterInit)
  setChapterInit(ctx: Context, { chapterInit }: EngineActions.SetChapterInit) {
    ctx.patchState({ chapterInit });
  }
  @Action(EngineActions.SetProperties)
  setProperties(_: Context, { properties }: EngineActions.SetProperties) {
    // Hands over a shallow copy, so that fields set on it later don't change the record inside the
    // action.
    this.engineService.setProperties({ ...properties });
  }
  @Action(EngineActions.SetPostProcessingEffects)
  setPostProcessingEffects(_: Context, { effects }: EngineActions.SetPostProcessingEffects) {
    this.engineService.setPostProcessingFeatures(effects);
  }
  @Action(EngineActions.SetTransparencyMode)
  setTransparencyMode(_: Context, { mode }: EngineActions.SetTransparencyMode) {
    this.engineService.setTransparencyMode(mode);
  }

  // The canvas and what lies over it

  @Action(EngineActions.SetDisplay)
  setDisplay(ctx: Context, { display }: EngineActions.SetDisplay) {
    ctx.patchState({ display });
  }
  @Action(EngineActions.SetVisible)
  setVisible(ctx: Context, { visible }: EngineActions.SetVisible) {
    ctx.patchState({ visible });
  }
  @Action(EngineActions.SetEnginePosition)
  setEnginePosition(ctx: Context, { position }: EngineActions.SetEnginePosition) {
    // The edges are derived here and override any that came with the position, so they can't
    // disagree with the size. Left 10 and width 300 give right 310; top 20 and height 100 give
    // bottom 120.
    const right = position.left + position.width;
    const bottom = position.top + position.height;
    ctx.patchState({ enginePosition: { ...position, right, bottom } });
  }
  @Action(EngineActions.ResetEnginePosition)
  resetEnginePosition(ctx: Context) {
    ctx.patchState({ enginePosition: new EngineRect(0, 0, 0, 0, EngineVisibility.Hidden) });
  }
  @Action(EngineActions.SetScrollMode)
  setScrollMode(ctx: Context, { scrollMode }: EngineActions.SetScrollMode) {
    ctx.patchState({ scrollMode });
  }
  @Action(EngineActions.ToggleCameraBar)
  toggleCameraBar(ctx: Context, { show }: EngineActions.ToggleCameraBar) {
    ctx.patchState({ showCameraBar: show });
  }
  @Action(EngineActions.ToggleProgressBar)
  toggleProgressBar(ctx: Context, { show }: EngineActions.ToggleProgressBar) {
    ctx.patchState({ showProgressBar: show });
  }
  @Action(EngineActions.ToggleLabels)
  toggleLabels(ctx: Context, { show }: EngineActions.ToggleLabels) {
    // An explicit false hides the labels. Only a missing value flips them, which is why this is ??
    // and not ||.
    ctx.patchState({ showLabels: show ?? !ctx.getState().showLabels });
  }

  // What the user does

  @Action(EngineActions.SetActiveTool)
  setActiveTool(ctx: Context, { tool }: EngineActions.SetActiveTool) {
    ctx.patchState({ activeTool: tool });
  }
  @Action(EngineActions.SetXrayMode)
  setXrayMode(ctx: Context, { enabled }: EngineActions.SetXrayMode) {
    ctx.patchState({ xrayModeEnabled: enabled });
  }
  @Action(EngineActions.HoverNode)
  hoverNode(ctx: Context, { node }: EngineActions.HoverNode) {
    ctx.patchState({ hoveredNode: node });
  }
  @Action(EngineActions.SetContextmenu)
  setContextmenu(ctx: Context, { node, hit }: EngineActions.SetContextmenu) {
    ctx.patchState({ contextmenu: { node, hit } });
  }
  @Action(EngineActions.SetLabelEditNode)
  setLabelEditNode(ctx: Context, { node }: EngineActions.SetLabelEditNode) {
    ctx.patchState({ labelEditNode: node });
  }

  /** The eye stays where it is. Without a structure there is nothing to look at. */
  @Action(EngineActions.CenterCameraOnVisibleNodes)
  centerCameraOnVisibleNodes() {
    // The middle of the box around the visible leaves becomes the new target: xmin 2 and xmax 6
    // give x = 4.
    const box = this.engineService.getBoundaryFromObjects(this.engineService.getVisibleLeaves());
    const look = {
      x: (box.xmin + box.xmax) / 2,
      y: (box.ymin + box.ymax) / 2,
      z: (box.zmin + box.zmax) / 2,
    };
    // Limits that were never narrowed down, such as Infinity and -Infinity, add up to NaN. One
    // such coordinate is enough to leave the camera alone.
    if (!Object.values(look).every(Number.isFinite)) return;
    // The current view is spread first and only its target replaced. The other way round, the old
    // target would win and the camera wouldn't turn.
    Orvex.renderer.camera.fly.flyTo({ ...this.engineService.getCameraLookAt(), look });
  }

  // Playback

  @Action(EngineActions.SetAnimationPlaying)
  setAnimationPlaying(ctx: Context, { playing }: EngineActions.SetAnimationPlaying) {
    ctx.patchState({ animationPlaying: playing });
  }
  @Action(EngineActions.SetAutoplay)
  setAutoplay(ctx: Context, { enable }: EngineActions.SetAutoplay) {
    ctx.patchState({ autoplay: enable });
  }
  @Action(EngineActions.SetPlaybackSpeed)
  setPlaybackSpeed(ctx: Context, { speed }: EngineActions.SetPlaybackSpeed) {
    ctx.patchState({ playbackSpeed: speed });
  }
  @Action(EngineActions.PlayAudio)
  playAudio(ctx: Context, { play }: EngineActions.PlayAudio) {
    ctx.patchState({ playAudio: play });
  }
  /** A paused chapter starts all the same, so that the engine has it at its first moment. */
  @Action(EngineActions.PlayChapterAnimation)
  playChapterAnimation(ctx: Context) {
    const chapter = this.store.selectSnapshot(getSelectedChapter);
    if (!chapter) return;
    // A count of -1 means that the chapter repeats. Without play settings the comparison is with
    // undefined, and it runs once.
    const loop = chapter.ui?.play?.count === -1;
    const queue = false;
    this.animationService.play({ startChapterId: chapter.id, loop, numChapters: 1, queue });
    // Has to come after play(): pausing first would be undone by the start.
    if (!ctx.getState().animationPlaying) this.animationService.pause();
  }
  /** The state follows when the engine says that it plays. */
  @Action(EngineActions.PlayAnimation)
  playAnimation(_: Context, { play }: EngineActions.PlayAnimation) {
    if (!play) return this.animationService.pause();
    const chapterId = this.store.selectSnapshot(getSelectedChapterId);
    // Resuming needs a chapter. With none selected the request is dropped, and animationPlaying
    // keeps its value either way.
    if (chapterId) this.animationService.unpause(chapterId);
  }

  // The view graph. Its nodes are changed in place, and a new record around them tells of it.

  @Action(EngineActions.SetGraph)
  setGraph(ctx: Context, { graph }: EngineActions.SetGraph) {
    // Handlers here change nodes in place and then send the very graph that the store holds.
    // Storing the same reference again would look like no change, so a known graph gets a new
    // outer record around the same tables. A different graph is stored as it is.
    const isKnown = graph === ctx.getState().viewGraph;
    ctx.patchState({ viewGraph: isKnown ? { ...graph } : graph });
  }
  @Action(EngineActions.ClearGraph)
  clearGraph(ctx: Context) {
    ctx.patchState({ viewGraph: createTreeGraph() });
  }
  @Action(EngineActions.SynchronizeVisibleNodes)
  synchronizeVisibleNodes(ctx: Context, action: EngineActions.SynchronizeVisibleNodes) {
    // The first map only tells which nodes to update; its values aren't read. Whether a node is
    // shown comes from the second, through its leaves: with one leaf shown and one hidden, the
    // node counts as shown. A leaf missing there counts as hidden.
    const { leafVisibilityState, nodes } = action;
    const isShown = (id: string) =>
      this.engineService.getLeafObjects(id).some((leafId) => nodes[leafId]?.shown);
    this.synchronize(ctx, 'shown', 'trueWins', leafVisibilityState, isShown);
  }
  @Action(EngineActions.SynchronizePickableNodes)
  synchronizePickableNodes(ctx: Context, action: EngineActions.SynchronizePickableNodes) {
    // Asks the engine's own objects, fetched once for the whole run. A node without a scene object
    // counts as not pickable.
    const objects = this.engineService.getAllSceneObjects();
    const isPickable = (id: string) =>
      !!objects[id]?.getLeafObjects().some(({ pickable }) => pickable);
    this.synchronize(ctx, 'pickable', 'trueWins', action.leafPickableState, isPickable);
  }
  @Action(EngineActions.SynchronizeRenderableNodes)
  synchronizeRenderableNodes(ctx: Context, action: EngineActions.SynchronizeRenderableNodes) {
    // The opposite rule to the two above: a single child that isn't renderable is enough to make
    // its parent not renderable.
    this.synchronize(ctx, 'renderable', 'falseWins', action.leafRenderableState, () => true);
  }

  @Action(EngineActions.ExpandNode)
  expandNode(ctx: Context, { node }: EngineActions.ExpandNode) {
    const { viewGraph } = ctx.getState();
    // Takes the node and what lies above it, since an open node inside a closed parent would stay
    // out of sight. Expanding a hand inside an arm inside a body opens the three of them.
    return this.expand(ctx, GraphUtils.getAncestors(viewGraph, node.id, true), true);
  }
  @Action(EngineActions.CollapseNode)
  collapseNode(ctx: Context, { node }: EngineActions.CollapseNode) {
    // Leaves the flags of nodes below untouched, so they are as open as before when this one is
    // expanded again.
    return this.expand(ctx, [node.id], false);
  }
  @Action(EngineActions.CollapseAllNodes)
  collapseAllNodes(ctx: Context) {
    return this.expand(ctx, Object.keys(ctx.getState().viewGraph.nodes), false);
  }

  // What is drawn before what

  @Action(EngineActions.SetLayerOrder)
  setLayerOrder(ctx: Context, { nodes, layer }: EngineActions.SetLayerOrder) {
    const { viewGraph } = ctx.getState();
    // A group passes its layer on to what lies below it and takes it too. A node reached twice,
    // through itself and a parent in the list, gets the same value twice.
    const ids = nodes.flatMap(({ id }) => this.graphService.getDescendants(viewGraph, id, true));
    this.setLayers(ctx, ids, () => (Number.isFinite(layer) ? layer : 0));
  }
  /** What lies deeper inside the scene comes first, within the layer that it has now. */
  @Action(EngineActions.AutoSortLayerOrders)
  autoSortLayerOrders(ctx: Context) {
    const leaves = this.engineService.getVisibleLeaves();
    // The keys are layers, but as strings, and an object lists negative ones after the positive
    // integers; hence the numeric sort. Within a layer the larger value goes first. With a (1) and
    // b (5) in layer 0 and c in layer 20, the order is b, a, c.
    const ids = Object.entries(this.engineService.getObjectLayerValues(leaves))
      .sort(([a], [b]) => Number(a) - Number(b))
      .flatMap(([, entries]) => entries.sort((a, b) => b.value - a.value))
      .map(({ nodeId }) => nodeId);
    // The position in the whole list decides, not the old layer: three structures get 0, 20 and
    // 40.
    this.setLayers(ctx, ids, (index) => LAYER_STEP * index);
  }
  @Action(EngineActions.ResetLayerOrders)
  resetLayerOrders(ctx: Context) {
    // Covers the leaves visible at this moment. Hidden ones keep the layer they have.
    this.setLayers(ctx, this.engineService.getVisibleLeaves(), () => 0);
  }

  // Names and descriptions

  @Action(EngineActions.SetDisplayName)
  setDisplayName(_: Context, { nodeId, displayName }: EngineActions.SetDisplayName) {
    // The name is set on the engine's object, not in the store, so no selector reports it. An
    // unknown id is ignored.
    const object = this.engineService.getAllSceneObjects()[nodeId];
    if (object) object.displayName = displayName;
  }
  @Action(EngineActions.QueryNodeInfo)
  queryNodeInfo(ctx: Context, query: EngineActions.QueryNodeInfo) {
    const { node, fallback, lang } = query;
    // Must be set before the request starts, because the steps below compare against it when the
    // answer comes.
    this.lastQuery = query;
    ctx.patchState({ queryingAnatomy: true });
    return this.contentInfoService.queryNodeInfo(node.label ?? '', fallback, lang).pipe(
      map((info) => new EngineActions.QueryNodeInfoSuccess(node, info)),
      catchError((error) => {
        // Sends the same query object again, so it still passes as the latest. If another node was
        // asked for meanwhile, nothing is sent.
        const ask = () => query === this.lastQuery && ctx.dispatch(query);
        // Angular reports status 0 when no response came at all. Other errors are an answer, and
        // asking again is not arranged for them. The failure goes out now, without waiting for the
        // retry.
        if (error.status === 0) void askAgain(node.id, ask);
        return of(new EngineActions.QueryNodeInfoFailure(node));
      }),
      switchMap((outcome) => {
        // People see the structure they chose last. An answer for one before says nothing about it.
        if (query === this.lastQuery) ctx.patchState({ queryingAnatomy: false });
        // Late answers are dispatched too: they are stored with their own node, whichever is
        // current. Since errors became an action above, both outcomes arrive here.
        return ctx.dispatch(outcome);
      }),
    );
  }
  @Action(EngineActions.QueryNodeInfoSuccess)
  queryNodeInfoSuccess(ctx: Context, { node, info }: EngineActions.QueryNodeInfoSuccess) {
    return ctx.dispatch(new EngineActions.SetNodeInfo(node, info));
  }
  @Action(EngineActions.SetNodeInfo)
  setNodeInfo(ctx: Context, { node, info }: EngineActions.SetNodeInfo) {
    const { viewGraph } = ctx.getState();
    // Looked up by id in the present graph, which may have been replaced while the answer was
    // under way. If the node is gone, or there is no info, the store stays as it is.
    const described = GraphUtils.getNode(viewGraph, node.id);
    if (!described || !info) return undefined;
    Object.assign(described, { description: info.description, info });
    // The node was changed in place, so the graph goes through SetGraph, which sees that it knows
    // it and wraps it anew.
    return ctx.dispatch(new EngineActions.SetGraph(viewGraph));
  }

  /** Gives the flag to the nodes that the map names, and lets those above follow. */
  private synchronize(
    ctx: Context,
    flag: string,
    rule: ElectionRule,
    named: Record<string, unknown>,
    isSet: (nodeId: string) => boolean,
  ): void {
    const { viewGraph } = ctx.getState();
    // Elections begin by reading the depth of each voter's node, so an id that the graph lacks has
    // to be dropped first.
    const ids = Object.keys(named).filter((id) => this.graphService.nodeExists(viewGraph, id));
    const states = Object.fromEntries(ids.map((id) => [id, { [flag]: isSet(id) }]));
    // Writes into the nodes of the stored graph, groups included: a thumb that becomes shown under
    // "trueWins" also turns on the hand, arm and body above it.
    this.graphService.synchronize(viewGraph, { [flag]: rule }, states);
    ctx.patchState({ viewGraph: { ...viewGraph } });
  }

  /**
   * Changes the nodes first and announces them once. Returning the dispatch lets the calling
   * action finish only after SetGraph has.
   */
  private expand(ctx: Context, nodeIds: string[], expanded: boolean) {
    const { viewGraph } = ctx.getState();
    for (const id of nodeIds) this.graphService.setState(viewGraph, id, { expanded });
    return ctx.dispatch(new EngineActions.SetGraph(viewGraph));
  }

  private setLayers(ctx: Context, ids: string[], getLayer: (index: number) => number): void {
    // A new outer record, but the nodes in it are the stored ones, so setState below still writes
    // in place.
    const viewGraph: TreeGraph = { ...ctx.getState().viewGraph };
    ids.forEach((id, index) => {
      const layer = getLayer(index);
      // Engine and graph get the same number in the same step; setting just one would let the tree
      // and the picture drift apart.
      this.engineService.setObjectLayer(id, layer);
      this.graphService.setState(viewGraph, id, { layer });
    });
    ctx.patchState({ viewGraph });
  }
}
