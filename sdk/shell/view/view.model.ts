import { StateToken } from '@ngxs/store';
import {
  DefaultUIConfig,
  InputMode,
  InteractType,
  LayoutMode,
  UIConfig,
  ViewWindow,
} from '../elements/ui-elements';
import { WhiteboardAnnotateMode, whiteboardDefaults } from './whiteboard-options';

export enum HelpTab {
  Basics,
  All,
  Shortcuts,
}

/** Who describes a structure when the content doesn't. */
export enum NodeInfoSource {
  Quorvane = 'quorvane',
  Wikipedia = 'wikipedia',
  NCIT = 'ncit',
}

export enum SearchDisplayMode {
  List,
  Tree,
}

/** Page -1 is the introduction. */
export interface TutorialPages {
  pageSize: number;
  pageIndex: number;
}

export interface WhiteboardTools {
  enabled: boolean;
  hasPaint: boolean;
  hasText: boolean;
  brushSize: number;
  brushColor: string;
  textSize: number;
  eraserSize: number;
  annotateMode: WhiteboardAnnotateMode;
}

/** The screen around story and model. */
export interface ViewStateModel {
  /** That people want the story in, its narration, and the descriptions of structures. */
  lang: string;
  canFullscreen: boolean;
  canHover: boolean;
  canTouch: boolean;
  drawerCoversContent: boolean;
  fullscreenActive: boolean;
  help: { tab: HelpTab };
  /** What the elements return to. */
  initialUI: UIConfig;
  ui: UIConfig;
  inputEnabled: boolean;
  inputMode: InputMode;
  interactType: InteractType;
  onDemand: boolean;
  layout: LayoutMode;
  /** On a page narrower than this, in pixels, labels collapse. */
  labelsBreakpoint: number;
  menuOpen: boolean;
  multiPickModeEnabled: boolean;
  /** The one opened last comes first. */
  openWindows: ViewWindow[];
  presentationActive: boolean;
  searchDisplayMode: SearchDisplayMode | null;
  nodeInfo: { show: boolean; fallback: NodeInfoSource };
  tutorial: TutorialPages;
  tutorialSeen: boolean;
  usePrintImage: boolean;
  whiteboard: WhiteboardTools;
  /** Covers the drawer while something takes time. */
  scrim: { show: boolean; label: string };
}

export const VIEW = new StateToken<ViewStateModel>('view');

export const ViewStateDefaults: ViewStateModel = {
  lang: 'en',
  canFullscreen: false,
  canHover: false,
  canTouch: false,
  drawerCoversContent: false,
  fullscreenActive: false,
  help: { tab: HelpTab.Basics },
  initialUI: DefaultUIConfig,
  ui: DefaultUIConfig,
  inputEnabled: true,
  inputMode: InputMode.Mouse,
  interactType: InteractType.Play,
  onDemand: false,
  layout: LayoutMode.Default,
  labelsBreakpoint: 480,
  menuOpen: false,
  multiPickModeEnabled: false,
  openWindows: [ViewWindow.Loader],
  presentationActive: false,
  searchDisplayMode: SearchDisplayMode.Tree,
  nodeInfo: { show: false, fallback: NodeInfoSource.Wikipedia },
  tutorial: { pageSize: 0, pageIndex: -1 },
  tutorialSeen: true,
  usePrintImage: false,
  whiteboard: { enabled: false, hasPaint: false, hasText: false, ...whiteboardDefaults },
  scrim: { show: false, label: '' },
};
