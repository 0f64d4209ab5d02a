/*
 * Mounts the engine component in a TestBed with the states and slices that a spec asks for, and
 * returns the fixture with the engine already started. The spies have to be in place before the
 * first change detection, because that runs ngOnInit and with it the engine's init.
 */
import { EnvironmentProviders, Type } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { createPendoConfig } from '../shell/analytics/pendo-config';
import { PENDO_CONFIG } from '../shell/analytics/pendo.module';
import { provideTestStore } from '../shell/testing/test-store';
import { EngineComponent } from './engine.component';

/** The engine host with a real engine and a silent asset server. Pages start the engine once, specs each time. */
export function createHost(
  states: Type<unknown>[],
  slices: Record<string, object> = {},
): ComponentFixture<EngineComponent> {
  const { assets, renderer } = Orvex;
  vi.spyOn(assets.server, 'init').mockReturnValue();
  // Lights left in the shared engine by an earlier start are not made a second time.
  if (Object.keys(renderer.lights.lights).length)
    vi.spyOn(renderer.lights, 'init').mockReturnValue();
  const store: EnvironmentProviders = provideTestStore(states, slices);
  const analytics = { provide: PENDO_CONFIG, useValue: createPendoConfig() };
  TestBed.configureTestingModule({ providers: [store, provideRouter([]), analytics] });
  const fixture = TestBed.createComponent(EngineComponent);
  fixture.detectChanges();
  return fixture;
}
