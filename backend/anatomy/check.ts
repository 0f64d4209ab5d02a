/*
 * Checks a story's record against its own scene graph and against the files written so far, and
 * throws at the first mismatch. It first gathers the ids of all nodes, then looks up what particle
 * systems, chapters and tweens name. Assets, pictures and media must already have gone through the
 * same writer, or they count as absent.
 */
import type { ModuleRecord } from '../../engine/modules/module-record';
import type { NodeRecord } from '../../engine/scene/node-record';
import type { AssetKind } from '../content-paths';
import { contentPaths } from '../content-paths';
import { MODEL } from './catalog';
import type { ContentWriter } from './content-writer';

interface Tweens {
  tweens: Record<string, { objectId: string }>;
}

interface Layer {
  objectIds: string[];
}

/** Fails when an id appears twice, or when a record names what isn't there. */
export function checkReferences(
  module: ModuleRecord,
  { tweens }: Tweens,
  writer: ContentWriter,
): void {
  const objects = new Set<string>();
  const expect = (isThere: boolean, name: string) => {
    if (!isThere) throw new Error(`${module.displayName}: there is no ${name}`);
  };
  const expectAsset = (kind: AssetKind, assetId: string | null | undefined) => {
    if (!assetId) return;
    // Asset ids begin with the model and a slash, which hasAsset adds in its own way. So
    // "maleAdult_standard/Iliac_Artery" is looked up as "Iliac_Artery".
    expect(writer.hasAsset(kind, assetId.slice(MODEL.length + 1)), `${kind} asset ${assetId}`);
  };
  const visit = (node: NodeRecord) => {
    const id = node.objectId!;
    if (objects.has(id)) throw new Error(`Two objects have the id ${id}`);
    objects.add(id);
    expectAsset('geometry', node.geometryId);
    expectAsset('materials', node.materialId);
    expectAsset('morphs', node.morphId);
    node.objects?.forEach(visit);
  };
  // This must come before the checks below, which read the set of ids that it fills.
  module.sceneGraph!.forEach(visit);

  const expectObjects = (ids: string[]) => ids.forEach((id) => expect(objects.has(id), id));
  const systems = module.customData?.particleSystems ?? [];
  for (const { src } of systems.flatMap(({ textures = [] }) => textures)) {
    expect(writer.written.has(contentPaths.particlePicture(src!)), src!);
  }
  for (const chapter of module.chapters!) {
    const { showObjects, opacityObjects, hotspots = [], quizQuestions, customData } = chapter;
    expectObjects(Object.keys({ ...showObjects, ...opacityObjects }));
    expectObjects(hotspots.map((label) => (label as { objectId: string }).objectId));
    const { layers = [] } = (chapter['visibilityLayers'] ?? {}) as { layers?: Layer[] };
    expectObjects(layers.flatMap(({ objectIds }) => objectIds));
    for (const { type, data } of (quizQuestions ?? []) as { type: string; data: any }[]) {
      if (type === 'select-anatomy') expectObjects(data.correctAnswer);
    }
    // Pictures are named by their addresses, sounds by their source.
    const addresses = JSON.stringify([chapter['contentBlocks'], hotspots]).match(/\/content[^"]+/g);
    // Addresses begin with a slash, but written paths don't, so the first character is dropped.
    // Without a match the result is null, and nothing is checked.
    for (const path of addresses ?? []) expect(writer.written.has(path.slice(1)), path);
    for (const { fullUrl } of Object.values(chapter.media ?? {})) {
      expect(writer.written.has(`content/states/${fullUrl as string}`), fullUrl as string);
    }
    for (const id of customData?.particleSystems ?? []) {
      expect(
        systems.some((system) => system.id === id),
        `particle system ${id}`,
      );
    }
  }
  // Tweens are shared by all stories, but may move objects that only some of them show, so they
  // are checked just for a module that lists a tween library.
  if (module.assetLibraries!.tweens?.length) {
    expectObjects(Object.values(tweens).map(({ objectId }) => objectId));
  }
}
