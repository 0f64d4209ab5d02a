/*
 * Holds the layout of the editing page and answers the edit actions, mostly by patching one field.
 * EditPaintState is its child and lives inside the same slice, so the handlers patch and never
 * replace the whole state. The capture setting is also kept in local storage, but only in Studio:
 * it is read just after the start and written by its action.
 */
import { inject, Injectable } from '@angular/core';
import { Action, NgxsOnInit, State, StateContext } from '@ngxs/store';
import { Application } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { StorageKey } from '../../shell/storage/storage-keys';
import { StorageService } from '../../shell/storage/storage.service';
import * as EditPaintActions from './edit-paint.actions';
import { EditPaintState } from './edit-paint.state';
import * as EditActions from './edit.actions';
import { EDIT, EditStateDefaults, EditStateModel, EditView } from './edit.model';

type Context = StateContext<EditStateModel>;

/**
 * A string enum has no reverse entries, so these are just the five views, in the order of their
 * declaration.
 */
const VIEWS = Object.values(EditView);
/**
 * A Map finds only its own keys: 'constructor' gives undefined, where a plain object would return
 * an inherited function.
 */
const COLUMNS = new Map<string, keyof EditStateModel>([
  ['left', 'showLeftColumn'],
  ['right', 'showRightColumn'],
  ['header', 'showHeader'],
  ['footer', 'showFooter'],
]);

/** For the editing application: the viewer does without. */
@State<EditStateModel>({ name: EDIT, defaults: EditStateDefaults, children: [EditPaintState] })
@Injectable()
export class EditState implements NgxsOnInit {
  private readonly storageService = inject(StorageService);
  private readonly remembersCapture = environment.application === Application.Studio;

  ngxsOnInit(ctx: Context) {
    if (!this.remembersCapture) return;
    setTimeout(() => {
      const autoCapture = this.storageService.getLocalJSON(StorageKey.AutoCapture);
      // Nothing stored, or something that is no boolean, leaves the default, which also holds
      // until this timer fires.
      if (typeof autoCapture === 'boolean') ctx.patchState({ autoCapture });
    });
  }

  @Action(EditActions.Reset)
  reset(ctx: Context) {
    // The patch leaves the child's paint as it is, hence the second action. Returning its
    // observable makes Reset complete only after the paint's reset.
    ctx.patchState(EditStateDefaults);
    return ctx.dispatch(new EditPaintActions.ResetPaint());
  }

  @Action(EditActions.SetView)
  setView(ctx: Context, { view }: EditActions.SetView) {
    ctx.patchState({ view });
  }
  @Action(EditActions.NextView)
  nextView(ctx: Context) {
    const index = VIEWS.indexOf(ctx.getState().view);
    ctx.patchState({ view: VIEWS[(index + 1) % VIEWS.length] });
  }
  @Action(EditActions.PreviousView)
  previousView(ctx: Context) {
    // Without the floor of 0, an unknown view would give `at(-2)`, position, instead of the last
    // view.
    const index = Math.max(VIEWS.indexOf(ctx.getState().view), 0);
    ctx.patchState({ view: VIEWS.at(index - 1) });
  }

  @Action(EditActions.ShowColumns)
  showColumns(ctx: Context, { show }: EditActions.ShowColumns) {
    ctx.patchState({ showColumns: show });
  }
  @Action(EditActions.ShowColumn)
  showColumn(ctx: Context, { column, show }: EditActions.ShowColumn) {
    const field = COLUMNS.get(column);
    if (field) ctx.patchState({ [field]: show });
  }
  @Action(EditActions.ShowTimelineEditor)
  showTimelineEditor(ctx: Context, { show }: EditActions.ShowTimelineEditor) {
    ctx.patchState({ showTimelineEditor: show });
  }
  @Action(EditActions.SetLayerOrderMode)
  setLayerOrderMode(ctx: Context, { layerOrderMode }: EditActions.SetLayerOrderMode) {
    ctx.patchState({ layerOrderMode });
  }
  @Action(EditActions.ShowTreeNodeIds)
  showTreeNodeIds(ctx: Context, { show }: EditActions.ShowTreeNodeIds) {
    // `??` lets an explicit false through; `||` would flip it.
    ctx.patchState({ showTreeNodeIds: show ?? !ctx.getState().showTreeNodeIds });
  }
  @Action(EditActions.ShowRootNodes)
  showRootNodes(ctx: Context, { show }: EditActions.ShowRootNodes) {
    ctx.patchState({ showRootNodes: show });
  }

  @Action(EditActions.SetCanvasSize)
  setCanvasSize(ctx: Context, { size }: EditActions.SetCanvasSize) {
    ctx.patchState({ canvasSize: size });
  }
  @Action(EditActions.AutoCapture)
  autoCapture(ctx: Context, { enable }: EditActions.AutoCapture) {
    ctx.patchState({ autoCapture: enable });
    if (this.remembersCapture) this.storageService.setLocalItem(StorageKey.AutoCapture, enable);
  }
}
