/*
 * Drives real meshes through a running engine and reads back a pixel, a box or a node, to pin down
 * when the inside of a mesh is drawn and how materials, morphs and geometries act on it as they
 * come and go. The engine starts once, so the tests share one scene, camera, clip and asset
 * library. Objects are destroyed after each test, but a test that changes the clip, the solid
 * setting or the camera has to put it back itself.
 */
import { files } from '../assets/test-files';
import { Orvex } from '../orvex';
import { startEngine } from '../start-for-tests';
import { createCube } from './cube-for-tests';
import type { MaterialFlags } from './renderable';
import type { SceneObject } from './scene-object';

const { assets, renderer, scene } = Orvex;
const { camera } = renderer;

const RED = { r: 1, g: 0, b: 0 };

/** From the middle of the cube, which shows its inside there. */
function readPixel(): number[] {
  for (let frame = 0; frame < 2; frame++) renderer.prepareFrame();
  // The reading is written into this object. Red and alpha are enough, since the materials and cut
  // faces here are red; zero for both means that nothing was drawn.
  const pixel = { x: 32, y: 32, r: 0, g: 0, b: 0, a: 0 };
  renderer.getScene().readPixels([pixel], 1);
  return [pixel.r, pixel.a];
}

function wear(cube: SceneObject, flags: MaterialFlags): void {
  const material = { baseColor: { r: 0, g: 0, b: 0 }, emitColor: RED, emit: 1 };
  // The same id serves for each set of flags, so the earlier material goes first.
  assets.materials.destroyAsset('flagged');
  assets.materials.createMaterial('flagged', { material, flags: { flags } }, () => {});
  // Flags reach the mesh through compileMaterial, which returns early if the library lacks the id,
  // so the material has to be created before this call.
  cube.renderables[0].setMaterial('flagged');
}

beforeAll(() => {
  startEngine();
  camera.setLookAt({ eye: { x: 0, y: 0, z: -1 }, look: { x: 0, y: 0, z: 0 } });
});
afterEach(() => scene.graph.destroySubtree(scene.rootObjects));

