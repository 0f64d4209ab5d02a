/*
 * Defines the messages that the app and the engine's NGXS state exchange. NGXS finds the handlers
 * of an action by its static `type` string, so two actions must not share one; the constructor
 * fields carry the payload. Some set a value of the state, others start work whose outcome is told
 * by a further action, as a failed `QueryNodeInfo` is by `QueryNodeInfoFailure`. Nodes travel by
 * reference and are changed in place, so a listener that keeps an action sees later changes of its
 * node.
 */
import { NodeInfoSource } from '../../shell/view/view.model';
import { PickResult, PostProcessingEffect } from '../engine-types';
import { TreeGraph, TreeGraphNode } from '../graph/tree-graph';
import { NodeStates } from '../nodes/node-state';
import { ChapterInit, EngineRect, EngineTool, ScrollCaptureMode } from './engine.model';
import { NodeDescription } from './node-description';

/** What readers of a click want to know of its gesture. */
export interface TapEvent {
  /**
   * Just this much of a gesture is required, so a plain object with the flag will do as an event.
   */
  srcEvent: { shiftKey: boolean };
}

export class Load {
  static readonly type = '[Engine] Load';
}

export class LoadSuccess {
  static readonly type = '[Engine] Load Success';
  constructor(readonly result: string) {}
}

export class SetReady {
  static readonly type = '[Engine] Set Ready';
  constructor(readonly ready: boolean) {}
}

/** Whether the canvas takes part in the page. */
export class SetDisplay {
  static readonly type = '[Engine] Set Display of 3D Scene';
  constructor(readonly display: boolean) {}
}

export class SetScrollMode {
  static readonly type = '[Engine] Set Zoom via scroll Allowed';
  constructor(readonly scrollMode: ScrollCaptureMode) {}
}

export class SetScrollAlertShown {
  static readonly type = '[Engine] Set Scroll Alert Shwon';
  constructor(readonly shown: boolean) {}
}

/**
 * The state model keeps `visible` apart from `display`: a canvas can take part in the page without
 * being seen.
 */
export class SetVisible {
  static readonly type = '[Engine] Set Visibility of 3D Scene';
  constructor(readonly visible: boolean) {}
}

/** Covers the scene with a colour, in so many seconds. `FadeComplete` follows when it has gone again. */
export class Fade {
  static readonly type = '[Engine] Fade';
  constructor(
    readonly color: string,
    readonly duration: number,
  ) {}
}

export class FadeComplete {
  static readonly type = '[Engine] Fade Complete';
}

/**
 * The graph may be one from `createGraphLater`, which is built when somebody first reads it.
 * Handling this action must not read the nodes, or that delay is lost.
 */
export class SetGraph {
  static readonly type = '[Engine] Set Graph';
  constructor(readonly graph: TreeGraph) {}
}

export class ClearGraph {
  static readonly type = '[Engine] Clear Graph';
}

export class SetXrayMode {
  static readonly type = '[Engine] Set Xray Mode';
  constructor(readonly enabled: boolean) {}
}

export class SetEngineChapter {
  static readonly type = '[Engine] Set Engine Chapter';
  constructor(readonly chapterId: string) {}
}

/**
 * Carries the whole record, with the id of the chapter it belongs to, and not a single flag.
 */
export class SetChapterInit {
  static readonly type = '[Eninge] Set Chapter Init';
  constructor(readonly chapterInit: ChapterInit) {}
}

/** A click or tap on the canvas. Without a node it has hit none. */
export class ClickNode {
  static readonly type = '[Engine] Click Node';
  constructor(
    readonly node: TreeGraphNode | null | undefined,
    readonly event: TapEvent,
    readonly hit: PickResult | null,
  ) {}
}

/**
 * Both fields null is also how the state starts out, with no menu open.
 */
export class SetContextmenu {
  static readonly type = '[Engine] Set Contextmenu';
  constructor(
    readonly node: TreeGraphNode | null,
    readonly hit: PickResult | null,
  ) {}
}

/** The others are seen with it. */
export class FlyToObject {
  static readonly type = '[Engine] Fly To Object';
  constructor(
    readonly objectId: string | null | undefined,
    readonly animate = true,
    readonly animationDuration?: number,
    readonly others: string[] = [],
  ) {}
}

/**
 * Aims at the middle of the box around what shows: x from 0 to 4 gives 2. When there is no box,
 * the camera stays where it is.
 */
export class CenterCameraOnVisibleNodes {
  static readonly type = '[Engine] Center Camera on Visible Nodes';
}

/** The three that synchronize bring the structures of the view graph up to date that the first map names. */
export class SynchronizeVisibleNodes {
  static readonly type = '[Engine] Synchronize Visible Nodes On Tree';
  /**
   * Just the keys of the first map count. Whether a structure is shown comes from `nodes`, and one
   * without a record there is hidden.
   */
  constructor(
    readonly leafVisibilityState: Record<string, unknown>,
    readonly nodes: NodeStates,
  ) {}
}

export class SynchronizeRenderableNodes {
  static readonly type = '[Engine] Synchronize Renderable State of Nodes On Tree';
  constructor(readonly leafRenderableState: Record<string, unknown>) {}
}

export class SynchronizePickableNodes {
  static readonly type = '[Engine] Synchronize Pickable State of Nodes On Tree';
  constructor(
    readonly leafPickableState: Record<string, unknown>,
    readonly nodes: NodeStates,
  ) {}
}

export class ToggleCameraBar {
  static readonly type = '[Engine] Toggle Camera Bar';
  constructor(readonly show: boolean) {}
}

