/*
 * Checks with a hand-fed stream of engine ticks that the cover is opaque on time though the page
 * is blocked, and that it clears only after a second tick.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { Subject } from 'rxjs';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { provideTestStore } from '../../shell/testing/test-store';
import { EngineFadeComponent } from './engine-fade.component';

it('covers the scene in time, and until the engine has drawn the next picture, also on a slow device', async () => {
  const ticks = new Subject();
  const engine = { getEvent: () => ticks };
  TestBed.configureTestingModule({
    providers: [provideTestStore([]), { provide: EngineService, useValue: engine }],
  });
  const fixture = TestBed.createComponent(EngineFadeComponent);
  const cover: HTMLElement = fixture.nativeElement.querySelector('.engine-fade');
  TestBed.inject(Store).dispatch(new EngineActions.Fade('black', 0.1));
  const isTime = new Promise((resolve) => setTimeout(resolve, 100));
  const end = performance.now() + 100;
  // Blocks the page for the whole 0.1 s of the fade, so no frame of the animation can be drawn
  // meanwhile.
  while (performance.now() < end);
  await isTime;
  expect(getComputedStyle(cover).opacity).toBe('1');
  ticks.next({});
  // Longer than the least time of 500 ms, so only the missing second tick can still hold the
  // cover.
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect(getComputedStyle(cover).opacity).toBe('1');
  ticks.next({});
  await vi.waitFor(() => expect(getComputedStyle(cover).opacity).toBe('0'));
});
