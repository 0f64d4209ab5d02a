import { Plexora, Plexora_error } from './plexora';

describe('a scene', () => {
  it('draws', () => {
    const host = document.createElement('div');
    host.innerHTML = '<canvas id="c" style="width:200px;height:200px"></canvas>';
    document.body.append(host);
    const errors: unknown[] = [];
    Plexora_error.setFatalErrorHandler((record) => errors.push(record));
    const scene = Plexora.createScene({
      canvasId: 'c',
      transparent: true,
      nodes: [
        { type: 'xform', elements: [1,0,0,0, 0,1,0,0, 0,0,1,0, 0,0,0,1], nodes: [
          { type: 'properties', properties: { name: 'box' }, nodes: [
            { type: 'material', baseColor: { r: 1, g: 0.3, b: 0.2 }, nodes: [{ type: 'geometry/box' }] } ] } ] },
      ],
    })!;
    scene.setCamera({ eye: [2, 3, 6], look: [0, 0, 0], up: [0, 1, 0] });
    scene.setProjection({ type: 'perspective', fov: 45, aspect: 1, near: 0.1, far: 100 });
    scene.render();
    const pixel = [{ x: 100, y: 100 }, { x: 3, y: 3 }];
    scene.readPixels(pixel, 2);
    console.log(JSON.stringify(pixel), JSON.stringify(errors), JSON.stringify(scene.stats.frame));
    console.log(JSON.stringify(scene.pick(100, 100, { rayPick: true })));
  });
});
