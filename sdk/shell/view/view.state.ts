/*
 * Holds everything about the screen around the story: elements, windows, tutorial, whiteboard and
 * what the device can do. Every handler answers one action and writes through patchState, which
 * merges the top level only, so nested objects are copied with their other fields before they are
 * stored. Some handlers send further actions and return the result, so that the first action is
 * complete only when those are. Outside the store, the state listens to the browser's fullscreen
 * event and keeps in local storage whether the tutorial was seen.
 */
import { inject, Injectable } from '@angular/core';
import { Action, NgxsOnInit, State, StateContext } from '@ngxs/store';
import { FullscreenUtils } from '../elements/fullscreen-utils';
import { UIConfig } from '../elements/ui-elements';
import { StorageKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage.service';
import { hasSameContent } from '../store/has-same-content';
import * as ViewActions from './view.actions';
import { VIEW, ViewStateDefaults, ViewStateModel, WhiteboardTools } from './view.model';
import { whiteboardDefaults } from './whiteboard-options';

type Context = StateContext<ViewStateModel>;

@State<ViewStateModel>({ name: VIEW, defaults: ViewStateDefaults })
@Injectable()
export class ViewState implements NgxsOnInit {
  private readonly storageService = inject(StorageService);

  /**
   * Runs once when the store sets up this state, before anything has been dispatched by a
   * component that depends on it.
   */
  ngxsOnInit(ctx: Context) {
    FullscreenUtils.onFullscreenChange().subscribe(() => {
      // The browser can end fullscreen without any action, so the flag is read anew at every
      // change.
      ctx.patchState({ fullscreenActive: FullscreenUtils.isFullscreen() });
    });
    const tutorialSeen = this.storageService.getLocalJSON(StorageKey.GettingStartedTutorial);
    // Nothing stored means not seen. This replaces the default of true, while a stored false or
    // true is kept as it is.
    ctx.patchState({ tutorialSeen: tutorialSeen ?? false });
  }

  // Elements

  /** Most clicks close what is closed already: that draws nothing anew. */
  @Action(ViewActions.SetUI)
  setUI(ctx: Context, action: ViewActions.SetUI) {
    const before = ctx.getState().ui;
    const names = Object.keys(action.ui) as (keyof UIConfig)[];
    // Merges one level below the element's name: { search: { enable: false } } changes enable and
    // leaves the status of search. A name given with undefined changes nothing, as spreading
    // undefined adds no fields.
    const named = names.map((name) => [name, { ...before[name], ...action.ui[name] }]);
    const ui: UIConfig = { ...before, ...Object.fromEntries(named) };
    // The object built above is new each time, so only its content can tell whether anything
    // changed.
    if (!hasSameContent(ui, before)) ctx.patchState({ ui });
  }
  @Action(ViewActions.SetInitialUI)
  setInitialUI(ctx: Context, { ui }: ViewActions.SetInitialUI) {
    ctx.patchState({ initialUI: ui });
  }
  @Action(ViewActions.SetLayout)
  SetLayout(ctx: Context, { layout }: ViewActions.SetLayout) {
    ctx.patchState({ layout });
  }
  @Action(ViewActions.SetLabelBreakpoint)
  setLabelBreakpoint(ctx: Context, { labelsBreakpoint }: ViewActions.SetLabelBreakpoint) {
    ctx.patchState({ labelsBreakpoint });
  }
  @Action(ViewActions.ToggleMenu)
  toggleMenu(ctx: Context, { open }: ViewActions.ToggleMenu) {
    // Sets what the action says and doesn't look at the present value.
    ctx.patchState({ menuOpen: open });
  }
  @Action(ViewActions.TogglePresentation)
  togglePresentation(ctx: Context, { active }: ViewActions.TogglePresentation) {
    ctx.patchState({ presentationActive: active });
  }
  @Action(ViewActions.SetUsePrintImage)
  setUsePrintImage(ctx: Context, { usePrintImage }: ViewActions.SetUsePrintImage) {
    ctx.patchState({ usePrintImage });
  }
  @Action(ViewActions.SetSearchDisplayMode)
  setSearchDisplayMode(ctx: Context, { mode }: ViewActions.SetSearchDisplayMode) {
    ctx.patchState({ searchDisplayMode: mode });
  }

  // The device and its user

  @Action(ViewActions.SetCanHover)
  setCanHover(ctx: Context, { canHover }: ViewActions.SetCanHover) {
    ctx.patchState({ canHover });
  }
  @Action(ViewActions.SetCanTouch)
  setCanTouch(ctx: Context, { canTouch }: ViewActions.SetCanTouch) {
    ctx.patchState({ canTouch });
  }
  @Action(ViewActions.SetCanFullscreen)
  setCanFullscreen(ctx: Context, { canFullscreen }: ViewActions.SetCanFullscreen) {
    ctx.patchState({ canFullscreen });
  }
  @Action(ViewActions.SetInputEnabled)
  setInputEnabled(ctx: Context, { enabled }: ViewActions.SetInputEnabled) {
    ctx.patchState({ inputEnabled: enabled });
  }
  @Action(ViewActions.SetInputMode)
  setInputMode(ctx: Context, { inputMode }: ViewActions.SetInputMode) {
    ctx.patchState({ inputMode });
  }
  @Action(ViewActions.SetMultiPickModeEnabled)
  setMultiPickModeEnabled(ctx: Context, { enabled }: ViewActions.SetMultiPickModeEnabled) {
    ctx.patchState({ multiPickModeEnabled: enabled });
  }

  // The language, and descriptions of structures

  @Action(ViewActions.SetViewLanguage)
  setViewLanguage(ctx: Context, { lang }: ViewActions.SetViewLanguage) {
    ctx.patchState({ lang });
  }
  @Action(ViewActions.ToggleNodeInfo)
  toggleNodeInfo(ctx: Context, { show }: ViewActions.ToggleNodeInfo) {
    // The copy keeps the fallback, which patchState would otherwise drop along with the old
    // object.
    ctx.patchState({ nodeInfo: { ...ctx.getState().nodeInfo, show } });
  }
  @Action(ViewActions.SetNodeInfoConfig)
  setNodeInfoConfig(ctx: Context, { fallback }: ViewActions.SetNodeInfoConfig) {
    ctx.patchState({ nodeInfo: { ...ctx.getState().nodeInfo, fallback } });
  }

  // Windows

  @Action(ViewActions.SetWindows)
  setWindows(ctx: Context, { windows }: ViewActions.SetWindows) {
    // Taken over as it comes, with its order and without a search for duplicates.
    ctx.patchState({ openWindows: windows });
  }
  @Action(ViewActions.OpenWindow)
  openWindow(ctx: Context, { window }: ViewActions.OpenWindow) {
    const { openWindows } = ctx.getState();
    // The front of the list is where closeWindow looks for the window opened last. With Help and
    // Loader open, Whiteboard gives Whiteboard, Help, Loader. The check keeps each window from
    // entering twice this way.
    if (!openWindows.includes(window)) ctx.patchState({ openWindows: [window, ...openWindows] });
  }
  /** Without a window, the one opened last. */
  @Action(ViewActions.CloseWindow)
  closeWindow(ctx: Context, { window }: ViewActions.CloseWindow) {
    const { openWindows } = ctx.getState();
    // The comparison with null also catches undefined, but not 0, since windows are numbers. An
    // empty list stays empty, and a window that isn't open is simply not found.
    const remaining =
      window == null ? openWindows.slice(1) : openWindows.filter((open) => open !== window);
    ctx.patchState({ openWindows: remaining });
  }
  @Action(ViewActions.ToggleWindow)
  toggleWindow(ctx: Context, { window, show }: ViewActions.ToggleWindow) {
    // With ?? a given false is respected; only null or undefined falls back to the opposite of the
    // present state.
    const opens = show ?? !ctx.getState().openWindows.includes(window);
    return ctx.dispatch(
      opens ? new ViewActions.OpenWindow(window) : new ViewActions.CloseWindow(window),
    );
  }
  @Action(ViewActions.SetInteractType)
  setLoaderType(ctx: Context, { interactType }: ViewActions.SetInteractType) {
    ctx.patchState({ interactType });
  }
  @Action(ViewActions.SetOnDemand)
  setOnDemand(ctx: Context, { onDemand }: ViewActions.SetOnDemand) {
    ctx.patchState({ onDemand });
  }
  @Action(ViewActions.ToggleHelpTab)
  toggleHelp(ctx: Context, { tab }: ViewActions.ToggleHelpTab) {
    ctx.patchState({ help: { tab } });
  }
  /** The scrim always has its spinner. */
  @Action(ViewActions.ShowScrim)
  showScrim(ctx: Context, { label }: ViewActions.ShowScrim) {
    ctx.patchState({ scrim: { show: true, label } });
  }
  @Action(ViewActions.HideScrim)
  hideScrim(ctx: Context) {
    // Emptying the label keeps an old text from lingering in the state.
    ctx.patchState({ scrim: { show: false, label: '' } });
  }

  // Tutorial

  @Action(ViewActions.SetTutorial)
  setTutorial(ctx: Context, { tutorial }: ViewActions.SetTutorial) {
    // A new page size alone leaves the page index where it was. The limits are kept by
    // tutorialNext and tutorialPrevious, not here.
    ctx.patchState({ tutorial: { ...ctx.getState().tutorial, ...tutorial } });
  }
  @Action(ViewActions.StartTutorial)
  startTutorial(ctx: Context, { intro }: ViewActions.StartTutorial) {
    const { tutorial } = ctx.getState();
    // The page size stays, so it can be set before or after the start.
    ctx.patchState({ tutorial: { ...tutorial, pageIndex: intro ? -1 : 0 } });
    // Starting is enough to count as seen, even if the user leaves on the first page.
    return ctx.dispatch(new ViewActions.TutorialSeen(true));
  }
  @Action(ViewActions.TutorialSeen)
  tutorialSeen(ctx: Context, { seen }: ViewActions.TutorialSeen) {
    // ngxsOnInit reads this entry at the next start. A false is written too and makes the tutorial
    // unseen again.
    this.storageService.setLocalItem(StorageKey.GettingStartedTutorial, seen);
    ctx.patchState({ tutorialSeen: seen });
  }
  @Action(ViewActions.TutorialNext)
  tutorialNext(ctx: Context) {
    const { pageIndex, pageSize } = ctx.getState().tutorial;
    // With two pages the index goes from -1 to 0, then to 1, and stays there. While the size is
    // still 0, the limit is -1, so the introduction remains.
    const next = Math.min(pageIndex + 1, pageSize - 1);
    return ctx.dispatch(new ViewActions.SetTutorial({ pageIndex: next }));
  }
  @Action(ViewActions.TutorialPrevious)
  tutorialPrevious(ctx: Context) {
    // Page 0 is the lowest reached this way. From the introduction at -1 the result is 0 as well,
    // as the larger of -2 and 0.
    const previous = Math.max(ctx.getState().tutorial.pageIndex - 1, 0);
    return ctx.dispatch(new ViewActions.SetTutorial({ pageIndex: previous }));
  }

  // Whiteboard

  @Action(ViewActions.SetWhiteboardEnabled)
  setWhiteboardEnabled(ctx: Context, { enabled }: ViewActions.SetWhiteboardEnabled) {
    // Only the flag changes: the tools and the marks for paint and text keep their values.
    patchWhiteboard(ctx, { enabled });
  }
  @Action(ViewActions.SetWhiteboardBrushSize)
  setWhiteboardBrushSize(ctx: Context, { brushSize }: ViewActions.SetWhiteboardBrushSize) {
    patchWhiteboard(ctx, { brushSize });
  }
  @Action(ViewActions.SetWhiteboardBrushColor)
  setWhiteboardBrushColor(ctx: Context, { brushColor }: ViewActions.SetWhiteboardBrushColor) {
    patchWhiteboard(ctx, { brushColor });
  }
  @Action(ViewActions.SetWhiteboardTextSize)
  setWhiteboardTextSize(ctx: Context, { size }: ViewActions.SetWhiteboardTextSize) {
    // The action calls it size, the state textSize.
    patchWhiteboard(ctx, { textSize: size });
  }
  @Action(ViewActions.SetWhiteboardEraserSize)
  setWhiteboardEraserSize(ctx: Context, { eraserSize }: ViewActions.SetWhiteboardEraserSize) {
    patchWhiteboard(ctx, { eraserSize });
  }
  @Action(ViewActions.SetWhiteboardAnnotateMode)
  setWhiteboardAnnotateMode(ctx: Context, { mode }: ViewActions.SetWhiteboardAnnotateMode) {
    patchWhiteboard(ctx, { annotateMode: mode });
  }
  @Action(ViewActions.SetWhiteboardHasPaint)
  setWhiteboardHasPaint(ctx: Context, { hasPaint }: ViewActions.SetWhiteboardHasPaint) {
    patchWhiteboard(ctx, { hasPaint });
  }
  @Action(ViewActions.SetWhiteboardHasText)
  setWhiteboardHasText(ctx: Context, { hasText }: ViewActions.SetWhiteboardHasText) {
    patchWhiteboard(ctx, { hasText });
  }
  @Action(ViewActions.ResetWhiteboardTools)
  resetWhiteboardTools(ctx: Context) {
    // Replaces just the fields that whiteboardDefaults holds, and leaves the others as they are.
    patchWhiteboard(ctx, whiteboardDefaults);
  }
}

/**
 * Common path of all whiteboard handlers. The present tools are read at the moment of the call and
 * spread first, so the changes win. Storing the changes alone would lose every field they don't
 * name: a new brush size would take the colour with it.
 */
function patchWhiteboard(ctx: Context, changes: Partial<WhiteboardTools>): void {
  ctx.patchState({ whiteboard: { ...ctx.getState().whiteboard, ...changes } });
}
