import { bg } from '../../engine/renderer/bg';
import { clip, type ClipRecord } from '../../engine/renderer/clip';
import { lights } from '../../engine/renderer/lights';
import { getAddition } from './additions';
import type { Procedures } from './define';
import { copyPlainMembers } from './plain-members';

interface Annotation {
  object?: { objectId: string };
  label: { title: string; description: string };
  pin: { pos: unknown; dir: unknown; visible: boolean };
}

const describeAll = (entries: object, idName: string) =>
  Object.entries(entries).map(([id, { displayName, description, enabled, params }]) => ({
    [idName]: id,
    ...{ displayName, description, enabled, params },
  }));

export const settingProcedures: Procedures = {
  'renderer.getBGColor'() {
    this.setResult(bg.getBGColor());
  },
  'renderer.setBGColor': ({ color }) => bg.setBGColor(color),

  /**
   * Cuts the model open, until `clip.reset`, `scene.reset`, a quiz or another chapter. Cuts from several sides add up.
   * The `clipId` names the side of the body from which it cuts: `left`, `right`, `bottom`, `top`, `front` or `back`. The
   * `progress` goes from 0 to 1 through the whole body, also where the chapter shows only a part of it.
   * @example viewer.send('clip.set', { clip: { clipId: 'front', enabled: true, progress: 0.5 } });
   */
  'clip.set'({ clips, clip: record }) {
    const records: ClipRecord[] = clips
      ? Object.entries(clips as Record<string, ClipRecord>).map(([clipId, entry]) => ({
          ...entry,
          clipId,
        }))
      : [record].filter(Boolean);
    const progresses = records.map(({ progress }) => Number(progress ?? 0));
    if (!records.length || !progresses.every((progress) => progress >= 0 && progress <= 1)) {
      this.warn('It takes { clip: { clipId, enabled, progress } }, with a progress from 0 to 1');
    }
    if (progresses.every(isFinite)) records.forEach((entry) => clip.setClip(entry));
  },
  /**
   * Makes the model whole again, also where the chapter itself cuts it. `scene.reset` brings that cut back.
   * @example viewer.send('clip.reset');
   */
  'clip.reset': () => clip.reset(),

  'effects.getEffects'() {
    this.setResult(describeAll(getAddition('view.effects').effects, 'effectId'));
  },
  'effects.setEnabled': (params) => getAddition('view.effects').setEnabled(params),
  'effects.setParams': (params) => getAddition('view.effects').setParams(params),

  'lights.getLights'() {
    this.setResult(describeAll(lights.lights, 'lightId'));
  },
  'lights.setEnabled': (enabledById) => lights.setEnabled(enabledById),
  'lights.setParams': (params) => lights.setParams(params),

  'annotations.getAnnotations'() {
    const { annotations } = getAddition('view.annotations');
    const entries = Object.entries<Annotation>(annotations);
    this.setResult(Object.fromEntries(entries.map(([id, entry]) => [id, describe(entry)])));
  },
};

function describe(annotation: Annotation) {
  const { object, label, pin } = annotation;
  return {
    ...copyPlainMembers(annotation),
    objectId: object?.objectId ?? '',
    title: label.title,
    description: label.description,
    pos: pin.pos,
    pinVec: pin.dir,
    visible: pin.visible,
  };
}
