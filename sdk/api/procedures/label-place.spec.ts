import { mat4 } from 'gl-matrix';
import { EngineService } from '../../engine-bridge/engine.service';
import { StoryLabel } from '../../story/labels/story-label';
import { findWayBeside } from './label-place';

const TEXT = 'It carries blood from the body to the lungs. '.repeat(4);
/** From 400 to 600 pixels on a canvas of 1000. */
const MODEL = { xmin: -0.2, xmax: 0.2, ymin: -0.5, ymax: 0.5, zmin: 0, zmax: 0 };

it('sets texts to the nearer side of the model, until another one has more room for them', () => {
  vi.spyOn(Orvex.renderer, 'getViewMat').mockReturnValue(mat4.create());
  vi.spyOn(Orvex.renderer, 'getProjMat').mockReturnValue(mat4.create());
  Object.assign(Orvex.renderer.canvas, { width: 1000, height: 720 });
  const engine = { getVisibleLeaves: () => [], getBoundaryFromObjects: () => MODEL };
  const labels: StoryLabel[] = [];
  const place = (description: string, x: number) => {
    const label = Object.assign(new StoryLabel('Name'), { description, pos: [x, 0, 0] });
    const offset = findWayBeside(label.pos, label, labels, engine as unknown as EngineService)!;
    labels.push(Object.assign(label, { offset }));
    return offset[0] > 0 ? 'right' : 'left';
  };
  expect(place('', -0.1)).toBe('left');
  const nearRight = [TEXT, TEXT, TEXT, '', TEXT, TEXT, TEXT].map((text) => place(text, 0.1));
  expect(nearRight).toEqual(['right', 'right', 'left', 'right', 'left', 'right', 'left']);
});
