import { StateToken } from '@ngxs/store';
import { StoryLabel } from './story-label';

/** How collapsed tags open. */
export enum LabelCollapseMode {
  Toggle = 'toggle',
  None = 'none',
}

/** What the user may drag. */
export interface LabelsDraggable {
  pin: boolean;
  tag: boolean;
}

export interface LabelsStateModel {
  /** Of all chapters, in the order of the story. */
  labels: StoryLabel[];
  /** Names the structure that was clicked. */
  contextLabel: StoryLabel | null;
  /** Its id. */
  selectedLabel: string | null;
  labelsCollapsed: boolean;
  labelsCollapsedMode: LabelCollapseMode;
  labelScale: number | null;
  enableContextLabel: { enable: boolean; enableInfo: boolean; enableActions: boolean };
  draggable: LabelsDraggable;
}

export const LABELS = new StateToken<LabelsStateModel>('labels');

export const CONTEXT_LABEL_ID = 'context-label';

export const LabelsStateDefaults: LabelsStateModel = {
  labels: [],
  contextLabel: null,
  selectedLabel: null,
  labelsCollapsed: false,
  labelsCollapsedMode: LabelCollapseMode.None,
  labelScale: null,
  enableContextLabel: { enable: true, enableInfo: true, enableActions: true },
  draggable: { pin: true, tag: true },
};
