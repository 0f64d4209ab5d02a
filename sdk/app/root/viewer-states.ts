import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { EngineParticlesState } from '../../engine-bridge/particles/engine-particles.state';
import { BookmarksState } from '../../library/bookmarks/bookmarks.state';
import { dormantStates } from '../../library/dormant-states';
import { BreakpointState } from '../../shell/elements/breakpoint.state';
import { ViewState } from '../../shell/view/view.state';
import { WidgetState } from '../../shell/widget/widget.state';
import { StoryChaptersState } from '../../story/chapters/story-chapters.state';
import { LabelsState } from '../../story/labels/labels.state';
import { StoryState } from '../../story/load/story.state';
import { StoryThumbnailsState } from '../../story/pictures/story-thumbnails.state';
import { EngineProgressState } from '../../story/progress/engine-progress.state';
import { QuizState } from '../../story/quiz/quiz.state';
import { UndoState } from '../../tools/undo/undo.state';
import { LayoutState } from '../../ui/layout/layout.state';

/** What every page needs that shows a story. A parent comes before its children. */
export const storyStates = [
  // The page
  BreakpointState,
  LayoutState,
  ViewState,
  WidgetState,
  // The scene
  EngineState,
  EngineCameraState,
  EngineNodesState,
  EngineParticlesState,
  // The story
  StoryState,
  EngineProgressState,
  StoryChaptersState,
  StoryThumbnailsState,
  LabelsState,
  QuizState,
  // The tools
  UndoState,
];

/** Every slice of the viewer's store. */
export const viewerStates = [...storyStates, BookmarksState, ...dormantStates];
