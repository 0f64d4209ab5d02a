/*
 * Runs the effect pipelines against a started engine in two ways. The first group spies on what
 * the scene is handed and compares each stage as a short text of name, source and target. The
 * second draws a surface that ends in the middle of the picture and reads pixels back, so that
 * blur shows as coverage falling off towards that edge. Both share one engine and one table of
 * effects, so each test parses its own entries and an empty list is parsed after it.
 */
import { Orvex } from '../orvex';
import type { PostProcessStageConfig } from '../../render/types';
import { startEngine } from '../start-for-tests';
import type { PipelineBuilder, PostEffect, PostprocessEntry } from './postprocess';

const { log, renderer, scene } = Orvex;
const { camera, postprocess } = renderer;

/** An effect of one stage behind the opaque objects, which reads the picture or only adds to it. */
function createOpaqueEffect(readsPicture: boolean): PostEffect {
  return {
    init: () => {},
    configure: () => {},
    // Asking for the pair also moves it on, so a stage added after this one reads what this one
    // wrote.
    addStage(builder: PipelineBuilder): void {
      const { read, write } = builder.getIOFramebuffers('opaque');
      const uColorBuffer = { framebuffer: read, target: 'color' } as const;
      const stage: PostProcessStageConfig = { type: 'blit', id: 'opaque', framebuffer: write };
      // Without textures, build finds no use of the main framebuffer and can send the stage
      // straight there, as the last row of the table expects.
      if (readsPicture) stage.textures = { uColorBuffer };
      builder.opaquePipeline.push(stage);
    },
  };
}

/**
 * The source may be bound under either name. With neither it reads as undefined, and a stage that
 * ends on the screen has false as its target.
 */
const describeStage = ({ id, textures = {}, framebuffer }: PostProcessStageConfig) => {
  const { uTexture, uColorBuffer } = textures as Record<string, { framebuffer: string }>;
  return `${id}: ${(uTexture ?? uColorBuffer)?.framebuffer} > ${framebuffer}`;
};

beforeAll(() => {
  startEngine();
  // parse looks effects up by name at each call, so more can join the shared table once the engine
  // runs.
  Object.assign(postprocess.effects, {
    onPicture: createOpaqueEffect(true),
    besidesPicture: createOpaqueEffect(false),
  });
});
beforeEach(() => void vi.spyOn(log, 'error').mockReturnValue());
afterEach(() => {
  postprocess.parse([]);
  vi.restoreAllMocks();
});

describe('pipelines', () => {
  // With dof twice, the targets alternate between the two colour buffers: COLOR1, COLOR2, COLOR1.
  // Then build turns the last one into false, the screen.
  it.each<{ effects: string[]; opaque?: string[]; final?: string[] }>([
    { effects: [] },
    {
      effects: ['dof'],
      final: ['dofHorizontal: __MAIN > __QVS_COLOR1', 'dofVertical: __QVS_COLOR1 > false'],
    },
    {
      effects: ['dof', 'gammaCorrect'],
      final: [
        'dofHorizontal: __MAIN > __QVS_COLOR1',
        'dofVertical: __QVS_COLOR1 > __QVS_COLOR2',
        'gammaCorrect: __QVS_COLOR2 > false',
      ],
    },
    {
      effects: ['dof', 'dof'],
      final: [
        'dofHorizontal: __MAIN > __QVS_COLOR1',
        'dofVertical: __QVS_COLOR1 > __QVS_COLOR2',
        'dofHorizontal: __QVS_COLOR2 > __QVS_COLOR1',
        'dofVertical: __QVS_COLOR1 > false',
      ],
    },
    {
      effects: ['onPicture'],
      opaque: ['opaque: __MAIN > __QVS_COLOR1', 'blitOpaqueToMain: __QVS_COLOR1 > __MAIN'],
      final: ['blitToScreen: __MAIN > false'],
    },
    {
      effects: ['groundShadow', 'constructor', 'besidesPicture'],
      opaque: ['opaque: undefined > __MAIN'],
      final: ['blitToScreen: __MAIN > false'],
    },
  ])('are built from $effects, again after a pause', ({ effects, opaque, final }) => {
    const node = renderer.getScene();
    const postProcessOpaque = vi.spyOn(node, 'postProcessOpaque');
    const postProcessFinal = vi.spyOn(node, 'postProcessFinal');
    // Only the last call counts, as parse first clears both pipelines with a call without stages.
    // Left out, an argument stands for that cleared state.
    const expectPipelines = (opaqueStages?: string[], finalStages?: string[]) => {
      expect(postProcessOpaque.mock.lastCall?.[0]?.map(describeStage)).toEqual(opaqueStages);
      expect(postProcessFinal.mock.lastCall?.[0]?.map(describeStage)).toEqual(finalStages);
    };
    postprocess.parse(effects.map((effect) => ({ effect })));
    expectPipelines(opaque, final);
    postprocess.disable();
    expectPipelines();
    postprocess.enable();
    expectPipelines(opaque, final);
  });

  it('leave out effects that nobody knows', () => {
    // Every plain object inherits a constructor, so only a check for own properties turns this
    // name down.
    postprocess.parse([{ effect: 'groundShadow' }, { effect: 'constructor' }]);
    expect(vi.mocked(log.error).mock.calls).toEqual([
      ['Unknown postprocess effect: ', 'groundShadow'],
      ['Unknown postprocess effect: ', 'constructor'],
    ]);
  });
});

