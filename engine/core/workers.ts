/** Starts the engine's background workers. */
export const workers = {
  /** The folder that holds the worker scripts. */
  path: '',

  setPath(path: string): void {
    workers.path = path;
  },

  loadWorker(name: string): Worker {
    return new Worker(`${workers.path}/${name}`);
  },
};
