/*
 * Measures drawing and small scene changes in Plexora, with three.js and a full compile as
 * yardsticks. Both libraries get the same spheres, colours, light directions and camera path, from
 * helpers that they share. The comparisons run first, on the full scene; then most objects are
 * disabled for a long run that watches the heap. Each figure pairs what was measured with its
 * bound.
 */
import * as THREE from 'three';
import { openEngine } from './engine-frame';
import { compare, compareHeap, MEMORY_NOISE, paintOnePixel, type Figure } from './measure';
import { createSphere } from './sphere';

const OBJECTS = 2000;
const MATERIALS = 60;
const COMPARED_FRAMES = 120;
const DRAWN_FRAMES = 1000;
/** Enough to show a leak, and soon drawn. */
const OBJECTS_OF_LONG_RUN = 100;
const WIDTH = 800;
const HEIGHT = 600;
const FIELD_OF_VIEW = 55;
const TURN_PER_FRAME = 0.01;
const DISTANCE = 20;

const LIGHT_DIRECTIONS = [-2, -1, 0, 1].map((x) => ({ x, y: -1, z: -1 }));
/**
 * The periods 7, 5 and 3 share no factor, so colours would repeat only after 105 entries, and all
 * 60 differ.
 */
const colors = Array.from({ length: MATERIALS }, (_, index) => ({
  r: (index % 7) / 7,
  g: (index % 5) / 5,
  b: (index % 3) / 3,
}));

/** The render library alone, beside a well-known one that draws the same. */
export async function measure(): Promise<Figure[]> {
  const { Plexora } = await openEngine();
  const { scene, properties } = createScene(Plexora);
  const drawFrame = turnCamera((eye) => {
    scene.setCamera({ eye });
    scene.render();
  });
  const prepare = () => {
    scene.compile();
    scene.engine.display.prepareScene();
  };
  const compileAll = () => {
    scene.engine.branchDirty(scene);
    prepare();
  };
  let isShown = true;
  // Switches back and forth, so that every call has a real change to compile.
  const switchOne = () => {
    properties[0].setEnabled((isShown = !isShown));
    prepare();
  };
  let red = 0;
  const colorOne = () => {
    red = (red + 0.01) % 1;
    const tint = { applyTo: 'tintColor', value: [red, 1, 1] };
    properties[1].setProperties({ colorModifiers: [tint] });
    prepare();
  };
  const figures = [
    {
      name: 'Drawing 2,000 objects, to three.js',
      measured: await compare(drawFrame, createThreeFrame(), COMPARED_FRAMES),
      bound: 0.5,
    },
    {
      name: 'GL calls of a frame in which nothing has changed',
      measured: countCalls(scene.engine.canvas.gl!, () => scene.render()),
      bound: 0,
    },
    {
      name: 'Hiding one of 2,000 objects, to a full compile',
      measured: await compare(switchOne, compileAll),
      bound: 0.1,
    },
    {
      name: 'Changing the colour of one, to a full compile',
      measured: await compare(colorOne, compileAll),
      bound: 0.1,
    },
  ];
  // Disables the last 1,900 nodes. This has to follow the comparisons above, which are meant for
  // the full scene.
  for (const node of properties.slice(OBJECTS_OF_LONG_RUN)) node.setEnabled(false);
  const heap = compareHeap(drawFrame, DRAWN_FRAMES);
  return [
    ...figures,
    { name: 'Heap after 1,000 drawn frames, to before', measured: heap, bound: 1 + MEMORY_NOISE },
  ];
}

function createScene(library: typeof Plexora) {
  const scene = library.createScene({ canvasId: 'theCanvas', transparent: true })!;
  paintOnePixel(scene.engine.canvas.gl!);
  scene.setProjection({
    type: 'perspective',
    fov: FIELD_OF_VIEW,
    aspect: WIDTH / HEIGHT,
    near: 0.1,
    far: 100,
  });
  scene.setLights(LIGHT_DIRECTIONS.map((dir) => ({ mode: 'dir', dir, space: 'world' })));
  const materials = colors.map((baseColor, index) => ({
    type: 'material',
    coreId: `material${index}`,
    baseColor,
  }));
  scene.addNode({ type: 'library', nodes: materials });
  const properties = Array.from({ length: OBJECTS }, (_, index) => {
    const [x, y, z] = place(index);
    // The matrix is stored by columns, so the translation stands in the last four elements.
    const xform = scene.addNode({
      type: 'xform',
      elements: [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, y, z, 1],
    })!;
    // Stands above the material and geometry of one object, so that measure can hide or tint that
    // object alone.
    const node = xform.addNode({ type: 'properties', properties: {} })!;
    node
      .addNode({ type: 'material', coreId: `material${index % MATERIALS}` })!
      .addNode({ type: 'geometry', ...createSphere(0.4) });
    return node as InstanceType<typeof library.Properties>;
  });
  return { scene, properties };
}

