/*
 * Clicks the audio button against real engine states and checks its label and icon after
 * rendering. Narration starts switched off.
 */
import { TestBed } from '@angular/core/testing';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import { provideTestStore } from '../../shell/testing/test-store';
import { EngineAudioComponent } from './engine-audio.component';

it('the audio button switches the narration on and off', async () => {
  TestBed.configureTestingModule({
    providers: [provideTestStore([EngineState, EngineCameraState])],
  });
  const fixture = TestBed.createComponent(EngineAudioComponent);
  const button = () => fixture.nativeElement.querySelector('button');
  // Waits for rendering before reading, as the label and icon follow the store through signals.
  const look = async () => {
    await fixture.whenStable();
    return [button().ariaLabel, button().querySelector('i').matches('.fa-volume-up')];
  };
  const off = ['Play Audio', false];
  expect(await look()).toEqual(off);
  button().click();
  expect(await look()).toEqual(['Stop Audio', true]);
  // Three clicks without rendering between them go off, on, off. Each must build on the state left
  // by the one before, not on what the page last showed.
  button().click();
  button().click();
  button().click();
  expect(await look()).toEqual(off);
});
