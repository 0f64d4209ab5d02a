/*
 * Names the parts of the viewer's interface, the states and templates they can have, and the
 * setting each starts with. `DefaultUIConfig` is the centre: its values are built from the enums,
 * and the type `UIConfig` is derived from it, so an element added there is in the type as well.
 * The one default that depends on the build is the loader's template.
 */
import { Application } from '../environment/enums';
import { environment } from '../environment/environment';

export enum UIStatus {
  Hide = 'hide',
  Show = 'show',
  Collapse = 'collapse',
}

export enum MediaTemplate {
  None = 'none',
  Small = 'small',
  Full = 'full',
}

export enum LoaderTemplate {
  None = 'none',
  Circle = 'circle',
  Bar = 'bar',
}

/** What can lie over the viewer. Of several, the one with the lowest number shows. */
export enum ViewWindow {
  /**
   * Being 0, this one is falsy, so a check for an open window must compare with null or undefined
   * instead of testing for truth.
   */
  OnDemand,
  Interact,
  Loader,
  Tutorial,
  Whiteboard,
  Help,
}

/** What invites the user to begin. */
export enum InteractType {
  Play = 'play',
  Button = 'button',
  Hand = 'hand',
}

export enum InputMode {
  Mouse = 'mouse',
  Touch = 'touch',
}

/** The layout that was asked for. */
export enum LayoutMode {
  /**
   * Falsy, unlike the other two, so a plain truth test tells whether a certain layout was asked
   * for.
   */
  Default = 0,
  DrawerOnly = 'drawer',
  ColumnOnly = 'column',
}

/** The layout in force. */
export enum ViewLayout {
  Drawer = 'drawer',
  Column = 'column',
}

/**
 * The values don't match the keys of `DefaultUIConfig` one for one: `column-toggle` and `mediabar`
 * have no setting there, while `chapterList` and `quiz` have a setting but no member here. Check
 * before using a value as a key.
 */
export enum UIElement {
  AnatomyLabels = 'anatomyLabels',
  Audio = 'audio',
  Camera = 'camera',
  Column = 'column',
  ColumnToggle = 'column-toggle',
  ContextActions = 'contextActions',
  Description = 'description',
  Drawer = 'drawer',
  Fullscreen = 'fullscreen',
  Help = 'help',
  InternetExplorerWarning = 'internetExplorerWarning',
  LabelList = 'labelList',
  Labels = 'labels',
  Layout = 'layout',
  Legend = 'legend',
  Loader = 'loader',
  Logo = 'logo',
  Media = 'media',
  Mediabar = 'mediabar',
  Menu = 'menu',
  NodeInfo = 'nodeInfo',
  Pagination = 'pagination',
  Presenter = 'presenter',
  Reset = 'reset',
  Search = 'search',
  ScrubberButton = 'scrubberButton',
  ScrubberItem = 'scrubberItem',
  TitleOnly = 'title-only',
  ToggleLabels = 'toggleLabels',
  Toolbar = 'toolbar',
  Tools = 'tools',
  Tutorial = 'tutorial',
  Undo = 'undo',
  VisibilityLayers = 'visibilityLayers',
  Whiteboard = 'whiteboard',
}

/**
 * The two are independent: `chapterList` starts with the status Show but not enabled, and `audio`
 * starts enabled but hidden.
 */
export interface UIElementConfig {
  status: UIStatus;
  enable: boolean;
}

/**
 * A function, so that each element gets an object of its own. With one shared object, a change to
 * one element's status would show in all the others.
 */
const hidden = (): UIElementConfig => ({ status: UIStatus.Hide, enable: true });
/**
 * Read once, when the module loads. A build that names no application counts as the viewer.
 */
const isViewer = environment.application === Application.Viewer;

/**
 * One object for the whole app: whoever wants to change settings needs a copy, and a shallow one
 * still shares the inner objects.
 */
export const DefaultUIConfig = {
  audio: hidden(),
  camera: { status: UIStatus.Show, enable: true },
  chapterList: { status: UIStatus.Show, enable: false },
  column: hidden(),
  description: hidden(),
  drawer: { ...hidden(), isExpandedInitially: false },
  fullscreen: hidden(),
  help: hidden(),
  labels: { ...hidden(), shown: true },
  labelInfo: hidden(),
  labelList: { status: UIStatus.Show, enable: false },
  loader: { ...hidden(), template: isViewer ? LoaderTemplate.Bar : LoaderTemplate.Circle },
  logo: { ...hidden(), isHyperLink: true },
  media: { ...hidden(), template: MediaTemplate.Small },
  menu: hidden(),
  nodeInfo: { status: UIStatus.Hide, enable: false },
  pagination: hidden(),
  presenter: { status: UIStatus.Hide, enable: false },
  reset: hidden(),
  search: hidden(),
  quiz: hidden(),
  titleOnly: hidden(),
  toolbar: hidden(),
  tools: hidden(),
  anatomyLabels: hidden(),
  tutorial: { status: UIStatus.Hide, enable: false },
  internetExplorerWarning: hidden(),
  legend: hidden(),
  undo: hidden(),
  whiteboard: hidden(),
  visibilityLayers: hidden(),
  contextActions: hidden(),
  toggleLabels: hidden(),
};

/** The setting of each element, by its key. */
export type UIConfig = typeof DefaultUIConfig;
