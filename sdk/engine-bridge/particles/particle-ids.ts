import { makeId } from '../../shell/ids/make-id';

/** Copies of a particle system share the root of its id: "heart_particle-7f3a" and "heart-19" are both hearts. */
export const ParticleIds = {
  getParticleIdRoot(id: string): string {
    return id.split('-', 1)[0].replace(/_particle$/, '');
  },

  generateParticleId(id: string): string {
    return makeId(ParticleIds.getParticleIdRoot(id));
  },
};
