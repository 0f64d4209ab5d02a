import { createHash } from 'node:crypto';
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { HEART_CENTER } from './body/heart';
import { body } from './body/body';
import { MODEL, surfaceName } from './catalog';
import {
  writeDraco,
  writeMorph,
  writePlain,
  writeQuantized,
  type MeshWithUV,
} from './geometry-file';
import { createBloodCells, createMaterials, createShadows, createTextures } from './materials';
import { createMesh, createRegions, type Mesh } from './mesher';
import {
  BODY_MODULE,
  createBodyModule,
  createHeartModule,
  createTweens,
  HEART_MODULE,
} from './stories';
import type { Structure } from './structure';
import { toEngine } from './units';

const SOURCES = dirname(fileURLToPath(import.meta.url));
const TARGET = join(SOURCES, '..', '..', '.cache', 'anatomy');
const STAMP = join(TARGET, 'made-from');

/** Materials with pictures. */
const TEXTURED = ['Muscle', 'Heart'];
/** Times in the heart's second, and how far ventricles and atria are drawn together. */
const BEAT = {
  keys: [0, 0.16, 0.36, 0.7, 0.84, 1],
  ventricles: [0, 1, 0.6, 0, 0, 0],
  atria: [0.4, 0, 0, 0, 1, 0.4],
};

/** What an engine reads without a server has its own folder. */
const LOCAL = 'local';

/** Writes the sample content, unless it is there and nothing has changed since. */
async function generate(): Promise<void> {
  const stamp = await hashSources(SOURCES);
  const made = await readFile(STAMP, 'utf8').catch(() => '');
  if (made === stamp) return;
  const start = Date.now();
  await rm(TARGET, { recursive: true, force: true });
  const triangles = await writeMeshes();
  await writeSurfaces();
  await writeModules();
  await write('made-from', stamp);
  const seconds = ((Date.now() - start) / 1000).toFixed(1);
  console.log(`Sample anatomy: ${triangles.toLocaleString('en')} triangles in ${seconds} s`);
}

async function hashSources(folder: string): Promise<string> {
  const hash = createHash('sha256');
  const files = await readdir(folder, { recursive: true });
  for (const file of files.filter((name) => name.endsWith('.ts')).sort()) {
    hash.update(await readFile(join(folder, file)));
  }
  return hash.digest('hex');
}

async function write(path: string, data: string | Uint8Array): Promise<void> {
  const file = join(TARGET, path);
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, data);
}

/** Content that is read in the same way with and without a server. */
async function writeContent(path: string, data: string | Uint8Array): Promise<void> {
  await write(path, data);
  await write(`${LOCAL}/${path}`, data);
}

async function writeMeshes(): Promise<number> {
  let triangles = 0;
  const packed: { key: string; bytes: Buffer }[] = [];
  for (const structure of body) {
    const { key, beats, paired } = structure;
    const mesh = place(createStructureMesh(structure), structure);
    triangles += (mesh.indices.length / 3) * (paired ? 2 : 1);
    const id = `${MODEL}/geometry/${key}`;
    const bytes = structure.layout === 'plain' ? writePlain(id, mesh) : writeQuantized(id, mesh);
    if (structure.layout === 'draco') await write(`draco/${id}`, await writeDraco(id, mesh));
    packed.push({ key, bytes });
    await write(`assets/${id}`, bytes);
    if (!beats) continue;
    const amounts = beats > 0 ? BEAT.ventricles : BEAT.atria;
    const targets = amounts.map((amount) => shrink(mesh, Math.abs(beats) * amount));
    const morph = writeMorph(`${MODEL}/morphs/${key}_Beat`, BEAT.keys, targets);
    await write(`assets/${MODEL}/morphs/${key}_Beat`, morph);
    await write(`${LOCAL}/assets/${MODEL}/${key}_Beat.qva`, morph);
  }
  await writeBlock(packed);
  return triangles;
}

function createStructureMesh({ shape, cell, regions }: Structure): Mesh {
  return regions ? createRegions(shape, cell, regions) : createMesh(shape, cell);
}

/** All meshes in one file, for those who read without a server. */
async function writeBlock(meshes: { key: string; bytes: Buffer }[]): Promise<void> {
  let offset = 0;
  const index: Record<string, object> = {};
  for (const { key, bytes } of meshes) {
    index[`${MODEL}/${key}`] = { block: 'block_0', offlen: [offset, bytes.length] };
    offset += bytes.length;
  }
  const block = Buffer.concat(meshes.map(({ bytes }) => bytes));
  for (const moduleId of [BODY_MODULE, HEART_MODULE]) {
    const folder = `${LOCAL}/blocks/geometry/modules/${moduleId}`;
    await write(`${folder}/index.json`, JSON.stringify(index));
    await write(`${folder}/block_0`, block);
    await write(`${LOCAL}/transforms/modules/${moduleId}.json`, '{}');
  }
}

/** Into the engine's space, with texture coordinates where a picture lies on the surface: its strands run upwards. */
function place(mesh: Mesh, { material }: Structure): MeshWithUV {
  const count = mesh.positions.length / 3;
  const positions = new Float32Array(mesh.positions.length);
  const uv = new Float32Array(2 * count);
  for (let i = 0; i < count; i++) {
    const [x, y, z] = mesh.positions.subarray(3 * i, 3 * i + 3);
    positions.set(toEngine([x, y, z]), 3 * i);
    uv.set([(0.8 * x + 0.6 * z) / 5, y / 16], 2 * i);
  }
  return { ...mesh, positions, ...(TEXTURED.includes(material) && { uv }) };
}

function shrink(mesh: Mesh, amount: number): Mesh {
  const center = toEngine(HEART_CENTER);
  const positions = mesh.positions.map((value, i) => value + amount * (center[i % 3] - value));
  return { ...mesh, positions };
}

async function writeSurfaces(): Promise<void> {
  for (const [name, material] of Object.entries(createMaterials())) {
    await write(`assets/${MODEL}/materials/${surfaceName(name)}`, JSON.stringify(material));
    await write(
      `${LOCAL}/assets/${MODEL}/${surfaceName(name)}.qva`,
      JSON.stringify({ asset: material }),
    );
  }
  for (const [name, picture] of Object.entries(createTextures())) {
    for (const material of TEXTURED) {
      await writeContent(
        `content/states/${MODEL}/materials/${surfaceName(material)}/${name}`,
        picture,
      );
    }
  }
  for (const [name, picture] of Object.entries(createBloodCells())) {
    await writeContent(`content/states/${MODEL}/particles/${name}`, picture);
  }
  for (const [tenths, picture] of createShadows().entries()) {
    await writeContent(`assets/images/blur/blur_${tenths}.png`, picture);
  }
}

async function writeModules(): Promise<void> {
  await writeContent(`content/modules/${BODY_MODULE}`, JSON.stringify(createBodyModule()));
  const heart = JSON.stringify(createHeartModule());
  // The engine and the app name a story with and without its suffix.
  await writeContent(`content/modules/${HEART_MODULE}`, heart);
  await writeContent(`content/modules/${HEART_MODULE}.json`, heart);
  const tweens = JSON.stringify(createTweens());
  await writeContent(`content/states/${MODEL}/animations/heartStory/manifest`, tweens);
}

await generate();
