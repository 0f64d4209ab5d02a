import { inject, Injectable } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import { UIConfig, UIElement, UIStatus, ViewWindow } from '../../shell/elements/ui-elements';
import { createListener } from '../../shell/store/create-listener';
import * as ViewActions from '../../shell/view/view.actions';
import { HelpTab, NodeInfoSource, SearchDisplayMode } from '../../shell/view/view.model';
import { getPresentationActive, getUI } from '../../shell/view/view.selectors';
import { applyUIConfig } from '../config/apply-ui-config';
import { mergeUIParamConfigs } from '../config/merge-ui-param-configs';
import { UIParamConfig } from '../config/ui-param-config';
import { LayoutService } from '../layout/layout.service';
import { PartsService } from '../parts/parts.service';
import { DrawerPanel } from './drawer-panel';
import { SceneCommands } from './scene-commands';

type InfoPanel = 'nodeInfo' | 'labelInfo';
type Statuses = Partial<Record<keyof UIConfig, UIStatus>>;

/** Of several that set an element, the first one wins; the quiz wins over all. */
interface UIConfigSources {
  baseUIConfig?: UIParamConfig | null;
  apiUIConfig?: UIParamConfig | null;
  urlUIConfig?: UIParamConfig | null;
  chapterUIConfig?: UIParamConfig | null;
  quizUIConfig?: UIParamConfig | null;
}

/** Closed whenever the layout begins anew. */
const TOOLS: (keyof UIConfig)[] = [
  'search',
  'tools',
  'nodeInfo',
  'labelInfo',
  'media',
  'visibilityLayers',
];

const MENU_BACKDROP = '.cdk-overlay-transparent-backdrop';

/** Carries out what people, embedding pages and the quiz ask of the viewer. Keeps nothing of its own. */
@Injectable({ providedIn: 'root' })
export class ViewService extends SceneCommands {
  private readonly dialog = inject(MatDialog);
  private readonly layoutService = inject(LayoutService);
  private readonly partsService = inject(PartsService);

  constructor() {
    super();
    // Pages and stories close the tour, too, whether it has come or not.
    createListener().onDispatched(ViewActions.CloseWindow, ({ window }) => {
      if (window === ViewWindow.Tutorial) this.partsService.forget('tour');
    });
  }

  /** The next visitor may not know what the last one has left open or switched off. */
  override initStory(...story: Parameters<SceneCommands['initStory']>): void {
    this.clearView();
    this.resetLayout();
    this.selectTool(EngineTool.Select);
    if (!this.ui.labels.shown) this.showLabels(true);
    this.store.dispatch([
      new CameraActions.SetCameraMode('rotate'),
      new EngineActions.SetPlaybackSpeed(1),
      new EngineActions.PlayAudio(false),
      new ViewActions.ResetWhiteboardTools(),
    ]);
    super.initStory(...story);
  }

  // Windows

  /** For what comes now: an embedding page opens things whatever dialog or menu somebody has open. */
  clearView(): void {
    this.partsService.forget('help');
    this.dialog.closeAll();
    this.closeMenus();
  }
  /** As a click beside them does. */
  closeMenus(): void {
    document.querySelectorAll<HTMLElement>(MENU_BACKDROP).forEach((backdrop) => backdrop.click());
  }
  async toggleHelp(tab = HelpTab.Basics): Promise<void> {
    if (this.dialog.openDialogs.length) return;
    const help = await this.partsService.load('help');
    if (!help || this.dialog.openDialogs.length) return;
    this.dialog.open(help.HelpDialogComponent, {
      maxWidth: '100vw',
      maxHeight: '100vh',
      height: '100%',
      width: '100%',
      panelClass: 'qv-dialog-panel',
      ariaLabelledBy: 'helpTitle',
      autoFocus: '[role=tab][aria-selected=true]',
      data: { tab },
    });
  }
  toggleInteract(show: boolean): void {
    this.toggleWindow(ViewWindow.Interact, show);
  }
  toggleOnDemand(on: boolean): void {
    this.store.dispatch(new ViewActions.SetOnDemand(on));
    this.toggleWindow(ViewWindow.OnDemand, on);
  }
  async toggleTutorial(on: boolean): Promise<void> {
    if (on && !(await this.partsService.load('tour'))) return;
    this.toggleWindow(ViewWindow.Tutorial, on);
    if (on) this.store.dispatch(new ViewActions.StartTutorial(true));
  }
  toggleWhiteboard(on: boolean): void {
    if (on) this.partsService.forget(); // It would come over the drawing.
    this.toggleWindow(ViewWindow.Whiteboard, on);
    if (on) this.store.dispatch(new ViewActions.SetWhiteboardEnabled(true));
  }
  openInNewTab(): void {
    window.open(location.href);
  }

  togglePresentation(): void {
    if (this.store.selectSnapshot(getPresentationActive)) this.stopPresentation();
    else this.startPresentation();
  }
  startPresentation(): void {
    this.store.dispatch(new ViewActions.TogglePresentation(true));
  }
  stopPresentation(): void {
    this.store.dispatch(new ViewActions.TogglePresentation(false));
  }

  // Elements

