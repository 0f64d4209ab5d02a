/*
 * Asks for WebGL twenty times beside a live context, which the browser would drop as the oldest if
 * the checks kept theirs.
 */
import { CompatibilityService } from './compatibility.service';

it('finds WebGL as often as it is asked, and takes no context away from the viewer', () => {
  const viewer = document.createElement('canvas').getContext('webgl')!;
  const service = new CompatibilityService();
  const answers = Array.from({ length: 20 }, () => service.supportsWebGl());
  expect([answers.every(Boolean), viewer.isContextLost()]).toEqual([true, false]);
});
