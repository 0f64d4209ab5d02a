/*
 * Carries two things from the store to the engine: the particle systems that are visible in the
 * selected chapter, and the lookup that ties tweens to particles. The constructor starts a
 * subscription for each. A change of systems or of their visibility has the whole set built anew,
 * and a counter tells the latest build from those it has overtaken.
 */
import { Store } from '@ngxs/store';
import { Subscription } from 'rxjs';
import { ParticleSystemConfig } from '../engine-bridge/engine-types';
import {
  getParticleSystems,
  getTweenParticleLookup,
  getVisibleParticleSystesmForChapter,
  getVisisbleParticleSystems,
  particleSystemsForChapter,
} from '../engine-bridge/particles/engine-particles.selectors';
import { TweenParticleLookupUtils } from '../engine-bridge/particles/tween-particle-lookup-utils';
import { selectTogether } from '../shell/store/select-together';
import { getSelectedChapterId } from '../story/chapters/story-chapters.selectors';
import { getStoryId } from '../story/load/story.selectors';

/** Keeps the particle systems of the engine as the store has them, until it is destroyed. */
export class ParticleStateListener {
  private readonly subscriptions = new Subscription();
  private latestBuild = 0;

  constructor(private readonly store: Store) {
    this.listenForParticleChanges();
    this.listenForLookupChanges();
  }

  listenForParticleChanges(): void {
    // The emitted values serve as a signal only. What counts is read for the selected chapter when
    // they arrive.
    const changes = selectTogether(this.store, getParticleSystems, getVisisbleParticleSystems);
    const subscription = changes.subscribe(() => {
      const chapterId = this.getChapterId();
      const systems = this.store.selectSnapshot(particleSystemsForChapter(chapterId));
      const visible = this.store.selectSnapshot(getVisibleParticleSystesmForChapter(chapterId));
      this.setEngineParticles(systems.filter(({ id }) => visible.includes(id!)));
    });
    this.subscriptions.add(subscription);
  }

  listenForLookupChanges(): void {
    const subscription = this.store.select(getTweenParticleLookup).subscribe((lookup) => {
      const storyId = this.store.selectSnapshot(getStoryId);
      // Neither a lookup that comes before the story has an id nor an empty one is passed on.
      if (!storyId || !Object.keys(lookup).length) return;
      TweenParticleLookupUtils.refreshEngineLookup(storyId, lookup);
    });
    this.subscriptions.add(subscription);
  }

  /**
   * Builds the systems anew and switches them on in the selected chapter. Their pictures take time: by then they may
   * have been replaced, or the engine may show another chapter.
   */
  setEngineParticles(configs: ParticleSystemConfig[] = []): void {
    const { particles, timeline } = Orvex;
    // Counted before parsing, so that a callback can tell whether another call has come since. If
    // build 2 starts while build 1 is parsing, the callback of build 1 finds 2 and leaves.
    const build = ++this.latestBuild;
    const chapterId = this.getChapterId();
    particles.disableAll();
    particles.resetAll();
    particles.parse(configs, () => {
      if (build !== this.latestBuild) return;
      const ids = configs.map(({ id }) => id!);
      const { activeRoot } = timeline;
      const chapter = activeRoot?.getBranch({ id: chapterId });
      // Noted on the chapter even if the engine shows another one at the moment.
      if (chapter) chapter.particleSystems = ids;
      // Without an active root there is no chapter to compare, and the systems are switched on at
      // once.
      if (activeRoot && activeRoot._nowBranch !== chapter) return;
      for (const id of ids) particles.enable(id);
    });
  }

  /**
   * This is final: a closed `Subscription` ends at once whatever is added to it later.
   */
  destroy(): void {
    this.subscriptions.unsubscribe();
  }

  private getChapterId(): string {
    return this.store.selectSnapshot(getSelectedChapterId) ?? '';
  }
}
