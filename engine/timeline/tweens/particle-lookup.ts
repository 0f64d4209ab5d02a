/*
 * Resolves a tween's system id to a particle system, through the lookup table of the last entry in
 * moduleData if that table names it for the current chapter.
 */
import { modules } from '../../modules/modules';
import type { ParticleSystem } from '../../particles/particle-system';
import { particles } from '../../particles/particles';
import { timeline } from '../timeline';

/** The particle system that a tween means in the current chapter. */
export function tweenParticleLookup(systemId: string): ParticleSystem | undefined {
  const chapterId = timeline.activeRoot?._nowBranch?.id ?? '';
  const latestModule = Object.values(modules.moduleData).at(-1);
  const id = latestModule?.tweenParticleLookup?.[chapterId]?.[systemId] ?? systemId;
  // The plain id wins over the one with the chapter in front: 'smoke' in chapter 'c1' is sought as
  // 'smoke', then as 'c1/smoke'.
  return particles.systems[id] ?? particles.systems[`${chapterId}/${id}`];
}
