import type { ModuleRecord } from '../../../engine/modules/module-record';
import { createSceneGraph, find, MODEL } from '../catalog';
import { drawArteries } from './artery-drawings';
import { blood } from './blood';
import { CARDIOGRAM, HEARTBEAT, heartChapters } from './heart-chapters';
import { drawCardiogram, synthesizeHeartbeat } from './heartbeat';
import { LIGHTS } from './records';

export const HEART_MODULE = 'production/maleAdult/heart';
/** The library of tweens that the story plays. */
export const TWEENS = 'heartStory';

export function createHeartModule(): ModuleRecord {
  return {
    displayName: 'The heart',
    description: 'How the heart is built, and how it drives the blood.',
    stateId: MODEL,
    sceneGraph: createSceneGraph(),
    assetLibraries: {
      tweens: [`${MODEL}/${TWEENS}`],
      reflections: [],
      lights: [`${MODEL}/${LIGHTS}`],
    },
    customData: { particleSystems: [blood] },
    chapters: heartChapters,
    quizSettings: {
      enabled: true,
      showSummary: true,
      showExplanation: true,
      showSubmit: true,
      showProgress: true,
    },
  };
}

/**
 * The tweens of the story, on the model's time axis. What moves goes along the axes of `body/body.ts`, in the engine's
 * units: `SCALE` of them are a centimetre.
 */
export function createTweens() {
  return {
    tweens: {
      fadeSkin: {
        type: 'lerp:objectAttr',
        objectId: find('Skin'),
        keys: [0, 1, 5],
        targets: [{ o: { val: 1 } }, { o: { val: 1 } }, { o: { val: 0 } }],
      },
    },
  };
}

/** What the story lets one hear and see beside the model, by the names of the files. */
export function createMedia(): Record<string, string | Uint8Array> {
  return {
    [CARDIOGRAM]: drawCardiogram(8),
    // Long enough for those who stay with the first chapter a while.
    [HEARTBEAT]: synthesizeHeartbeat(32),
    ...drawArteries(),
  };
}
