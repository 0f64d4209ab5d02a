import { fork } from 'node:child_process';
import { availableParallelism } from 'node:os';
import { fileURLToPath } from 'node:url';
import type { Mesh } from '../formats/quantize';
import type { Structure } from '../structure';

const WORKER = fileURLToPath(new URL('./mesh-worker.ts', import.meta.url));
const MOST_WORKERS = 8;

/** Nets all structures of the body, several at a time. The result is in the body's order. */
export async function createMeshes(body: Structure[]): Promise<Mesh[]> {
  const meshes: Mesh[] = [];
  // What takes longest comes first.
  const waiting = body.map((_, index) => index).sort((a, b) => getSize(body[b]) - getSize(body[a]));
  const count = Math.min(availableParallelism(), MOST_WORKERS);
  await Promise.all(
    Array.from(
      { length: count },
      () =>
        new Promise<void>((resolve, reject) => {
          const worker = fork(WORKER, { serialization: 'advanced' });
          const giveWork = () => {
            const index = waiting.shift();
            if (index === undefined) worker.disconnect();
            else worker.send(index);
          };
          worker.on('message', ([index, mesh]: [number, Mesh]) => {
            meshes[index] = mesh;
            giveWork();
          });
          worker.on('error', reject);
          worker.on('exit', (code) =>
            code ? reject(new Error('A mesh could not be made')) : resolve(),
          );
          giveWork();
        }),
    ),
  );
  return meshes;
}

function getSize({ shape, cell }: Structure): number {
  const { min, max } = shape.box;
  return [0, 1, 2].reduce((size, axis) => (size * (max[axis] - min[axis])) / cell, 1);
}
