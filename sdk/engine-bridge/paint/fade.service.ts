import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { hasSameContent } from '../../shell/store/has-same-content';
import { getViewGraph } from '../engine/engine.selectors';
import { GraphService } from '../graph/graph.service';
import { Recording, UpdateNodesPaint } from '../nodes/engine-nodes.actions';
import { ENGINE_NODES } from '../nodes/engine-nodes.model';
import { getInitialNodes, getNodes, getSteadyNodes } from '../nodes/engine-nodes.selectors';
import { NodeState } from '../nodes/node-state';
import { fadePaint, isFaded, readWholePaint } from './node-paint';
import { FadeRecipe, OriginalRecipe } from './paint-presets';
import { PaintRecipe, toPercentOrFresnel } from './paint-recipe';

type Paints = Record<string, PaintRecipe>;

/** Works out how structures fade. Whoever asks dispatches the answer, which is one step to undo. */
@Injectable({ providedIn: 'root' })
export class FadeService {
  private readonly graphService = inject(GraphService);
  private readonly store = inject(Store);

  /** With all that lies below them. */
  fade(ids: string[]): UpdateNodesPaint {
    return new UpdateNodesPaint(FadeRecipe, ids, this.mapNodes(getBranches(ids), fadePaint));
  }

  /**
   * The given ones alone stand out: steady, opaque where only the chapter has them see-through, and in their own colours
   * again if they were faded.
   */
  standOut(ids: string[]): Paints {
    let ownPaints: Map<string, PaintRecipe> | undefined;
    const standOut = (node: NodeState): PaintRecipe => {
      const { objectId, paint } = node;
      if (isFaded(paint)) {
        ownPaints ??= this.findOwnPaints();
        return { ...readOwnPaint(node, ownPaints), opacity: false, steady: true };
      }
      const opacity = this.findChapterOpacity(objectId);
      const isAsInChapter = hasSameContent(paint.opacity ?? opacity, opacity);
      return isAsInChapter ? { opacity: false, steady: true } : { steady: true };
    };
    return { ...this.letGo(), ...this.mapNodes(getBranches(ids), standOut) };
  }
  /** Nothing stands out any more. What was made opaque for it is as the chapter has it. */
  letGo(): Paints {
    const steady = this.store.selectSnapshot(getSteadyNodes);
    return Object.fromEntries(steady.map((node) => [node.objectId, this.settle(node)]));
  }

  /** The given ones look again as they did before people faded them. What the chapter has faded stays so. */
  unfade(ids: string[]): Paints {
    const branches = new Set(getBranches(ids));
    const start = this.store.selectSnapshot(getInitialNodes);
    const faded = Object.values(this.store.selectSnapshot(getNodes)).filter(
      ({ objectId, paint }) =>
        branches.has(objectId) && isFaded(paint) && !isFaded(start[objectId]?.paint ?? {}),
    );
    const ownPaints = this.findOwnPaints();
    const unfade = (node: NodeState) =>
      this.settle({ ...node, paint: readOwnPaint(node, ownPaints) });
    return Object.fromEntries(faded.map((node) => [node.objectId, unfade(node)]));
  }

  fadeOthers(ids: string[], record?: Recording): UpdateNodesPaint {
    const graph = this.store.selectSnapshot(getViewGraph);
    const others = this.graphService.getInverseSelection(graph, ids);
    const fadeOther = (node: NodeState) => ({ ...fadePaint(node), steady: false });
    const paints = { ...this.standOut(ids), ...this.mapNodes(others, fadeOther) };
    return new UpdateNodesPaint(FadeRecipe, others, paints, record);
  }

  /** Back to their own colours, and as see-through as the chapter has them. */
  uncolor(ids: string[]): Paints {
    return this.mapNodes(getBranches(ids), ({ objectId }) => ({
      ...OriginalRecipe,
      opacity: this.findChapterOpacity(objectId) ?? false,
    }));
  }

  private mapNodes(ids: string[], read: (node: NodeState) => PaintRecipe): Paints {
    const nodes = this.store.selectSnapshot(getNodes);
    const known = ids.filter((id) => Object.hasOwn(nodes, id));
    return Object.fromEntries(known.map((id) => [id, read(nodes[id])]));
  }

  /** As it is while it doesn't stand out. */
  private settle({ objectId, paint }: NodeState): PaintRecipe {
    const opacity = paint.opacity === false ? this.findChapterOpacity(objectId) : paint.opacity;
    return { ...paint, opacity, steady: false };
  }

  /** The chapter may say it only of the group around the object. */
  private findChapterOpacity(objectId: string): PaintRecipe['opacity'] {
    const start = this.store.selectSnapshot(getInitialNodes)[objectId];
    return start && (start.paint.opacity ?? toPercentOrFresnel(readWholePaint(start), 'opacity'));
  }

  /** What objects wore before they were faded: the latest paint that somebody gave them, or that of the story. */
  private findOwnPaints(): Map<string, PaintRecipe> {
    const { activeChapterId = '', patchesForChapter } = this.store.selectSnapshot(ENGINE_NODES);
    const start = Object.values(this.store.selectSnapshot(getInitialNodes));
    const paints = [
      ...start.map(({ objectId, paint }) => [objectId, paint] as const),
      ...(patchesForChapter[activeChapterId] ?? [])
        .filter(({ path }) => path.at(-1) === 'paint')
        .map(({ path, value }) => [String(path[2]), value as PaintRecipe] as const),
    ];
    return new Map(paints.filter(([, paint]) => !isFaded(paint)));
  }
}

function readOwnPaint(node: NodeState, ownPaints: Map<string, PaintRecipe>): PaintRecipe {
  const paint = ownPaints.get(node.objectId) ?? OriginalRecipe;
  return PaintRecipe.fromEngine(readWholePaint({ ...node, paint }));
}

/** Pages may mean the root of the scene, which the view graph leaves out. */
function getBranches(ids: string[]): string[] {
  const getParts = (id: string) => Orvex.scene.objects[id]?.objects ?? [];
  return ids.flatMap((id) => [id, ...getBranches(getParts(id).map(({ objectId }) => objectId))]);
}
