/*
 * Messages that change the state of the view. Each class carries its values as read-only fields
 * and a static type, by which NGXS finds the handlers in ViewState, so no two may share the same
 * type. Several named Toggle don't flip anything but set the value they are given; only the one
 * for windows can do both. Some actions lead to others: toggling a window opens or closes it, and
 * the steps of the tutorial end in SetTutorial.
 */
import { InputMode, InteractType, LayoutMode, UIConfig, ViewWindow } from '../elements/ui-elements';
import { HelpTab, NodeInfoSource, SearchDisplayMode, TutorialPages } from './view.model';
import { WhiteboardAnnotateMode } from './whiteboard-options';

export class SetCanHover {
  static readonly type = '[View] Set Can Hover';
  constructor(readonly canHover: boolean) {}
}

export class SetCanTouch {
  static readonly type = '[View] Set Can Touch';
  constructor(readonly canTouch: boolean) {}
}

export class SetCanFullscreen {
  static readonly type = '[View] Set Can Fullscreen';
  constructor(readonly canFullscreen: boolean) {}
}

/** What it doesn't name stays as it is by then: others may answer the same event. */
export class SetUI {
  static readonly type = '[View] Set UI';
  constructor(readonly ui: { [Name in keyof UIConfig]?: Partial<UIConfig[Name]> }) {}
}

/**
 * Replaces only the stored starting point. The elements on the screen stay as they are until SetUI
 * changes them.
 */
export class SetInitialUI {
  static readonly type = '[View] Set Initial UI';
  constructor(readonly ui: UIConfig) {}
}

export class SetInputEnabled {
  static readonly type = '[View] Set Input Enabled';
  constructor(readonly enabled: boolean) {}
}

/**
 * Null is a value of its own here, apart from List, which is 0.
 */
export class SetSearchDisplayMode {
  static readonly type = '[View] Set Search Display Mode';
  constructor(readonly mode: SearchDisplayMode | null) {}
}

/**
 * Sets the presentation to the given value, so sending it twice changes nothing more.
 */
export class TogglePresentation {
  static readonly type = '[View] Toggle Presentation';
  constructor(readonly active: boolean) {}
}

export class SetInteractType {
  static readonly type = '[View] Set Interact Type';
  constructor(readonly interactType: InteractType) {}
}

export class SetOnDemand {
  static readonly type = '[View] Set On Demand';
  constructor(readonly onDemand: boolean) {}
}

export class SetLayout {
  static readonly type = '[View] Set Layout';
  constructor(readonly layout: LayoutMode) {}
}

/**
 * Chooses the tab, Basics if none is given. It doesn't open or close the help window.
 */
export class ToggleHelpTab {
  static readonly type = '[View] Toggle Help Tab';
  constructor(readonly tab = HelpTab.Basics) {}
}

export class SetInputMode {
  static readonly type = '[View] Set Input Mode';
  constructor(readonly inputMode: InputMode) {}
}

/**
 * Fields left out keep their values. Page numbers are taken as given, without a check against the
 * page size.
 */
export class SetTutorial {
  static readonly type = '[View] Set Tutorial';
  constructor(readonly tutorial: Partial<TutorialPages>) {}
}

/**
 * With the introduction the tour begins at page -1, without it at page 0. Either way it counts as
 * seen from then on.
 */
export class StartTutorial {
  static readonly type = '[View] Start Tutorial';
  constructor(readonly intro: boolean) {}
}

/**
 * The value also goes to local storage, so it outlasts the page.
 */
export class TutorialSeen {
  static readonly type = '[View] Tutorial Seen';
  constructor(readonly seen: boolean) {}
}

/**
 * Stops at the last page, which is pageSize - 1.
 */
export class TutorialNext {
  static readonly type = '[View] Tutorial Next';
}

/**
 * Stops at page 0 and so doesn't lead back to the introduction.
 */
