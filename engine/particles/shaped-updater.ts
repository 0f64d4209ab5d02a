import type { Direction, ParticleAttributes, Updater } from './particle-types';
import type { Shape } from './shapes';

/** Acts on all active particles, or on those inside or outside a shape. */
export abstract class ShapedUpdater implements Updater {
  shape: Shape | null = null;
  shapeDirection: Direction = 'in';

  update(first: number, last: number, attributes: ParticleAttributes, dt: number): void {
    const { shape, shapeDirection } = this;
    if (!shape) return this.act(first, last, attributes, dt);
    let begin = first;
    for (let index = first; index < last; index++) {
      if (shape[shapeDirection](attributes.positions, index)) continue;
      if (begin < index) this.act(begin, index, attributes, dt);
      begin = index + 1;
    }
    if (begin < last) this.act(begin, last, attributes, dt);
  }

  /** Hot: runs over the particles itself, since a call for each would cost more than what it does. */
  protected abstract act(
    first: number,
    last: number,
    attributes: ParticleAttributes,
    dt: number,
  ): void;
}
