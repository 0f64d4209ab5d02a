import { CameraRecord } from '../../engine-bridge/engine-types';
import { makeId } from '../../shell/ids/make-id';
import { ModuleRecord } from '../load/module-record';
import { EngineHotspot } from './engine-hotspot';
import { readPath } from './read-path';
import { Errand, ErrandType } from './story-label';

/** Where the flight of an action leads is kept in the custom data of its chapter. */
export type ErrandData = Record<string, unknown>;

const CHAPTER = 'currentChapter';

/** `chapterCamera` names the member of the chapter record that holds its camera. */
export function convertErrandToAction(
  errand: Errand,
  chapterCamera: string,
): { action: string; data: ErrandData } {
  if (errand.type === ErrandType.flyToChapter) {
    return { action: `flyToAsync:${CHAPTER}.${chapterCamera}`, data: {} };
  }
  const verb = errand.type === ErrandType.flyToObject ? 'flyToObject' : 'flyTo';
  const key = makeId('errand').replaceAll('-', '_');
  return {
    action: `${verb}Async:${CHAPTER}.customData.${key}`,
    data: { [key]: errand.value },
  };
}

export function convertActionToErrand(
  record: ModuleRecord,
  chapterIndex: number,
  action: string,
): Errand | null {
  if (!action.startsWith('flyTo')) return null;
  const [verb, path] = action.split(':');
  const value = path && readPath(record, path.replace(CHAPTER, `chapters[${chapterIndex}]`));
  return verb.startsWith('flyToObject')
    ? { type: ErrandType.flyToObject, value: value as string | undefined }
    : { type: ErrandType.flyToCamera, value: value as CameraRecord | undefined };
}

/** What a click on the hotspot does. */
export function getHotspotAction(record: ModuleRecord, hotspot: EngineHotspot): string[] {
  const actions = hotspot.actionSrc ? readPath(record, hotspot.actionSrc) : hotspot.actions;
  return Array.isArray(actions) ? actions : [];
}

/** Those that fly the camera. */
export function filterHotspotActions(actions: string[]): string[] {
  return actions.filter((action) => action.startsWith('flyTo'));
}
