import { fork, type ChildProcess } from 'node:child_process';
import { availableParallelism } from 'node:os';
import { fileURLToPath } from 'node:url';
import type { Mesh } from '../formats/quantize';
import type { Structure } from '../structure';
import type { SurfaceCells } from './surface';

/** A structure of the body, by its place: its mesh is wanted, or first what a slice of its surface passes through. */
export interface MeshTask {
  index: number;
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
export async function createMeshes(body: Structure[]): Promise<Mesh[]> {
  const workers = new MeshWorkers();
  const meshes: Mesh[] = [];
  // What takes longest comes first.
  const order = body.map((_, index) => index).sort((a, b) => getSize(body[b]) - getSize(body[a]));
  await Promise.all(
    order.map(async (index) => {
      const isLarge = getSize(body[index]) > LARGE;
      const cells = isLarge ? await searchSlices(workers, index) : undefined;
      meshes[index] = await workers.run<Mesh>({ index, cells });
    }),
  );
  workers.end();
  return meshes;
}

function searchSlices(workers: MeshWorkers, index: number): Promise<SurfaceCells[]> {
  const tasks = Array.from({ length: SLICES }, (_, slice) => ({ index, slice, slices: SLICES }));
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
