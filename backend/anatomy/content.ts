/*
 * Writes the sample content in three steps: geometries with their morphs, then surfaces and
 * pictures, then the stories and their libraries. Meshes come in the order of the body and are
 * matched to structures by index alone. Each is brought into the engine's space before it's
 * encoded. Most files go both to the server's paths and to the local package, where the meshes are
 * also joined into one block. Stories come last because their references are checked against what
 * the writer has written.
 */
import { contentPaths, LOCAL_PACKAGE, localPaths } from '../content-paths';
import { BEAT, createBeat } from './beat';
import { body } from './body/body';
import { MODEL, morphName, surfaceName } from './catalog';
import { checkReferences } from './check';
import type { ContentWriter } from './content-writer';
import { writeDracoGeometry } from './formats/draco';
import { writePlainGeometry, writeQuantizedGeometry } from './formats/geometry';
import { writePlainMorph, writeQuantizedMorph } from './formats/morph';
import type { Mesh } from './formats/quantize';
import { BODY_MODULE, createBodyModule } from './stories/body';
import {
  createHeartModule,
  createMedia,
  createTweens,
  HEART_MODULE,
  TWEENS,
} from './stories/heart';
import { createLights } from './stories/lights';
import { LIGHTS } from './stories/records';
import type { Structure } from './structure';
import {
  createBloodPictures,
  createFibrePictures,
  createMaterials,
  createShadow,
  TEXTURED,
} from './surfaces';
import { toEngine } from './units';

const STORIES = {
  [BODY_MODULE]: createBodyModule,
  [HEART_MODULE]: createHeartModule,
};
/**
 * Opacities in tenths from 0 to 10, both ends included.
 */
const SHADOWS = 11;

/**
 * Writes the sample body, whose meshes are given in its order, and its stories. Returns the number of triangles that the
 * whole body shows.
 */
export async function writeContent(writer: ContentWriter, meshes: Mesh[]): Promise<number> {
  // The order matters: writeModules checks records against the writer's set of paths, so
  // geometries and surfaces must be finished by then. Each step is awaited for the same reason.
  await writeGeometries(writer, meshes);
  await writeSurfaces(writer);
  await writeModules(writer);
  // Three indices make a triangle, and a paired structure shows its one mesh twice. A paired mesh
  // of 300 indices thus counts as 200 triangles.
  return body.reduce(
    (sum, { paired }, index) => sum + (meshes[index].indices.length / 3) * (paired ? 2 : 1),
    0,
  );
}

async function writeGeometries(writer: ContentWriter, meshes: Mesh[]): Promise<void> {
  const files: [name: string, file: Uint8Array][] = [];
  for (const [index, structure] of body.entries()) {
    const { key, layout, beats } = structure;
    const mesh = place(meshes[index]);
    const id = contentPaths.requestId(MODEL, 'geometry', key);
    const file =
      layout === 'plain' ? writePlainGeometry(id, mesh) : writeQuantizedGeometry(id, mesh);
    files.push([key, file]);
    await writer.writeAsset('geometry', key, file);
    // This file comes on top of the quantized one, which is written for this layout too and is the
    // one that goes into the local block.
    if (layout === 'draco') {
      await writer.write(contentPaths.dracoAsset(id), await writeDracoGeometry(id, mesh));
    }
    // The mesh is passed as it was given, not the placed one, because writeMorph places its
    // targets itself. Otherwise they would be converted twice.
    if (beats) await writeMorph(writer, structure, meshes[index]);
  }
  await writeBlock(writer, files);
}

async function writeMorph(
  writer: ContentWriter,
  { key, layout }: Structure,
  mesh: Mesh,
): Promise<void> {
  const name = morphName(key);
  const id = contentPaths.requestId(MODEL, 'morphs', name);
  const keys = BEAT.map(({ time }) => time);
  // Targets are matched to the times in keys by their position, so both must follow the order of
  // BEAT.
  const targets = createBeat(mesh).map(place);
  const write = layout === 'plain' ? writePlainMorph : writeQuantizedMorph;
  await writer.writeAsset('morphs', name, write(id, keys, targets));
}