export class TutorialPrevious {
  static readonly type = '[View] Tutorial Previous';
}

export class ToggleNodeInfo {
  static readonly type = '[View] Toggle Node Info';
  constructor(readonly show: boolean) {}
}

export class SetViewLanguage {
  static readonly type = '[View] Set View Language';
  constructor(readonly lang: string) {}
}

/**
 * Changes the source alone. Whether the descriptions show is up to ToggleNodeInfo.
 */
export class SetNodeInfoConfig {
  static readonly type = '[View] Set Node Info Config';
  constructor(readonly fallback: NodeInfoSource) {}
}

export class SetMultiPickModeEnabled {
  static readonly type = '[View] Set multi pick mode enabled';
  constructor(readonly enabled: boolean) {}
}

export class SetLabelBreakpoint {
  static readonly type = '[View] Set Label Breakpoint';
  constructor(readonly labelsBreakpoint: number) {}
}

export class SetUsePrintImage {
  static readonly type = '[View] Set Use Print Image';
  constructor(readonly usePrintImage: boolean) {}
}

/**
 * Replaces the whole list. Its order matters, because closing without a window takes away the
 * first.
 */
export class SetWindows {
  static readonly type = '[View] Set Windows';
  constructor(readonly windows: ViewWindow[]) {}
}

/**
 * A window that is open already keeps its place in the list.
 */
export class OpenWindow {
  static readonly type = '[View] Open Window';
  constructor(readonly window: ViewWindow) {}
}

/**
 * Null and undefined both mean the first window of the list.
 */
export class CloseWindow {
  static readonly type = '[View] Close Window';
  constructor(readonly window?: ViewWindow | null) {}
}

/**
 * True opens and false closes, whatever was before. Without a value, or with null, the window
 * changes to the other state.
 */
export class ToggleWindow {
  static readonly type = '[View] Toggle Window';
  constructor(
    readonly window: ViewWindow,
    readonly show?: boolean | null,
  ) {}
}

export class ToggleMenu {
  static readonly type = '[View] Toggle Menu';
  constructor(readonly open: boolean) {}
}

export class SetWhiteboardEnabled {
  static readonly type = '[View] Whiteboard Enabled';
  constructor(readonly enabled: boolean) {}
}

export class SetWhiteboardBrushSize {
  static readonly type = '[View] Whiteboard Brush Size';
  constructor(readonly brushSize: number) {}
}

export class SetWhiteboardBrushColor {
  static readonly type = '[View] Whiteboard Brush Color';
  constructor(readonly brushColor: string) {}
}

export class SetWhiteboardTextSize {
  static readonly type = '[View] Whiteboard Text Size';
  constructor(readonly size: number) {}
}

export class SetWhiteboardEraserSize {
  static readonly type = '[View] Whiteboard Eraser Size';
  constructor(readonly eraserSize: number) {}
}

export class SetWhiteboardAnnotateMode {
  static readonly type = '[View] Whiteboard Annotate Mode';
  constructor(readonly mode: WhiteboardAnnotateMode) {}
}

/**
 * Together with SetWhiteboardHasText this decides whether hasDrawing reports something to lose.
 */
export class SetWhiteboardHasPaint {
  static readonly type = '[View] Whiteboard Has Paint';
  constructor(readonly hasPaint: boolean) {}
}

export class SetWhiteboardHasText {
  static readonly type = '[View] Whiteboard Has Text';
  constructor(readonly hasText: boolean) {}
}

/** As they are for somebody who draws for the first time. What is drawn stays. */
export class ResetWhiteboardTools {
  static readonly type = '[View] Reset Whiteboard Tools';
}

export class ShowScrim {
  static readonly type = '[View] Show Scrim';
  constructor(
    readonly showSpinner: boolean,
    readonly label: string,
  ) {}
}

/**
 * The label is emptied as well.
 */
export class HideScrim {
  static readonly type = '[View] Hide Scrim';
}
