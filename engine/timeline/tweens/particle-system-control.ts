/*
 * Sets the average and variance of a particle system's emission, finding the system anew at each
 * update and leaving a disabled one alone.
 */
import { log } from '../../core/log';
import { reportOnce, type TweenControl } from './control';
import { tweenParticleLookup } from './particle-lookup';

/** How many particles a system emits. */
export class ParticleSystemControl implements TweenControl {
  attr: { attr?: { emissionAverage?: number; emissionVariance?: number } } = { attr: {} };
  private readonly reportMissing = reportOnce(log.warn);

  constructor(private readonly systemId: string) {}

  update(): void {
    const system = tweenParticleLookup(this.systemId);
    if (!system) {
      return this.reportMissing("ParticleSystemControl: can't find system: ", this.systemId);
    }
    if (!system.enabled) return;
    const { attr } = this.attr;
    // A value that is missing or null keeps the system's own number, while 0 is written and
    // replaces it.
    system.emissionAverage = attr?.emissionAverage ?? system.emissionAverage;
    system.emissionVariance = attr?.emissionVariance ?? system.emissionVariance;
  }
}