/** All meshes in one file, for those who read without a server. */
async function writeBlock(
  writer: ContentWriter,
  files: [name: string, file: Uint8Array][],
): Promise<void> {
  // Each entry holds the start and length of a mesh in bytes. Files of 100 and 40 bytes get [0,
  // 100] and [100, 40]. This fits only because the block below joins them in the same order with
  // nothing in between.
  let offset = 0;
  const index: Record<string, object> = {};
  for (const [name, { length }] of files) {
    index[`${MODEL}/${name}`] = { block: 'block_0', offlen: [offset, length] };
    offset += length;
  }
  const block = Buffer.concat(files.map(([, file]) => file));
  for (const story of Object.keys(STORIES)) {
    // The app names it so.
    const moduleId = story.replace('.json', '');
    const write = (path: string, data: string | Uint8Array) =>
      writer.write(LOCAL_PACKAGE + path, data);
    await write(localPaths.blockIndex(moduleId), JSON.stringify(index));
    await write(localPaths.block(moduleId, 'block_0'), block);
    await write(localPaths.transforms(moduleId), '{}');
  }
}

/** Into the engine's space. */
function place<T extends { positions: Float32Array }>(mesh: T): T {
  // A new array keeps the caller's mesh unchanged, which writeGeometries relies on when it uses
  // the same mesh again for the morph. Other fields, such as the indices, are shared with the
  // original.
  const positions = new Float32Array(mesh.positions.length);
  for (let i = 0; i < positions.length; i += 3) {
    positions.set(toEngine([...mesh.positions.subarray(i, i + 3)]), i);
  }
  return { ...mesh, positions };
}

async function writeSurfaces(writer: ContentWriter): Promise<void> {
  for (const [name, material] of Object.entries(createMaterials())) {
    await writer.writeAsset('materials', surfaceName(name), material);
  }
  for (const material of TEXTURED) {
    for (const [name, picture] of Object.entries(createFibrePictures(material))) {
      const path = contentPaths.materialPicture(MODEL, surfaceName(material), name);
      await writer.writeBoth(path, picture);
    }
  }
  for (const [name, picture] of Object.entries(createBloodPictures())) {
    await writer.writeBoth(contentPaths.particlePicture(`${MODEL}/particles/${name}`), picture);
  }
  for (let tenths = 0; tenths < SHADOWS; tenths++) {
    await writer.writeBoth(contentPaths.shadow(tenths), createShadow(tenths));
  }
}

/** The engine itself puts the model before the ids that tweens name. */
const leaveOutModel = (key: string, value: unknown) =>
  key === 'objectId' ? (value as string).slice(MODEL.length + 1) : value;

async function writeModules(writer: ContentWriter): Promise<void> {
  const tweens = createTweens();
  // The model is left out of the ids in the written text alone. The tweens object keeps full ids,
  // which checkReferences below compares with those of the scene.
  await writer.writeBoth(
    contentPaths.library(MODEL, 'animations', TWEENS, 'manifest'),
    JSON.stringify(tweens, leaveOutModel),
  );
  await writer.writeBoth(
    contentPaths.library(MODEL, 'lights', LIGHTS, 'outline'),
    JSON.stringify(createLights()),
  );
  for (const [file, data] of Object.entries(createMedia())) {
    await writer.writeBoth(contentPaths.media(MODEL, file), data);
  }
  await writer.writeBoth(
    contentPaths.stateIndex(MODEL),
    JSON.stringify({ modules: Object.keys(STORIES) }),
  );
  for (const [moduleId, createModule] of Object.entries(STORIES)) {
    const module = createModule();
    // A failed check throws before this story's record is written, though the files from earlier
    // steps stay.
    checkReferences(module, tweens, writer);
    const record = JSON.stringify(module);
    await writer.writeBoth(contentPaths.module(moduleId), record);
    // The app names a story without the suffix that its file has.
    if (!moduleId.endsWith('.json')) {
      await writer.writeBoth(contentPaths.module(`${moduleId}.json`), record);
    }
  }
}
