import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { provideTestStore } from '../../shell/testing/test-store';
import { EngineFadeComponent } from './engine-fade.component';

it('covers the scene in time, also where the first frame comes late', async () => {
  TestBed.configureTestingModule({ providers: [provideTestStore([])] });
  const fixture = TestBed.createComponent(EngineFadeComponent);
  const cover: HTMLElement = fixture.nativeElement.querySelector('.engine-fade');
  TestBed.inject(Store).dispatch(new EngineActions.Fade('black', 0.1));
  const isTime = new Promise((resolve) => setTimeout(resolve, 100));
  const end = performance.now() + 100;
  while (performance.now() < end);
  await isTime;
  expect(getComputedStyle(cover).opacity).toBe('1');
});
