/*
 * Reads the particle state in steps: one selector supplies the state or its defaults, the next
 * pick single members, and the rest combine these. Results are remembered until their inputs
 * change. Those that take an id build a new selector at each call, so hold on to the result where
 * the remembering matters.
 */
import { createSelector } from '@ngxs/store';
import {
  ENGINE_PARTICLES,
  EngineParticlesDefaults,
  EngineParticlesStateModel,
} from './engine-particles.model';

/**
 * The default steps in only when the state is undefined, so the selectors also work where it isn't
 * registered.
 */
const getState = createSelector(
  [ENGINE_PARTICLES],
  (state: EngineParticlesStateModel = EngineParticlesDefaults) => state,
);
const getSelection = createSelector([getState], ({ particleSelection }) => particleSelection);

export const getTweenParticleLookup = createSelector(
  [getState],
  ({ tweenParticleLookup }) => tweenParticleLookup,
);
export const getParticleSystems = createSelector(
  [getState],
  ({ particleSystems }) => particleSystems,
);
/**
 * Holds switches, not a full list: a system without an entry shows, and only false hides it.
 */
export const getVisisbleParticleSystems = createSelector(
  [getState],
  ({ visibleParticleSystems }) => visibleParticleSystems,
);
export const getAssignedParticleSystems = createSelector(
  [getState],
  ({ assignedParticles }) => assignedParticles,
);
/**
 * The array is made anew only when the systems change, so it can be compared by reference.
 */
export const getParticleSystemsList = createSelector([getParticleSystems], (systems) =>
  Object.values(systems),
);

/**
 * hasOwn keeps inherited names such as toString from passing for ids.
 */
export const particleSystemIdExists = (id: string) =>
  createSelector([getParticleSystems], (systems) => Object.hasOwn(systems, id));
/** In the order in which the chapter uses them. */
export const particleSystemsForChapter = (chapterId: string) =>
  createSelector([getParticleSystems, getAssignedParticleSystems], (systems, assigned) =>
    (assigned[chapterId] ?? []).filter((id) => systems[id]).map((id) => systems[id]),
  );
/** Their ids. */
export const getVisibleParticleSystesmForChapter = (chapterId: string) =>
  createSelector([getAssignedParticleSystems, getVisisbleParticleSystems], (assigned, visible) =>
    (assigned[chapterId] ?? []).filter((id) => visible[chapterId]?.[id] !== false),
  );

export const getSelectedParticleSystemId = createSelector(
  [getSelection],
  ({ selectedParticle }) => selectedParticle,
);
/**
 * Undefined both when nothing is selected and when the selected id has no system any more.
 */
export const getSelectedParticleSystem = createSelector(
  [getParticleSystems, getSelectedParticleSystemId],
  (systems, id) => (id === undefined ? undefined : systems[id]),
);
export const getSelectedParticleConstraintIndex = createSelector(
  [getSelection],
  ({ selectedConstraint }) => selectedConstraint,
);
export const getSelectedParticleCreatorIndex = createSelector(
  [getSelection],
  ({ selectedCreator }) => selectedCreator,
);
export const getSelectedParticleUpdaterIndex = createSelector(
  [getSelection],
  ({ selectedUpdater }) => selectedUpdater,
);
/**
 * Null means that no system is selected. Undefined means that there is one, but no index, no list
 * or nothing at that place.
 */
export const getSelectedParticleConstraint = createSelector(
  [getSelectedParticleSystem, getSelectedParticleConstraintIndex],
  (system, index) => (system ? system.constraints?.[index!] : null),
);
/**
 * Tells null and undefined apart as for constraints.
 */
export const getSelectedParticleCreator = createSelector(
  [getSelectedParticleSystem, getSelectedParticleCreatorIndex],
  (system, index) => (system ? system.creators?.[index!] : null),
);
/**
 * With a system but no index, the lookup with undefined finds nothing and gives undefined.
 */
export const getSelectedParticleUpdater = createSelector(
  [getSelectedParticleSystem, getSelectedParticleUpdaterIndex],
  (system, index) => (system ? system.updaters?.[index!] : null),
);