function createThreeFrame(): () => void {
  const renderer = new THREE.WebGLRenderer({ antialias: true, alpha: true });
  renderer.setSize(WIDTH, HEIGHT);
  paintOnePixel(renderer.getContext());
  document.body.append(renderer.domElement);
  const scene = new THREE.Scene();
  // In three.js a directional light shines from its position towards the origin unless told
  // otherwise, so the direction (-2, -1, -1) needs the position (2, 1, 1).
  for (const { x, y, z } of LIGHT_DIRECTIONS) {
    const light = new THREE.DirectionalLight();
    light.position.set(-x, -y, -z);
    scene.add(light);
  }
  const materials = colors.map(
    ({ r, g, b }) => new THREE.MeshPhongMaterial({ color: new THREE.Color(r, g, b) }),
  );
  for (let index = 0; index < OBJECTS; index++) {
    // Made anew for each object, as in createScene, so that neither side gains from a shared
    // geometry.
    const { positions, normals, indices } = createSphere(0.4);
    const geometry = new THREE.BufferGeometry();
    geometry.setAttribute('position', new THREE.Float32BufferAttribute(positions, 3));
    geometry.setAttribute('normal', new THREE.Float32BufferAttribute(normals, 3));
    geometry.setIndex(indices);
    const mesh = new THREE.Mesh(geometry, materials[index % MATERIALS]);
    mesh.position.set(...place(index));
    scene.add(mesh);
  }
  const camera = new THREE.PerspectiveCamera(FIELD_OF_VIEW, WIDTH / HEIGHT, 0.1, 100);
  return turnCamera((eye) => {
    camera.position.set(...eye);
    camera.lookAt(0, 0, 0);
    renderer.render(scene, camera);
  });
}

/** All of them are in view from everywhere on the camera's way. */
function place(index: number): [x: number, y: number, z: number] {
  // Fills a block of 20 by 10 by 10, which has room for exactly 2,000. Index 1234 gives column 14,
  // row 1 and rank 6, hence the position (3.6, -3.5, 1.5).
  const [column, row, rank] = [index % 20, Math.floor(index / 20) % 10, Math.floor(index / 200)];
  return [0.8 * (column - 9.5), row - 4.5, rank - 4.5];
}

/**
 * Each caller gets an angle of its own that starts at 0, so both libraries run through the same
 * views. The eye array is reused, which keeps this loop from adding an array per frame to the heap
 * figure.
 */
function turnCamera(draw: (eye: [number, number, number]) => void): () => void {
  const eye: [number, number, number] = [0, 3, 0];
  let angle = 0;
  return () => {
    angle += TURN_PER_FRAME;
    eye[0] = DISTANCE * Math.sin(angle);
    eye[2] = DISTANCE * Math.cos(angle);
    draw(eye);
  };
}

/** Puts a counter before every function of the context, and takes it away again. */
function countCalls(context: WebGLRenderingContext, run: () => void): number {
  const gl = context as unknown as Record<string, unknown>;
  let count = 0;
  // The names come from the prototype, but their values are read through the context, since
  // getters there need a real one.
  const names = Object.keys(Object.getPrototypeOf(gl)).filter((name) => {
    return typeof gl[name] === 'function';
  });
  for (const name of names) {
    const call = gl[name] as (...args: unknown[]) => unknown;
    // An own property hides the prototype's method, and deleting it later uncovers that again. The
    // method needs the context as its this, or the browser refuses the call.
    gl[name] = (...args: unknown[]) => {
      count++;
      return call.apply(context, args);
    };
  }
  run();
  for (const name of names) delete gl[name];
  return count;
}
