import { ColorFresnel, Plexora_error, Plexora_events, ScalarFresnel } from '../render/plexora';
import { Orvex, Plexora } from './orvex';

/** The engine's script: what pages find once it has run. */
Object.assign(globalThis, {
  Orvex,
  Plexora,
  Plexora_error,
  Plexora_events,
  ColorFresnel,
  ScalarFresnel,
});
