/*
 * Two followers write their steps into one list while the test fires the engine's event by hand,
 * so the order between them shows.
 */
import { TestBed } from '@angular/core/testing';
import { FrameService } from './frame.service';

describe('FrameService', () => {
  it('lets everyone measure before anyone writes', () => {
    const frames = TestBed.inject(FrameService);
    const steps: string[] = [];
    const follow = (name: string) =>
      frames.follow({
        measure: () => steps.push(`measure ${name}`),
        write: () => steps.push(`write ${name}`),
      });
    const [leaveA, leaveB] = [follow('a'), follow('b')];
    Orvex.events.fire('scene.markers.updated');
    expect(steps).toEqual(['measure a', 'measure b', 'write a', 'write b']);

    leaveA();
    Orvex.events.fire('scene.markers.updated');
    // The list goes on from the first round, whose four steps are skipped.
    expect(steps.slice(4)).toEqual(['measure b', 'write b']);
    leaveB();
    Orvex.events.fire('scene.markers.updated');
    // Still 4 + 2 steps: with nobody left, the event reaches no follower.
    expect(steps).toHaveLength(6);
  });
});
