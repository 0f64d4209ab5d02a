/*
 * Runs whole scenes on a real canvas and checks how the engine shares states, compiles, draws,
 * recovers from failing callbacks and cleans up. Most tests change the scene, render, and then
 * look at pixels, at the display's objects or at spies on the nodes. A spy is set after a first
 * render where only the later compilation should count.
 */
import { Plexora } from '../plexora';
import { Plexora_error } from './errors';
import { Plexora_events } from './library-events';
import { createTestScene, expectPixel, material, quad } from '../display/test-scene';
import type { Material } from '../nodes/material';
import type { Properties } from '../nodes/properties';

describe('scene engine', () => {
  it('shares a core among those who name it, for as long as one of them lives', () => {
    const scene = createTestScene();
    const config = { type: 'material', coreId: 'skin' };
    const [first, second] = [scene.addNode(config)!, scene.addNode({ ...config })!] as Material[];
    expect(second.core).toBe(first.core);
    first.destroy();
    // A destroyed node gives its core back when the engine empties its queue at the end of a
    // compilation. Forcing the frame makes sure that this happens.
    scene.render({ force: true });
    expect(scene.engine.hasCore('material', 'skin')).toBe(second.core);
    second.destroy();
    scene.render({ force: true });
    expect(scene.engine.hasCore('material', 'skin')).toBeUndefined();
  });

  it('shows a change of a shared state wherever it holds', () => {
    const scene = createTestScene();
    const [first] = [{ right: 0 }, { left: 0 }].map((place) =>
      scene.addNode({ type: 'properties', coreId: 'look', nodes: [quad(place)] }),
    ) as Properties[];
    scene.render();
    // Only the first node is told, yet both halves of the picture must turn red, since the two
    // share one core.
    first.setProperties({ colorModifiers: [{ applyTo: 'tintColor', value: [1, 0, 0] }] });
    for (const x of [-0.5, 0.5]) expectPixel(scene, x, 0, [255, 0, 0, 255]);
  });

  it('takes any word as an id', () => {
    const scene = createTestScene();
    // Every ordinary object inherits a property of this name, so a lookup in a plain object would
    // find something that nobody has put there.
    const config = { type: 'material', id: 'constructor', coreId: 'constructor' };
    const node = scene.addNode(config) as Material;
    expect(node.core).toMatchObject({ coreId: 'constructor', useCount: 1 });
    node.destroy();
    // The tasks of a node are taken off the count as soon as it is destroyed, without waiting for
    // a frame.
    expect(scene.getStatus().numTasks).toBe(0);
  });

  it('restores every core, also those whose id another has taken', () => {
    const { _coreFactory: factory } = createTestScene().engine;
    const cores = [factory.getCore('texture', ''), factory.getCore('texture', '')];
    // Each core gets a mock of its own, so that one restored twice can't make up for one left out.
    for (const core of cores) core.webglRestored = vi.fn();
    factory.webglRestored();
    for (const core of cores) expect(core.webglRestored).toHaveBeenCalledOnce();
  });

  it('draws its passes one after the other, and nothing when nothing has changed', () => {
    const scene = createTestScene({}, { numPasses: 3 });
    scene.addNode(quad());
    const passes: string[] = [];
    for (const topic of ['rendering', 'rendered']) {
      // The engine reuses its event objects, so the pass is written down at once. Events kept for
      // later would all show the last pass.
      scene.on(topic, ({ pass }: { pass: number }) => passes.push(`${topic} ${pass}`));
    }
    expect(scene.render()).toBe(true);
    expect(passes).toEqual([0, 1, 2].flatMap((pass) => [`rendering ${pass}`, `rendered ${pass}`]));
    passes.length = 0;
    expect(scene.render()).toBe(false);
    expect(passes).toEqual([]);
  });

  it('draws anew for people who come back to the page', () => {
    const scene = createTestScene();
    // The first frame uses up what creating the scene has marked, so that only the event can be
    // the reason for the last one.
    scene.render();
    expect(scene.render()).toBe(false);
    window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }));
    expect(scene.render()).toBe(true);
  });

  it('keeps the old picture while compiling is paused', () => {
    const scene = createTestScene();
    const node = scene.addNode(material(1, 0, 0, 1, quad()))!;
    expectPixel(scene, 0, 0, [255, 0, 0, 255]);
    scene.pauseCompilation();
    // The green quad lies in front of the red one, so the pixel tells whether it has been
    // compiled.
    scene.addNode(material(0, 1, 0, 1, quad({ z: 5 })));
    expectPixel(scene, 0, 0, [255, 0, 0, 255]);
    // Resuming marks nothing itself. The change made during the pause is still marked, and the
    // next frame compiles it.
    scene.resumeCompilation();
    expectPixel(scene, 0, 0, [0, 255, 0, 255]);
    expect(scene.engine.findNode(node.id)).toBe(node);
  });

  it('compiles only the branch that has changed', () => {
    const scene = createTestScene();
    const [changed, other] = [material(1, 0, 0, 1, quad()), material(0, 1, 0, 1, quad())].map(
      (config) => scene.addNode(config) as Material,
    );
    scene.render();
    const compiled = [changed, other].map((node) => vi.spyOn(node, '_compile'));
    changed.addNode(quad());
    scene.render();
    // The new child marks its parent's branch, and the scene above is only passed through, so the
    // sibling isn't compiled.
    expect(compiled.map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  });

  it('builds all else when a callback fails, and nothing that a callback has taken away', () => {
    const scene = createTestScene();
    // Fails only the first time, so that the second frame can succeed.
    const failOnce = vi.fn().mockImplementationOnce(() => {
      throw new Error('not now');
    });
    scene.addNode(quad({ right: 0 }, { onObjectCreate: failOnce }));
    const group = scene.addNode()!;
    // Takes the whole group out while its first quad is being created. Neither that quad nor the
    // second one, which is still to come, may leave an object behind.
    const takeAway = () => group.disconnect();
    group.addNode(quad({ left: 0, bottom: 0 }, { onObjectCreate: takeAway, id: 'first' }));
    group.addNode(quad({ left: 0, bottom: 0, z: 1 }, { id: 'second' }));
    scene.addNode(material(0, 1, 0, 1, quad({ left: 0, top: 0 })));
    expect(() => scene.render()).toThrow('not now');
    // The error came out of the compilation, before anything was drawn, so the objects built by
    // then still wait for their frame.
    expect(scene.render()).toBe(true);
    const { _objects: objects, fresnel, material: current } = scene.engine.display;
    expect([objects['first'], objects['second']]).toEqual([undefined, undefined]);
    expect([fresnel.empty, current.coreId]).toEqual([true, null]);
    // Of four quads two are left: the one whose callback failed and the green one that came after
    // the group.
    expect(Object.keys(objects)).toHaveLength(2);
  });

  it('compiles also after a listener has failed, and not what one has removed', () => {
    const scene = createTestScene();
    const { SCENE_COMPILING, OBJECT_COMPILING } = Plexora_events;
    const listen = (type: number, listener: () => void) => {
      const handle = Plexora_events.addListener(type, () => {
        // Removed before it runs: these events belong to the library, and a listener that throws
        // would otherwise stay and fail every later compilation.
        Plexora_events.removeListener(handle);
        listener();
      });
    };
    const node = scene.addNode(material(1, 0, 0, 1, quad()))!;
    listen(SCENE_COMPILING, () => {
      throw new Error('not now');
    });
    expect(() => scene.render()).toThrow('not now');
    // The scene is still marked as changed, because the event is fired before the marks are
    // cleared. So this frame compiles what the failed one didn't.
    expectPixel(scene, 0, 0, [255, 0, 0, 255]);
    scene.setFogEnabled(true);
    listen(OBJECT_COMPILING, () => node.disconnect());
    expectPixel(scene, 0, 0, [0, 0, 0, 0]);
  });

  it('builds nothing more once it is destroyed', () => {
    const scene = createTestScene();
    scene.addNode(quad());
    // Destroys the scene between the event and the compilation of the same pass, which then has to
    // do nothing.
    scene.on('rendering', () => scene.destroy());
    scene.render();
    expect(scene.engine.display._objects).toEqual({});
  });

  it('lets go of all it has when it is destroyed', () => {
    const scene = Plexora.createScene({})!;
    const canvas = scene.getCanvas()!;
    scene.createReflection('hall', { src: [] });
    const { reflections } = scene.engine.display.reflections;
    scene.destroy();
    expect([canvas.isConnected, Object.keys(reflections)]).toEqual([false, []]);
    // dispatchEvent returns false when a listener prevents the default, as the engine's own does
    // while it lives. True therefore shows that this listener is gone.
    expect(canvas.dispatchEvent(new Event('webglcontextlost', { cancelable: true }))).toBe(true);
  });

  it('keeps nothing on the GPU when it is destroyed', () => {
    // Holds each GPU object from its creation to its deletion. What is left at the end has leaked.
    const held = new Set<unknown>();
    const scene = createTestScene();
    const gl = scene.getGL() as any;
    const { emptyTexture, farTexture } = scene.engine.display;
    // These two textures were made with the scene, before the functions below are wrapped, so they
    // are entered by hand.
    for (const { texture } of [emptyTexture, farTexture]) held.add(texture);
    for (const kind of ['Buffer', 'Texture', 'Program', 'Shader', 'Framebuffer', 'Renderbuffer']) {
      const [create, remove] = [gl[`create${kind}`], gl[`delete${kind}`]];
      gl[`create${kind}`] = (...args: unknown[]) => {
        const object = create.apply(gl, args);
        held.add(object);
        return object;
      };
      gl[`delete${kind}`] = (object: unknown) => {
        held.delete(object);
        remove.call(gl, object);
      };
    }
    scene.addNode(quad());
    // Transparency, a post-process and a pick are added so that more than the plain drawing has to
    // be cleaned up.
    scene.setTransparencyMode(Plexora.TRANSPARENCY_FLAGS.WEIGHTED_OIT);
    scene.createPostProcessType('plain', 'void main() { gl_FragColor = vec4(1.0); }');
    scene.postProcessFinal([{ id: 'plain', type: 'plain' }]);
    scene.render();
    scene.pick(32, 32);
    // Without this the test would also pass if the wrappers had caught nothing.
    expect(held.size).toBeGreaterThan(10);
    scene.destroy();
    // A frame asked for after the end must not create anything anew.
    scene.render();
    expect(held.size).toBe(0);
  });

  it('gives back the id of a node that found no place', () => {
    const scene = createTestScene();
    vi.spyOn(Plexora_error, 'fatalError').mockReturnValue();
    expect(scene.insertNode({ id: 'lost' }, -1)).toBeNull();
    // The id has to be free at once, with no frame in between.
    expect(scene.findNode('lost')).toBeUndefined();
  });

  it('compiles with the next change what a failure has kept it from', () => {
    const scene = createTestScene();
    const [first, second] = [scene.addNode()!, scene.addNode()!];
    scene.render();
    first.preCompile = () => {
      throw new Error('not now');
    };
    scene.setFogEnabled(true);
    expect(() => scene.render()).toThrow('not now');
    first.preCompile = undefined;
    // Set only after the failed frame, so it counts just the compilation that follows.
    const compile = vi.spyOn(second, '_compile');
    // This marks the first node's branch alone. The second compiles too only because the failure
    // has left the whole scene marked.
    first.addNode();
    scene.render();
    expect(compile).toHaveBeenCalledOnce();
  });
});
