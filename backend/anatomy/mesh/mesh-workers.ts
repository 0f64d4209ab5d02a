import { fork, type ChildProcess } from 'node:child_process';
import { availableParallelism } from 'node:os';
import { fileURLToPath } from 'node:url';
import type { Mesh } from '../formats/quantize';
import type { Shape } from '../shapes';
import type { Structure } from '../structure';
import type { SurfaceCells } from './surface';

/**
 * Structures of the body that share a shape, by their places: their meshes are wanted, or first what a slice of the
 * shape's surface passes through.
 */
export interface MeshTask {
  indices: number[];
  slice?: number;
  slices?: number;
  cells?: SurfaceCells[];
}

const WORKER = fileURLToPath(new URL('./mesh-worker.ts', import.meta.url));
const MOST_WORKERS = 8;
/** Cells in the box of a structure above which it is searched in slices. */
const LARGE = 3_000_000;
const SLICES = 12;

/** Makes the meshes of all structures, several at a time. The result is in the body's order. */
export async function createBodyMeshes(body: Structure[]): Promise<Mesh[]> {
  const workers = new MeshWorkers();
  const meshes: Mesh[] = [];
  const sharers = new Map<Shape, number[]>();
  for (const [index, { shape }] of body.entries()) {
    sharers.set(shape, [...(sharers.get(shape) ?? []), index]);
  }
  const size = ([first]: number[]) => getSize(body[first]);
  // What takes longest comes first.
  const order = [...sharers.values()].sort((a, b) => size(b) - size(a));
  await Promise.all(
    order.map(async (indices) => {
      const cells = size(indices) > LARGE ? await searchSlices(workers, indices) : undefined;
      const made = await workers.run<Mesh[]>({ indices, cells });
      for (const [place, index] of indices.entries()) meshes[index] = made[place];
    }),
  );
  workers.end();
  return meshes;
}

function searchSlices(workers: MeshWorkers, indices: number[]): Promise<SurfaceCells[]> {
  const tasks = Array.from({ length: SLICES }, (_, slice) => ({ indices, slice, slices: SLICES }));
  return Promise.all(tasks.map((task) => workers.run<SurfaceCells>(task)));
}

function getSize({ shape, cell }: Structure): number {
  const { min, max } = shape.box;
  return [0, 1, 2].reduce((size, axis) => (size * (max[axis] - min[axis])) / cell, 1);
}

/** Processes that each take one task at a time. */
class MeshWorkers {
  private readonly idle: ChildProcess[];
  private readonly waiting: ((worker: ChildProcess) => void)[] = [];

  constructor() {
    const count = Math.min(availableParallelism(), MOST_WORKERS);
    this.idle = Array.from({ length: count }, () => fork(WORKER, { serialization: 'advanced' }));
  }

  async run<Result>(task: MeshTask): Promise<Result> {
    const worker =
      this.idle.pop() ?? (await new Promise<ChildProcess>((take) => this.waiting.push(take)));
    const result = await new Promise<Result>((resolve, reject) => {
      const fail = () => reject(new Error('A mesh could not be made'));
      worker.once('exit', fail);
      worker.once('message', (message) => {
        worker.off('exit', fail);
        resolve(message as Result);
      });
      worker.send(task);
    });
    const next = this.waiting.shift();
    if (next) next(worker);
    else this.idle.push(worker);
    return result;
  }

  end(): void {
    for (const worker of this.idle) worker.disconnect();
  }
}