  toggleColumn(show?: boolean | null): void {
    const isOpen = show ?? this.ui.column.status !== UIStatus.Show;
    this.setStatuses({ column: isOpen ? UIStatus.Show : UIStatus.Collapse });
  }
  /** Of the page's settings. They stay through every change of the layout. */
  showLabels(show?: boolean | null): void {
    const { labels } = this.ui;
    const shown = show ?? !labels.shown;
    // What the settings say already changes nothing, but an embedding page may have switched the labels past them.
    if (shown === labels.shown && labels.enable !== false) this.toggleLabels(shown);
    this.store.dispatch(new ViewActions.SetUI({ labels: { shown } }));
  }
  /** Of the engine. */
  toggleLabels(show?: boolean): void {
    this.store.dispatch(new EngineActions.ToggleLabels(show));
  }

  toggleSearch(
    mode: SearchDisplayMode | null = SearchDisplayMode.List,
    show?: boolean | null,
  ): void {
    const isOpen = show ?? this.ui.search.status !== UIStatus.Show;
    this.store.dispatch(new ViewActions.SetSearchDisplayMode(mode));
    this.setStatuses(
      isOpen ? { search: UIStatus.Show, nodeInfo: UIStatus.Hide } : { search: UIStatus.Hide },
    );
  }
  toggleNodeInfo(show?: boolean | null): void {
    this.toggleInfoLayout('nodeInfo', show);
  }
  toggleLabelInfo(show?: boolean | null): void {
    this.toggleInfoLayout('labelInfo', show);
  }
  toggleInfoLayout(name: InfoPanel, show?: boolean | null): void {
    const isOpen = show ?? this.ui[name].status === UIStatus.Hide;
    const other = name === 'nodeInfo' ? 'labelInfo' : 'nodeInfo';
    this.setStatuses(
      isOpen ? { [name]: UIStatus.Show, [other]: UIStatus.Hide } : { [name]: UIStatus.Hide },
    );
  }
  inferDrawerMode({ nodeInfo, labelInfo }: UIConfig): DrawerPanel {
    if (nodeInfo.status === UIStatus.Show) return DrawerPanel.NodeInfo;
    return labelInfo.status === UIStatus.Show ? DrawerPanel.LabelInfo : DrawerPanel.Content;
  }

  toggleToolbar(
    name: UIElement.Tools | UIElement.Media | UIElement.VisibilityLayers | 'none',
  ): void {
    if (name === 'none') this.selectTool(EngineTool.Select);
    // A bar that is asked for again opens anew.
    else if (this.ui[name].status === UIStatus.Show) this.setStatuses({ [name]: UIStatus.Hide });
    this.setStatuses({
      media: UIStatus.Hide,
      tools: UIStatus.Hide,
      toolbar: UIStatus.Hide,
      visibilityLayers: UIStatus.Hide,
      ...(name !== 'none' && { [name]: UIStatus.Show }),
    });
  }

  /** Everything shows but what one opens; or nothing, while something covers the view. */
  resetLayout({ keepsOpened = false } = {}): void {
    const { ui } = this;
    const isHidden = this.layoutService.isUIHidden();
    const closesOpened = isHidden || !keepsOpened;
    // The tool in hand goes with the bar that tells which one it is.
    if (closesOpened && ui.tools.status === UIStatus.Show) this.selectTool(EngineTool.Select);
    const names = Object.keys(ui) as (keyof UIConfig)[];
    const getStatus = (name: keyof UIConfig) => {
      if (TOOLS.includes(name)) return closesOpened ? UIStatus.Hide : ui[name].status;
      return isHidden ? UIStatus.Hide : UIStatus.Show;
    };
    this.setStatuses(Object.fromEntries(names.map((name) => [name, getStatus(name)])));
  }

  setUI(sources: UIConfigSources): void {
    const { baseUIConfig, apiUIConfig, urlUIConfig, chapterUIConfig, quizUIConfig } = sources;
    const merged = [apiUIConfig, urlUIConfig, chapterUIConfig].reduce<UIParamConfig>(
      (config, source) => mergeUIParamConfigs(config, source),
      baseUIConfig ?? {},
    );
    const config = mergeUIParamConfigs(merged, quizUIConfig, true);
    const settings = Object.entries(applyUIConfig(this.ui, config)).map(([name, element]) => {
      const { status: _, ...setting } = element;
      return [name, setting];
    });
    this.store.dispatch(new ViewActions.SetUI(Object.fromEntries(settings)));
  }

  // The language, and descriptions of structures

  setViewLanguage(lang = 'en'): void {
    this.store.dispatch(new ViewActions.SetViewLanguage(lang));
  }
  setAnatomyDescriptionFallback(fallback: NodeInfoSource): void {
    this.store.dispatch(new ViewActions.SetNodeInfoConfig(fallback));
  }

  /** How far the element has been moved from its place, in whole pixels. */
  getComputedTransform(element: Element): { x: number; y: number } | null {
    const { transform } = getComputedStyle(element);
    const numbers = transform
      .replace(/matrix(3d)?|[()]/g, '')
      .split(',')
      .map((n) => parseInt(n, 10));
    const [x, y] = numbers.length === 16 ? numbers.slice(12) : numbers.slice(4);
    return Number.isInteger(x) && Number.isInteger(y) ? { x, y } : null;
  }

  private get ui(): UIConfig {
    return this.store.selectSnapshot(getUI);
  }

  private toggleWindow(window: ViewWindow, show: boolean): void {
    this.store.dispatch(new ViewActions.ToggleWindow(window, show));
  }

  /** Names nothing else: two commands may answer one event, and the second doesn't see yet what the first did. */
  private setStatuses(statuses: Statuses): void {
    const changed = Object.entries(statuses).map(([name, status]) => [name, { status }]);
    this.store.dispatch(new ViewActions.SetUI(Object.fromEntries(changed)));
  }
}
