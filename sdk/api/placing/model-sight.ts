import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { vec3 } from 'gl-matrix';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { getCanvasPos } from '../../engine-bridge/camera/canvas-projection';
import { getModelFrame } from '../../engine-bridge/camera/model-frame';
import { getPoseAhead } from '../../engine-bridge/camera/pose-ahead';
import { measureSeen } from '../../engine-bridge/camera/surface-spot';
import { PickResult } from '../../engine-bridge/engine-types';
import { EngineService } from '../../engine-bridge/engine.service';
import { getSelectedChapter } from '../../story/chapters/story-chapters.selectors';
import { getLabelKey } from '../../story/labels/label-patches';
import { getChapterLabels, getLabelScale } from '../../story/labels/labels.selectors';
import { StoryLabel } from '../../story/labels/story-label';
import { createLayer, Surroundings } from '../../view/labels/label-geometry';
import { findWayBeside, getSpot, isShown } from './label-place';
import { findVisibleSpot } from './label-spot';
import { findOutline, ModelOutline } from './model-outline';

/** The cosine of some 25 degrees. */
const FACING = 0.9;

/** Where one sees a structure. Null where nothing of it is to be seen: its label shows through, in its middle. */
export type Spot = Partial<StoryLabel> | null;

/** The model as one sees it. What takes long to find is found once, and only if somebody asks. */
export type ModelSight = ReturnType<ReturnType<typeof createOutlook>['lookAhead']>;

/** From the model to the eye, as drawn last: the page may have placed the camera since. */
export function getViewDirection(): vec3 {
  const view = Orvex.renderer.getViewMat();
  return vec3.fromValues(view[2], view[6], view[10]);
}

export function createOutlook() {
  const store = inject(Store);
  const cameraService = inject(CameraService);
  const engineService = inject(EngineService);

  const getLayer = (surroundings?: Surroundings) =>
    createLayer(Orvex.renderer.canvas, store.selectSnapshot(getLabelScale), surroundings);
  /** How large the model is to labels, or 0 as long as one can't see it. */
  const getModelScale = (): number => {
    const { width, height } = Orvex.renderer.canvas;
    const isThere = store.selectSnapshot(getSelectedChapter)?.readyState.model;
    return isThere && width && height ? getModelFrame().a / getLayer().scale : 0;
  };

  /** The page may have placed the camera just now, or sent it to another chapter. */
  const lookAhead = () => {
    const { renderer, scene } = Orvex;
    renderer.prepareFrame();
    renderer.camera.fly.lookAhead();
    renderer.camera.onFrame();
    scene.cull();
    // What has only just loaded has no shape before.
    renderer.compile();

    const layer = getLayer();
    const spots = new Map<string, Spot>();
    const seenShares = new Map<string, number>();
    let outline: ModelOutline | undefined;
    const getOutline = () => (outline ??= findOutline(engineService));
    return {
      layer,
      modelScale: getModelScale(),
      getOutline,
      isLoaded: (objectId: string) => engineService.getObjectLoaded(objectId),
      /** Who looks from where its spot was found would see the label there, unless something hides it. */
      isFaced: ({ dir, pos }: Partial<StoryLabel>) =>
        !!dir &&
        vec3.dot(cameraService.getDirection({ worldPos: pos } as PickResult), dir) > FACING,
      /** Whether one still looks from about there. */
      isFrom: (direction: vec3) => vec3.dot(getViewDirection(), direction) > FACING,
      /** How much others leave to be seen of the structure, as a share. */
      measureSeen(objectId: string): number {
        const share = seenShares.get(objectId) ?? measureSeen(objectId, getPoseAhead());
        seenShares.set(objectId, share);
        return share;
      },
      /** On the label's structure. The pins of those that are leaving theirs aren't in its way. */
      findSpot(label: StoryLabel, leaving: StoryLabel[] = []): Spot {
        const key = getLabelKey(label);
        if (!spots.has(key)) {
          const pins = store
            .selectSnapshot(getChapterLabels)
            .filter((other) => getLabelKey(other) !== key && isShown(other))
            .flatMap((other) => {
              const latest = leaving.includes(other) ? undefined : getSpot(other);
              const place = spots.get(getLabelKey(other))?.pos ?? latest;
              return place ? [getCanvasPos(place)] : [];
            });
          spots.set(key, findVisibleSpot(label.objectId!, cameraService, layer, pins) ?? null);
        }
        return spots.get(key)!;
      },
      findWay: (label: StoryLabel, others: StoryLabel[], latest?: [number, number]) =>
        label.pos && findWayBeside(label, others, getOutline(), layer, latest),
    };
  };
  return { getLayer, getModelScale, lookAhead };
}
