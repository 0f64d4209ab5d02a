import { vec3 } from 'gl-matrix';
import '../orvex';
import { shapes, type ShapeConfig } from './shapes';

type Triple = [x: number, y: number, z: number];
const round = (values: vec3) => Array.from(values, (value) => +value.toFixed(4) + 0);

describe('particle shapes', () => {
  it.each<[ShapeConfig, Triple, 'in' | 'out' | 'in out']>([
    [{ type: 'Sphere', scale: [2, 1, 1] }, [1.9, 0, 0], 'in'],
    [{ type: 'Sphere', scale: [2, 1, 1] }, [0, 1.1, 0], 'out'],
    [{ type: 'Sphere', scale: [2, 1, 1], rotate: [0, 0, 90] }, [0, 1.9, 0], 'in'],
    [{ type: 'Sphere' }, [0, 1, 0], 'in out'],
    [{ type: 'Cube', translate: [0, 1, 0] }, [0, 1.4, 0], 'in'],
    [{ type: 'Cube', translate: [0, 1, 0] }, [0, 1.6, 0], 'out'],
    [{ type: 'Cylinder' }, [0, 1, 0], 'in out'],
    [{ type: 'Cylinder' }, [0.5, 0.99, 0], 'in'],
    [{ type: 'Cylinder' }, [0, 1.01, 0], 'out'],
    [{ type: 'Plane' }, [0, -1, 0], 'in'],
    [{ type: 'Plane', translate: [9, 2, 9] }, [0, 3, 0], 'out'],
  ])('%j has %j %s', (config, position, sides) => {
    const shape = new shapes[config.type](config);
    const found = (['in', 'out'] as const).filter((side) => shape[side](position, 0));
    expect(found.join(' ')).toBe(sides);
  });

  it.each<[ShapeConfig, Triple, Triple, Triple]>([
    [{ type: 'Cube' }, [0, 0, 0.1], [0, 0, 0.5], [0, 0, 1]],
    [{ type: 'Cube' }, [0.3, 0.3, 0], [0.3, 0.5, 0], [0, 1, 0]],
    [{ type: 'Cylinder' }, [0.9, 0.5, 0], [1, 0.5, 0], [1, 0, 0]],
    [{ type: 'Cylinder' }, [0.1, 0.95, 0], [0.1, 1, 0], [0, 1, 0]],
    [{ type: 'Cylinder' }, [3, 2, 0], [3, 1, 0], [0, 1, 0]],
    [{ type: 'Plane' }, [2, -3, 1], [2, 0, 1], [0, 1, 0]],
    [{ type: 'Plane', rotate: [0, 0, -90] }, [2, -3, 1], [0, -3, 1], [1, 0, 0]],
    [{ type: 'Sphere', scale: [2, 2, 2], translate: [0, 5, 0] }, [0, 5, 1], [0, 5, 2], [0, 0, 1]],
  ])('%j puts %j on its surface at %j, which looks to %j', (config, position, place, side) => {
    const [point, normal] = [vec3.create(), vec3.create()];
    new shapes[config.type](config).surfaceProjection(position, 0, point, normal);
    expect([round(point), round(normal)]).toEqual([place, side]);
  });
});
