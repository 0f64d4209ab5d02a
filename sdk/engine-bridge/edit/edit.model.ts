/*
 * Shape, token and starting values of the editor's layout state. The `EDIT` token ties the slice
 * named 'edit' to its type, so that the state class and the selectors meet on one key.
 */
import { StateToken } from '@ngxs/store';
import { Application } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';

/** In the order in which the editor goes through them. */
export enum EditView {
  Chapter = 'chapter',
  Label = 'label',
  Paint = 'paint',
  Position = 'position',
  Quiz = 'quiz',
}

export interface CanvasSizePreset {
  label: string;
  /** -1 leaves the canvas as it is. */
  width: number;
  height: number;
}

const DefaultCanvasSize: CanvasSizePreset = {
  label: "Don't Resize",
  width: -1,
  height: -1,
};

/** The layout of the editing page. */
export interface EditStateModel {
  view: EditView;
  showColumns: boolean;
  showLeftColumn: boolean;
  showRightColumn: boolean;
  showHeader: boolean;
  showFooter: boolean;
  showTimelineEditor: boolean;
  autoCapture: boolean;
  record: boolean;
  layerOrderMode: boolean;
  showTreeNodeIds: boolean;
  showRootNodes: boolean;
  canvasSize: CanvasSizePreset;
  canvasSettings: { emulateDrawer: boolean; emulateColumn: boolean };
}

export const EDIT = new StateToken<EditStateModel>('edit');

/**
 * These values serve three times: as the initial state, as the patch that Reset applies and as the
 * selectors' fallback. `autoCapture` is worked out once, when the module loads, so a later change
 * of `environment.application` does not alter it.
 */
export const EditStateDefaults: EditStateModel = {
  view: EditView.Chapter,
  showColumns: true,
  showLeftColumn: true,
  showRightColumn: true,
  showHeader: true,
  showFooter: true,
  showTimelineEditor: false,
  autoCapture: environment.application !== Application.Mezzan,
  record: true,
  layerOrderMode: false,
  showTreeNodeIds: false,
  showRootNodes: false,
  canvasSize: DefaultCanvasSize,
  canvasSettings: { emulateDrawer: true, emulateColumn: true },
};
