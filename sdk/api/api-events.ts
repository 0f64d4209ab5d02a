import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { CameraService } from '../engine-bridge/camera/camera.service';
import { EngineEvent, EngineEventName } from '../engine-bridge/engine-event';
import { PickResult } from '../engine-bridge/engine-types';
import { getEnginePosition } from '../engine-bridge/engine/engine.selectors';
import { StoryLabel } from '../story/labels/story-label';
import { getAllQuestions, getAllSubmissions } from '../story/quiz/quiz.selectors';
import { scoreQuiz } from '../story/quiz/score-quiz';
import { HotspotIdRegistry } from './records/hotspot-id-registry';
import { byId, toAnnotationInfo, toLabelInfo } from './records/label-records';
import { getApiQuizState, getCorrectAnswerIds, toQuizSubmission } from './records/quiz-records';
import { toCameraInfo, toPickInfo } from './records/view-records';

/** One event that embedding pages can hear of. */
export interface ApiEventDescriptor {
  eventName: EngineEventName;
  /** The engine's events behind it. Without them, the one of the same name. */
  aliasEvents?: EngineEventName[];
  /** What pages are told. Null tells them nothing. */
  mapFn?: (payload: any) => unknown;
}

type Entry = Omit<ApiEventDescriptor, 'eventName'>;

export function createApiEvents(): ApiEventDescriptor[] {
  const store = inject(Store);
  const cameraService = inject(CameraService);
  const registry = inject(HotspotIdRegistry);

  const isTrue = () => true;
  const from = (event: EngineEventName, mapFn?: Entry['mapFn']): Entry => ({
    aliasEvents: [event],
    mapFn,
  });
  const hotspot = ({ id, ...payload }: { id: string }) => ({
    ...payload,
    id: registry.getHotspotIdByLabel(id),
  });
  const position = ({ id, canvasPos: { x, y }, occluded }: Record<string, any>) => ({
    id: registry.getHotspotIdByLabel(id),
    canvasPosition: { x, y, 0: x, 1: y },
    occluded,
  });
  const question = (id: string) => {
    const found = store.selectSnapshot(getAllQuestions).find((other) => other.id === id);
    if (!found) throw new Error(`The quiz has no question "${id}"`);
    return found;
  };
  const labelId = ({ id }: StoryLabel) => ({ labelId: id });

  const entries: Partial<Record<EngineEventName, Entry>> = {
    'orvex.progress': {},
    'orvex.ready': from(EngineEvent.Started),
    error: from(EngineEvent.OrvexError),
    'orvex.canvasResized': from(EngineEvent.CanvasResized, () =>
      store.selectSnapshot(getEnginePosition),
    ),
    'scene.loaded': {},
    'scene.picked': from(EngineEvent.PickPicked, (hit: PickResult) => toPickInfo(hit)),
    'scene.objectsSelected': { mapFn: ({ selectedObjectsUpdate }) => selectedObjectsUpdate },
    'scene.objectsShown': { mapFn: ({ enabledObjectsUpdate }) => enabledObjectsUpdate },
    'scene.ready': from(EngineEvent.Started),
    'scene.restored': { mapFn: isTrue },
    'scene.xrayEnabled': { mapFn: isTrue },
    'scene.xrayDisabled': { mapFn: isTrue },
    'native.share': {},
    'native.debugMessage': {},
    'camera.updated': from(EngineEvent.CameraRested, () => toCameraInfo(cameraService)),
    'timeline.playing': {},
    'timeline.completed': { mapFn: isTrue },
    'timeline.chapterTransition': from(
      EngineEvent.TimelineChaptersActivated,
      ({ oldChapterIndex, newChapterIndex, time }) => ({
        previousChapter: oldChapterIndex,
        currentChapter: newChapterIndex,
        time,
      }),
    ),
    'annotations.created': from(EngineEvent.LabelsCreated, toAnnotationInfo),
    'annotations.destroyed': from(EngineEvent.LabelsDestroyed, ({ id }) => ({ annotationId: id })),
    'annotations.shown': from(EngineEvent.LabelsEnabled, isTrue),
    'annotations.hidden': from(EngineEvent.LabelsDisabled, isTrue),
    'hotspots.entered': { mapFn: hotspot },
    'hotspots.left': { mapFn: hotspot },
    'hotspots.picked': { mapFn: hotspot },
    'hotspots.displayUpdated': { mapFn: hotspot },
    'hotspots.positionUpdated': { mapFn: position },
    'labels.chapterInfo': { mapFn: (labels: StoryLabel[]) => byId(labels, toLabelInfo) },
    'labels.created': { mapFn: toLabelInfo },
    'labels.updated': { mapFn: toLabelInfo },
    'labels.destroyed': { mapFn: labelId },
    'labels.entered': {},
    'labels.left': {},
    'labels.picked': {},
    'labels.moved': {},
    'labels.enabled': { mapFn: isTrue },
    'labels.disabled': { mapFn: isTrue },
    'labels.shown': {},
    'labels.hidden': {},
    'quiz.entered': { mapFn: () => store.selectSnapshot(getApiQuizState) },
    'quiz.exited': { mapFn: isTrue },
    'quiz.questionLoaded': {},
    'quiz.answerSelected': {
      mapFn: ({ questionId, answerId }) => ({
        questionId,
        answerId,
        correctAnswerIds: getCorrectAnswerIds(question(questionId)),
      }),
    },
    'quiz.answerSubmitted': {
      mapFn: ({ questionId, answer }) => toQuizSubmission(question(questionId), answer),
    },
    'quiz.completed': {
      mapFn: () =>
        scoreQuiz(store.selectSnapshot(getAllQuestions), store.selectSnapshot(getAllSubmissions)),
    },
  };
  return Object.entries(entries).map(([eventName, entry]) => ({
    eventName: eventName as EngineEventName,
    ...entry,
  }));
}

export function defineApiEvent({ eventName, aliasEvents, mapFn }: ApiEventDescriptor): void {
  Orvex.rpc.defineEvent(eventName, { events: aliasEvents ?? [eventName], map: mapFn });
}
