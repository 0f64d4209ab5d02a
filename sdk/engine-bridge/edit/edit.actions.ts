/*
 * Messages that callers dispatch to the NGXS store to change the layout of the editing page; they
 * carry data and no logic. NGXS matches a dispatched action to its handler in EditState by the
 * static `type` string, so these strings must stay distinct. Constructor values become readonly
 * fields, which the handlers destructure.
 */
import { CanvasSizePreset, EditView } from './edit.model';

export class SetView {
  static readonly type = '[Edit] Set view';
  constructor(readonly view: EditView) {}
}

export class NextView {
  static readonly type = '[Edit] Next view';
}

export class PreviousView {
  static readonly type = '[Edit] Previous view';
}

export class ShowColumns {
  static readonly type = '[Edit] Show columns';
  constructor(readonly show: boolean) {}
}

export class ShowColumn {
  static readonly type = '[Edit] Show column';
  constructor(
    readonly column: 'left' | 'right' | 'header' | 'footer',
    readonly show: boolean,
  ) {}
}

export class ShowTimelineEditor {
  static readonly type = '[Edit] Show Timeline Editor';
  constructor(readonly show: boolean) {}
}

export class Reset {
  static readonly type = '[Edit] Reset';
}

export class SetLayerOrderMode {
  static readonly type = '[Edit] Set Layer Order Mode';
  constructor(readonly layerOrderMode: boolean) {}
}

export class ShowTreeNodeIds {
  static readonly type = '[Edit] Show Tree Node Ids';
  /**
   * Left out or null, it flips the present state; an explicit false still hides the ids.
   */
  constructor(readonly show?: boolean | null) {}
}

export class ShowRootNodes {
  static readonly type = '[Edit] Show Root Nodess';
  constructor(readonly show: boolean) {}
}

export class SetCanvasSize {
  static readonly type = '[Edit] Set Canvas Size';
  constructor(readonly size: CanvasSizePreset) {}
}

export class AutoCapture {
  static readonly type = '[Edit] Auto Capture';
  constructor(readonly enable: boolean) {}
}
