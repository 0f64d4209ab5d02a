import type { ModuleRecord } from '../../../engine/modules/module-record';
import { catalog, createSceneGraph, groupId, MODEL } from '../catalog';
import { hide, LIGHT, LIGHTS, show, still, view } from './records';

export const BODY_MODULE = 'production/maleAdult/maleAdult_standard.json';

const SYSTEMS = [
  ...new Set(catalog.map(({ structure }) => groupId(structure.group.split('/')[0]))),
];
const RIGHT_MUSCLES = catalog.filter(
  ({ structure, isLeft }) => structure.group.startsWith('Muscles/') && structure.paired && !isLeft,
);

/** The whole body, to begin with. */
export function createBodyModule(): ModuleRecord {
  return {
    displayName: 'Human body',
    description: 'The male body with its bones, muscles, organs, vessels and nerves.',
    stateId: MODEL,
    sceneGraph: createSceneGraph(),
    assetLibraries: { tweens: [], reflections: [], lights: [`${MODEL}/${LIGHTS}`] },
    chapters: [
      {
        displayName: 'Human body',
        description: 'Turn the body, and choose a structure to learn its name.',
        // The buttons for undoing lie above the head, also on a phone that lies on its side, and the tools below the feet.
        jumpTo: view([0, 97, -280], [0, 93, 0]),
        // The body is so narrow that upright pages show it as large as wide ones, with an angle of its own.
        properties: { 'camera.optics.fov': 50 },
        background: LIGHT,
        timelineMap: still(2),
        // Half of the body in its flesh, and half of it open.
        showObjects: {
          ...show(...SYSTEMS),
          ...hide(...RIGHT_MUSCLES.map(({ objectId }) => objectId)),
        },
        // One sees through the skin, and means what lies below it.
        pickThroughObjects: { [`${MODEL}-Skin_ID`]: true },
      },
    ],
  };
}