describe('a mesh', () => {
  it('shows its inside where its material says so, and only while it is opaque', () => {
    // The cube reaches from -1 to 1, so scaled by 10 it encloses the eye at z = -1, which then
    // faces only the inside.
    const cube = createCube('cube', { scale: { x: 10, y: 10, z: 10 } });
    expect(readPixel()).toEqual([0, 0]);
    wear(cube, { backfaces: true });
    expect(readPixel()).toEqual([255, 255]);
    // The material still wants its inside shown, but the getter for backfaces refuses it for
    // anything glassy.
    cube.setOpacity(0.5);
    expect(readPixel()).toEqual([0, 0]);
    cube.setOpacity(false);
    wear(cube, { frontface: 'cw' });
    expect(readPixel()).toEqual([255, 255]);
  });

  it('shows its inside where it is cut open, whatever it went through before', () => {
    scene.enableSolidObjects = true;
    const cube = createCube('cube', { scale: { x: 10, y: 10, z: 10 }, capColor: RED });
    const boundary = { xmin: -10, ymin: -10, zmin: -10, xmax: 10, ymax: 10, zmax: 10 };
    // Half of the way from -10 to 10 is 0, so the cut goes through the middle of the cube.
    const cut = { clipId: renderer.clip.FRONT, enabled: true, progress: 0.5, boundary };
    const expectFilled = () => {
      // Only the second reading counts, by which time four frames have been prepared since the
      // last change.
      const [red, alpha] = [readPixel(), readPixel()][1];
      // The cut has a grain.
      expect(red).toBeGreaterThan(215);
      expect(alpha).toBe(255);
    };
    renderer.clip.setClip({ ...cut, fade: false });
    expectFilled();
    cube.setXRay(true);
    // Draws in the changed state, so that the way back is a real transition and not two settings
    // within one frame.
    readPixel();
    cube.setXRay(false);
    expectFilled();
    cube.setOpacity(0.5);
    readPixel();
    cube.setOpacity(1);
    expectFilled();
    renderer.clip.setClip({ ...cut, fade: true, fadeDistance: 1 });
    readPixel();
    renderer.clip.setClip({ ...cut, fade: false });
    expectFilled();
    // Ends with the material's wish at false, which must not matter: the getter asks whether the
    // object is cut open first.
    cube.setBackfaces(true);
    cube.setBackfaces(false);
    expectFilled();
    // The clip and the solid setting outlive the cube, so destroying the objects wouldn't undo
    // them.
    renderer.clip.reset();
    scene.enableSolidObjects = undefined;
  });

  it.each([
    ['whole before a soft one', 0.25, 255],
    ['half where a soft one has half faded it', 0.75, 128],
    ['no more behind a soft one', 1, 0],
  ])('fills its cut %s', (_, progress, expected) => {
    scene.enableSolidObjects = true;
    createCube('cube', { scale: { x: 10, y: 10, z: 10 }, capColor: RED });
    const boundary = { xmin: -10, ymin: -10, zmin: -10, xmax: 10, ymax: 10, zmax: 10 };
    const { clip } = renderer;
    const cut = { enabled: true, boundary };
    clip.setClip({ ...cut, clipId: clip.FRONT, progress: 0.5, fade: false });
    // In a box of 20, progress 0.25, 0.75 and 1 put this plane 5 short of the middle, 5 past it
    // and 10 past it. With a fade of 9.9, the middle is then untouched, about half gone (5 / 9.9)
    // and wholly gone.
    clip.setClip({ ...cut, clipId: clip.RIGHT, progress, fade: true, fadeDistance: 9.9 });
    const alpha = [readPixel(), readPixel()][1][1];
    expect(Math.abs(alpha - expected)).toBeLessThan(3);
    clip.reset();
    scene.enableSolidObjects = undefined;
  });

  it('shows its inside where it is cut open also once it has faded', () => {
    scene.enableSolidObjects = true;
    const cube = createCube('cube', { scale: { x: 10, y: 10, z: 10 }, capColor: RED });
    const boundary = { xmin: -10, ymin: -10, zmin: -10, xmax: 10, ymax: 10, zmax: 10 };
    const clipId = renderer.clip.FRONT;
    renderer.clip.setClip({ clipId, enabled: true, progress: 0.5, boundary, fade: false });
    // Five numbers make a value that changes with the view, here 0.25 at the center and 1 at the
    // edge. The pixel looks straight at the surface, so its alpha is 0.25 * 255, about 64.
    const outline = [0.25, 1, 1, 0, 1];
    for (const opacity of [0.5, outline]) {
      cube.setOpacity(opacity);
      const alpha = [readPixel(), readPixel()][1][1];
      expect(Math.abs(alpha - (opacity === outline ? 64 : 128))).toBeLessThan(3);
    }
    renderer.clip.reset();
    scene.enableSolidObjects = undefined;
  });

  it('takes flags without any other change to its object', () => {
    const cube = createCube('cube', { capColor: RED });
    const range = { center: [0, 0, 0], minRadius: 1, maxRadius: 3 };
    cube.setColorModifier('glow', { applyTo: 'brightness', value: 0.5, range });
    // A copy, so that later changes to the node can't alter what is compared.
    const before = structuredClone(cube.propertiesNode!.getProperties());
    // These flags leave skybox, billboard and frontface undefined, and handing those to
    // setProperties must not wipe the color or the modifiers.
    wear(cube, { addBlend: true });
    expect(cube.propertiesNode!.getProperties()).toMatchObject({
      ...{ solidColor: before.solidColor, colorModifiers: before.colorModifiers },
    });
    expect(cube.renderables[0].geometryNode!.getAddBlend()).toBe(true);
  });

  it('takes its room again when its material comes back', () => {
    const cube = createCube('cube');
    scene.onFrame();
    cube.detachAsset('material');
    scene.onFrame();
    expect(scene.boundary.xmax).toBe(-Infinity);
    const material = assets.materials.materials['cube/material'];
    // Makes the mesh renderable again, which is what marks the box for fitting. The geometry node
    // may still be there, and compileGeometry then keeps it.
    cube.renderables[0].attachAsset('material', material);
    scene.onFrame();
    expect(scene.boundary.xmax).toBe(1);
  });

  it('of the sky moves with the eye, and so does its box', () => {
    const cube = createCube('cube');
    wear(cube, { skybox: true });
    cube._setBoundaryDirty();
    scene.onFrame();
    expect([cube.boundary.zmin, cube.boundary.zmax]).toEqual([0, 2]);
  });

  it('of a small sky is seen wherever the eye goes, behind all else', () => {
    const cube = createCube('cube', { scale: { x: 0.05, y: 0.05, z: 0.05 } });
    wear(cube, { skybox: true, frontface: 'cw' });
    for (const z of [-1, -50, 50]) {
      // The target lies beyond each of the eyes, so the view always runs towards positive z.
      camera.setLookAt({ eye: { x: 0, y: 0, z }, look: { x: 0, y: 0, z: 99 } });
      expect([z, ...readPixel()]).toEqual([z, 255, 255]);
    }
    camera.setLookAt({ eye: { x: 0, y: 0, z: -1 }, look: { x: 0, y: 0, z: 0 } });
  });

  it('is as large as its morph, whichever comes first', () => {
    const boundary = { xmin: -9, ymin: -9, zmin: -9, xmax: 9, ymax: 9, zmax: 9 };
    const parts = { geometryId: 'g', materialId: 'm', morphId: 'b' };
    const object = scene.createObject({ objectId: 'beating', ...parts }) as SceneObject;
    const [mesh] = object.renderables;
    mesh.attachAsset('morph', { type: 'morph', boundary });
    // Comes second and is smaller, with xmax 1 instead of 9, so it must not replace the box of the
    // morph.
    mesh.attachAsset('geometry', { type: 'geometry', boundary: { ...boundary, xmax: 1 } });
    expect(mesh.boundary).toBe(boundary);
    // No material has arrived, so no geometry node was made and there is nothing to draw.
    expect([mesh.isRenderable(), mesh.getRenderObject()]).toEqual([false, null]);
  });

  it('stays as it is under the morph of another one', () => {
    const error = vi.spyOn(Orvex.log, 'error').mockReturnValue();
    assets.morphs.parseAsset('m/small', files.plainMorph(), () => {});
    // The id has to be on the mesh, because compileMorph looks the morph up by it and not by the
    // asset that is attached.
    const cube = createCube('cube', { renderables: [{ morphId: 'm/small' }] });
    cube.renderables[0].attachAsset('morph', assets.morphs.findMorph('m/small')!);
    expect(error).toHaveBeenCalledExactlyOnceWith('Orvex.scene', 'Morph of another mesh: m/small');
    expect(cube.renderables[0].morphNode).toBeNull();
    error.mockRestore();
  });

  it('shows a geometry that its library has got from elsewhere', () => {
    const positions = [-5, -5, 0, 5, -5, 0, 0, 5, 0];
    const geometry = { type: 'geometry', positions, indices: [0, 1, 2] };
    assets.geometries.createGeometry('made-here', { geometry, compressed: false });
    const parts = { objectId: 'own', renderables: [{}] };
    const object = scene.createObject(parts) as SceneObject;
    // Takes the box straight from the library, without passing through attachAsset.
    object.renderables[0].setGeometry('made-here');
    object.renderables[0].setMaterial('flagged');
    scene.onFrame();
    expect(object.boundary).toMatchObject({ xmin: -5, ymax: 5 });
  });
});