export class ToggleProgressBar {
  static readonly type = '[Engine] Toggle Progress Bar';
  constructor(readonly show: boolean) {}
}

/**
 * Without a value it flips the labels, so two such actions restore them; true or false sets them
 * whatever they were.
 */
export class ToggleLabels {
  static readonly type = '[Engine] Toggle Labels';
  constructor(readonly show?: boolean | null) {}
}

export class SetActiveTool {
  static readonly type = '[Engine] Set active tool';
  constructor(readonly tool: EngineTool) {}
}

/**
 * Starts the selected chapter, paused unless the animation plays already. The handler reads neither field: they are for
 * listeners, and `PlayAnimation` says next whether to go on.
 */
export class PlayChapterAnimation {
  static readonly type = '[Engine] Play chapter animation';
  constructor(
    readonly chapter?: { id: string } | null,
    readonly pause?: boolean,
  ) {}
}

/** Goes on, or pauses. */
export class PlayAnimation {
  static readonly type = '[Engine] Play animation';
  constructor(readonly play = true) {}
}

/**
 * Sets the flag that decides how `PlayChapterAnimation` ends: after false, the chapter is started
 * and then paused.
 */
export class SetAnimationPlaying {
  static readonly type = '[Engine] Set animation playing';
  constructor(readonly playing: boolean) {}
}

export class SetPlaybackSpeed {
  static readonly type = '[Engine] Set playback speed';
  constructor(readonly speed: number) {}
}

export class PlayAudio {
  static readonly type = '[Engine] Play audio';
  constructor(readonly play: boolean) {}
}

export class PlayChapterFromStart {
  static readonly type = '[Engine] Play chapter from start';
}

export class SetAutoplay {
  static readonly type = '[Engine] Set autoplay';
  constructor(readonly enable: boolean) {}
}

/**
 * A group hands the layer down to its members. NaN puts them on layer 0.
 */
export class SetLayerOrder {
  static readonly type = '[Engine] Set object layer order';
  constructor(
    readonly nodes: TreeGraphNode[],
    readonly layer: number,
  ) {}
}

export class SetDisplayName {
  static readonly type = '[Engine] Set object display name';
  constructor(
    readonly nodeId: string,
    readonly displayName: string,
  ) {}
}

/**
 * Orders the visible leaves by the layer and value they have now and spaces them 20 apart,
 * starting from 0.
 */
export class AutoSortLayerOrders {
  static readonly type = '[Engine] Auto Sort object layer orders';
}

export class ResetLayerOrders {
  static readonly type = '[Engine] Reset object layer orders';
}

export class SetEnginePosition {
  static readonly type = '[Engine] Set Engine Position';
  constructor(readonly position: EngineRect) {}
}

/**
 * Leaves a hidden rectangle of zeros in the state, not an undefined position.
 */
export class ResetEnginePosition {
  static readonly type = '[Engine] Reset Engine Position';
}

export class SetPostProcessingEffects {
  static readonly type = '[Engine] Set Post Processing Effects';
  constructor(readonly effects: PostProcessingEffect[]) {}
}

/** The engine's settings. */
export class SetProperties {
  static readonly type = '[Engine] Set Properties';
  constructor(readonly properties: Record<string, unknown>) {}
}

export class SetTransparencyMode {
  static readonly type = '[Engine] Set Transparency Mode';
  constructor(readonly mode: string) {}
}

/**
 * Opens the groups above the node too, so that it can be seen in the tree. The node is found by
 * its `id`.
 */
export class ExpandNode {
  static readonly type = '[Engine] Expand ViewTree Node';
  constructor(readonly node: TreeGraphNode) {}
}

/**
 * Closes this node alone; those below keep their state and are open again when it is reopened.
 */
export class CollapseNode {
  static readonly type = '[Engine] Collapse ViewTree Node';
  constructor(readonly node: TreeGraphNode) {}
}

export class CollapseAllNodes {
  static readonly type = '[Engine] Collapse All ViewTree Nodes';
}

/**
 * Without arguments it says that nothing is hovered.
 */
export class HoverNode {
  static readonly type = '[Engine] Hover Node';
  constructor(
    readonly node?: TreeGraphNode | null,
    readonly hit?: PickResult | null,
  ) {}
}

export class SetLabelEditNode {
  static readonly type = '[Engine] Set Label Edit Node';
  constructor(readonly node?: TreeGraphNode | null) {}
}

/**
 * A null `info` does not wipe a description that the node has already.
 */
export class SetNodeInfo {
  static readonly type = '[Engine] Set Node Info';
  constructor(
    readonly node: TreeGraphNode,
    readonly info?: NodeDescription | null,
  ) {}
}

/**
 * When queries overlap, the state counts as querying until the last one asked has ended, though an
 * earlier answer is still kept with its own node.
 */
export class QueryNodeInfo {
  static readonly type = '[Engine] Query Node Info';
  constructor(
    readonly node: TreeGraphNode,
    readonly fallback: NodeInfoSource,
    readonly lang?: string,
  ) {}
}

/**
 * A null `info` is a success as well: the source was asked and has no description.
 */
export class QueryNodeInfoSuccess {
  static readonly type = '[Engine] Query Node Info Success';
  constructor(
    readonly node: TreeGraphNode,
    readonly info?: NodeDescription | null,
  ) {}
}

/**
 * Names the node but not the error, so a listener cannot tell from it why the query failed.
 */
export class QueryNodeInfoFailure {
  static readonly type = '[Engine Nodes] Query Node Info Failure';
  constructor(readonly node: TreeGraphNode) {}
}
