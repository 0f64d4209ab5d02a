import { contentPaths } from '../backend/content-paths';
import { startEngine, type EngineFrame } from './engine-frame';
import { median, type Figure } from './measure';

const BODY = 'production/maleAdult/maleAdult_standard.json';
const ASSETS = ['tweens', 'reflections', 'lights', 'geometry', 'material', 'transform', 'morph'];
const ROUNDS = 7;
/** The longest that a frame may wait for a decoding step, in milliseconds. */
const LONGEST_STEP = 50;

/** The whole sample body, from the stand-in server. */
export async function measure(): Promise<Figure[]> {
  const loads: number[] = [];
  const fetches: number[] = [];
  let longestStep = 0;
  for (let round = 0; round < ROUNDS; round++) {
    const engine = await startEngine();
    const files = watchFiles(engine);
    const steps = timeDecoding(engine);
    const start = performance.now();
    await loadBody(engine);
    loads.push(performance.now() - start);
    longestStep = Math.max(longestStep, ...steps);
    const addresses = files();
    engine.remove();
    fetches.push(await fetchPlainly(addresses));
  }
  return [
    {
      name: 'Loading the body, to plain requests for the same files',
      measured: median(loads) / median(fetches),
      bound: 2,
    },
    {
      name: 'Longest decoding step, to 50 ms',
      measured: longestStep / LONGEST_STEP,
      bound: 1,
    },
  ];
}

/**
 * From the request for the module until its last object has gone to the graphics card. What a card then does at once,
 * this browser's software takes a second for: it makes machine code of the shaders.
 */
async function loadBody({ Orvex }: EngineFrame): Promise<void> {
  const { modules, renderer } = Orvex;
  await new Promise<void>((resolve) => modules.fetch(BODY, resolve));
  await new Promise<void>((resolve) => modules.create(BODY, modules.moduleData[BODY], resolve));
  await new Promise<void>((resolve) => modules.activate(BODY, 0, {}, resolve));
  const { rootObjects } = modules.modules[BODY];
  await new Promise<void>((resolve) => modules.load(BODY, rootObjects, ASSETS, resolve));
  renderer.forceRenderFrame();
}

/** Afterwards it tells the addresses of all files that the engine has asked for, over HTTP or its socket. */
function watchFiles({ Orvex, window }: EngineFrame): () => string[] {
  const ids: string[] = [];
  const { socket } = Orvex.assets.server;
  const send = socket!.send.bind(socket);
  socket!.send = (text: string) => {
    ids.push(...(JSON.parse(text).assets ?? []));
    send(text);
  };
  window.performance.clearResourceTimings();
  return () => [
    ...window.performance.getEntriesByType('resource').map(({ name }) => name),
    ...ids.map((id) => `/${contentPaths.asset(id).split('/').map(encodeURIComponent).join('/')}`),
  ];
}

/** Notes how long each asset takes to read. */
function timeDecoding({ Orvex }: EngineFrame): number[] {
  const times: number[] = [];
  const { geometries, materials, morphs } = Orvex.assets;
  for (const reader of [geometries, materials, morphs] as {
    parseAsset: (...args: any[]) => void;
  }[]) {
    const { parseAsset } = reader;
    reader.parseAsset = (...args) => {
      const start = performance.now();
      parseAsset(...args);
      times.push(performance.now() - start);
    };
  }
  return times;
}

async function fetchPlainly(addresses: string[]): Promise<number> {
  const start = performance.now();
  await Promise.all(
    addresses.map(async (address) => {
      const response = await fetch(address, { cache: 'no-store' });
      if (!response.ok) throw new Error(`${response.status}: ${address}`);
      await response.arrayBuffer();
    }),
  );
  return performance.now() - start;
}
