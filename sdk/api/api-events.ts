import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { CameraService } from '../engine-bridge/camera/camera.service';
import { EngineEvent, EngineEventName } from '../engine-bridge/engine-event';
import { EventPayloads, PickResult, SceneLeaf } from '../engine-bridge/engine-types';
import { toPagePixels } from '../engine-bridge/engine.service';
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
  /** Pages hear of it after all else that happens at the same moment. */
  isLate?: boolean;
}

type Entry = Omit<ApiEventDescriptor, 'eventName'>;

export function createApiEvents(): ApiEventDescriptor[] {
  const store = inject(Store);
  const cameraService = inject(CameraService);
  const registry = inject(HotspotIdRegistry);

  const isTrue = (): true => true;
  const from = <Told>(event: EngineEventName, mapFn?: (payload: any) => Told) => ({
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
    /**
     * The first story is there, and your page can begin. Its model comes later: `scene.loaded` tells when.
     * @example viewer.on('orvex.ready', () => console.log('ready'));
     */
    'orvex.ready': from(EngineEvent.Started),
    error: from(EngineEvent.OrvexError),
    'orvex.canvasResized': from(EngineEvent.CanvasResized, () =>
      store.selectSnapshot(getEnginePosition),
    ),
    /**
     * All chapters have loaded. From now on, the viewer can be printed with your page.
     * @example viewer.once('scene.loaded', () => print());
     */
    'scene.loaded': from(EngineEvent.SceneLoaded),
    /**
     * Somebody clicks a structure, or points at it with the mouse. Only a click comes with a `position`.
     * @example viewer.on('scene.picked', ({ objectId }) => console.log(objectId));
     */
    'scene.picked': from(EngineEvent.PickPicked, (hit: PickResult) =>
      toPickInfo(toPagePixels(hit)),
    ),
    /**
     * Structures were selected, or are no longer. Each chapter has a selection of its own: after
     * `timeline.chapterTransition`, `scene.info` tells which. A chapter that you leave with `timeline.set` keeps it.
     * People who go to another chapter let go of it, and so do `timeline.nextChapter` and `timeline.previousChapter`.
     * @example viewer.on('scene.objectsSelected', console.log);
     */
    'scene.objectsSelected': {
      mapFn: ({ selectedObjectsUpdate }: EventPayloads['scene.objectsSelected']) =>
        selectedObjectsUpdate,
    },
    /**
     * Structures were shown or hidden. After `timeline.chapterTransition` it names those that the new chapter adds, but
     * not those that it leaves out: `scene.info` tells what is shown.
     * @example viewer.on('scene.objectsShown', console.log);
     */
    'scene.objectsShown': {
      // The engine shows what belongs to a chapter before it says that the chapter begins, and then hides again what
      // people have hidden there.
      isLate: true,
      mapFn: ({ enabledObjectsUpdate }: EventPayloads['scene.objectsShown']) =>
        readShown(enabledObjectsUpdate),
    },
    /**
     * Another story is there. The first one's comes before your page can listen.
     * @example viewer.on('scene.ready', () => console.log('another story'));
     */
    'scene.ready': from(EngineEvent.Started),
    'scene.restored': { mapFn: isTrue },
    'scene.xrayEnabled': { mapFn: isTrue },
    'scene.xrayDisabled': { mapFn: isTrue },
    /**
     * Somebody saves a drawing or a result, or copies a text. While your page listens, it gets what would be saved.
     * @example viewer.on('native.share', ({ type, value }) => console.log(type, value));
     */
    'native.share': {},
    'native.debugMessage': {},
    /**
     * The camera has come to rest.
     * @example viewer.on('camera.updated', ({ position }) => console.log(position));
     */
    'camera.updated': from(EngineEvent.CameraRested, () => toCameraInfo(cameraService)),
    /**
     * The animation goes on, in seconds.
     * @example viewer.on('timeline.playing', ({ time }) => console.log(time));
     */
    'timeline.playing': {},
    /**
     * The animation has come to its end.
     * @example viewer.on('timeline.completed', () => console.log('the end'));
     */
    'timeline.completed': { mapFn: isTrue },
    /**
     * A chapter is set up: another one, or the same anew. Chapters are counted from 0. It also comes once when all
     * chapters have loaded, but not when the animation of the open chapter begins again.
     * @example viewer.on('timeline.chapterTransition', ({ currentChapter }) => console.log(currentChapter));
     */
    'timeline.chapterTransition': from(
      EngineEvent.TimelineChaptersActivated,
      ({
        oldChapterIndex,
        newChapterIndex,
        time,
      }: EventPayloads['timeline.chapters.activated']) => ({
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
    /**
     * Somebody clicks a label.
     * @example viewer.on('labels.picked', ({ labelId }) => console.log(labelId));
     */
    'labels.picked': {},
    'labels.moved': {},
    'labels.enabled': { mapFn: isTrue },
    'labels.disabled': { mapFn: isTrue },
    'labels.shown': {},
    'labels.hidden': {},
    /**
     * The quiz begins, or is shown again. It doesn't come when people take it once more from its results, nor with
     * `quiz.enter` in a running quiz: send `quiz.exit` first. Where your page has switched off `info`, the panel for the
     * questions, neither this nor `quiz.answerSelected` and `quiz.exited` come.
     * @example viewer.on('quiz.entered', ({ questions }) => console.log(questions.length));
     */
    'quiz.entered': { mapFn: () => store.selectSnapshot(getApiQuizState) },
    /**
     * The quiz is left, or hidden by `ui.setDisplay`.
     * @example viewer.on('quiz.exited', () => console.log('back'));
     */
    'quiz.exited': { mapFn: isTrue },
    'quiz.questionLoaded': {},
    /**
     * An answer was chosen, but not submitted yet. Where there are several places to name, or structures to find, it comes
     * after each choice, with "" for every place that is still open. A question that only tells something comes with "-" at
     * once.
     * @example viewer.on('quiz.answerSelected', ({ answerId }) => console.log(answerId));
     */
    'quiz.answerSelected': {
      mapFn: ({ questionId, answerId }) => ({
        questionId,
        answerId,
        correctAnswerIds: getCorrectAnswerIds(question(questionId)),
      }),
    },
    /**
     * A question was answered. Those that only tell something come without `correct`.
     * @example viewer.on('quiz.answerSubmitted', ({ correct }) => console.log(correct));
     */
    'quiz.answerSubmitted': {
      mapFn: ({ questionId, answer }) => toQuizSubmission(question(questionId), answer),
    },
    /**
     * All questions are answered, and the quiz has gone on from the last one. The `score` goes from 0 to 100. Questions
     * that only tell something don't count there, but in `incorrectTotal`.
     * @example viewer.on('quiz.completed', ({ score }) => console.log(score));
     */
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

/** Whether they are shown by now. */
function readShown(update: Record<string, boolean>): Record<string, boolean> {
  const { objects } = Orvex.scene;
  const isShown = (id: string) => (objects[id] as SceneLeaf | undefined)?.shown;
  return Object.fromEntries(
    Object.entries(update).map(([id, shown]) => [id, isShown(id) ?? shown]),
  );
}

export function defineApiEvent(event: ApiEventDescriptor): void {
  const { eventName, aliasEvents, mapFn, isLate } = event;
  Orvex.rpc.defineEvent(eventName, { events: aliasEvents ?? [eventName], map: mapFn, isLate });
}