describe('depth of field', () => {
  /** How much of the picture's middle row, or column, a surface in its first half covers. */
  function readLine(isColumn: boolean): number[] {
    // Steps through 64 pixel centres while the other coordinate stays at 16, inside the quarter
    // that the surface covers. The edge falls between entries 31 and 32.
    const entries = Array.from({ length: 64 }, (_, i) => {
      const place = i + 0.5;
      return { x: isColumn ? 16 : place, y: isColumn ? place : 16, r: 0, g: 0, b: 0, a: 0 };
    });
    // Fills in the colours of the entries themselves.
    renderer.getScene().readPixels(entries, entries.length);
    return entries.map(({ a }) => a / 255);
  }

  // Seen from the front, x runs to the left. The surface lies 100 away, in the upper left quarter of the picture.
  beforeAll(() => {
    // One corner is the origin, which the camera looks at, so two edges run through the middle of
    // the picture.
    const positions = [0, 0, 0, 999, 0, 0, 999, 999, 0, 0, 999, 0];
    renderer.getScene().addNode({
      type: 'properties',
      properties: { backfaces: true },
      nodes: [
        {
          type: 'material',
          emit: 1,
          nodes: [{ type: 'geometry', positions, indices: [0, 1, 2, 0, 2, 3] }],
        },
      ],
    });
  });
  beforeEach(() => {
    const box = { xmin: -9, ymin: -9, zmin: -9, xmax: 9, ymax: 9, zmax: 9 };
    vi.spyOn(scene, 'getBoundary').mockReturnValue(box);
    camera.setLookAt({ eye: { x: 0, y: 0, z: -100 }, look: { x: 0, y: 0, z: 0 } });
    renderer.prepareFrame();
  });

  // By default the focus reaches from 90 to 130, so a distance of 100 is sharp. With blur 0.5, 10
  // outside the range gives 5 pixels. In the last row it is 90 outside, but the radius expected is
  // 20, not 45.
  it.each<{ entry: Partial<PostprocessEntry>; radius: number }>([
    { entry: {}, radius: 0 },
    { entry: { focusStart: 110, blur: 0.5 }, radius: 5 },
    { entry: { focusStart: 0, focusEnd: 90, blur: 0.5 }, radius: 5 },
    { entry: { focusStart: 0, focusEnd: 10, blur: 0.5 }, radius: 20 },
  ])('blurs by $radius pixels with $entry', ({ entry, radius }) => {
    postprocess.parse([{ effect: 'dof', ...entry }]);
    for (const isColumn of [false, true]) {
      const line = readLine(isColumn);
      // Radius 5 gives 29.5: entry 27 must still be full, and entry 31 must have lost some. Radius
      // 20 gives 22, and entries 20 and 23.
      const sharp = 32 - radius / 2;
      expect(line[Math.floor(sharp) - 2]).toBeCloseTo(1);
      if (radius) expect(line[Math.ceil(sharp) + 1]).toBeLessThan(0.95);
      // The last pixel of the surface takes in as much of what is behind.
      expect(Math.abs(line[31] - (radius ? 0.5 : 1))).toBeLessThan(0.1);
      // The blur must not spill over the edge: the first pixel beyond it stays empty.
      expect(line[32]).toBe(0);
    }
  });

  it('changes while it runs, and fills in what its entry leaves out', () => {
    const entry = { effect: 'dof', blur: 0.5 };
    postprocess.parse([entry]);
    // The defaults are written into the caller's own entry.
    expect(entry).toEqual({ effect: 'dof', focusStart: 90, focusEnd: 130, blur: 0.5 });
    expect(readLine(false)[31]).toBeCloseTo(1);
    const { dof } = postprocess.effects as unknown as {
      dof: { setFocusStart(distance: number): void };
    };
    // Now 100 lies in front of the focus, without another parse.
    dof.setFocusStart(110);
    expect(readLine(false)[31]).toBeLessThan(0.7);
  });
});
