import { StateToken } from '@ngxs/store';
import { ParticleSystemConfig } from '../engine-types';

/** Chapter id -> first part of the system ids that tweens name -> id of the chapter's own system. */
export type TweenParticleLookup = Record<string, Record<string, string>>;

/** What the particle editor has selected. */
export interface ParticleSelection {
  /** Id of a system. */
  selectedParticle?: string;
  /** Places in the lists of that system. */
  selectedConstraint?: number;
  selectedCreator?: number;
  selectedUpdater?: number;
}

/** The particle systems of the story. */
export interface EngineParticlesStateModel {
  particleSelection: ParticleSelection;
  /** By id. */
  particleSystems: Record<string, ParticleSystemConfig>;
  /** Chapter id -> system id -> whether it shows. It does without an entry. */
  visibleParticleSystems: Record<string, Record<string, boolean>>;
  /** Chapter id -> the systems that it uses. */
  assignedParticles: Record<string, string[]>;
  tweenParticleLookup: TweenParticleLookup;
}

export const ENGINE_PARTICLES = new StateToken<EngineParticlesStateModel>('engineParticles');

export const EngineParticlesDefaults: EngineParticlesStateModel = {
  particleSelection: {},
  particleSystems: {},
  visibleParticleSystems: {},
  assignedParticles: {},
  tweenParticleLookup: {},
};
