/*
 * Drives the particle state through its actions and reads it back through the selectors, starting
 * each case with three systems in two chapters. The first part looks at the store alone: use,
 * visibility, copies, deletion, chapter maps and selection. The second adds the listener that
 * carries the store over to the engine, with builds that end only when a case says so. There the
 * store has to be filled before the listener is made.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { ParticleStateListener } from '../../engine-host/particle-state-listener';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ParticlesActions from './engine-particles.actions';
import * as ParticlesSelectors from './engine-particles.selectors';
import { EngineParticlesState } from './engine-particles.state';
import { ParticleIds } from './particle-ids';

/**
 * One creator is enough for the selection case, and the same shape serves to compare a copy with
 * its source.
 */
const createSystem = (id: string) => ({ id, numParticles: 3, creators: [{ type: 'Lifetime' }] });

describe('the particle systems of a story', () => {
  let store: Store;
  // Sends the actions one after another, so later ones find what earlier ones changed.
  const dispatch = (...actions: object[]) => actions.forEach((action) => store.dispatch(action));
  const assigned = () => store.selectSnapshot(ParticlesSelectors.getAssignedParticleSystems);
  const lookup = () => store.selectSnapshot(ParticlesSelectors.getTweenParticleLookup);
  const visible = (chapterId: string) =>
    store.selectSnapshot(ParticlesSelectors.getVisibleParticleSystesmForChapter(chapterId));

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([EngineParticlesState], {
          storyChapters: { chapters: [], selectedChapter: 'one' },
          story: { storyId: 'a/b' },
        }),
      ],
    });
    store = TestBed.inject(Store);
    const systems = ['heart-1', 'valve-1', 'valve-2'].map(createSystem);
    // The order differs from that of the systems, so a list sorted by the wrong one would show.
    const used = { one: ['valve-1', 'heart-1'], two: ['valve-2'] };
    dispatch(
      new ParticlesActions.SetParticleState(systems, used, {
        one: { valve: 'valve-1', heart: 'heart-1' },
        two: { valve: 'valve-2' },
      }),
    );
  });

  it.each([
    ['heart_particle-7f3a', 'heart'],
    ['valve_particle', 'valve'],
    ['valve-2-3', 'valve'],
  ])('takes %s for a %s', (id, root) => {
    // The root ends at the first hyphen or underscore, so valve-2-3 gives valve and not valve-2.
    expect(ParticleIds.getParticleIdRoot(id)).toBe(root);
    // A new id keeps the root, which is what tweens go by.
    expect(ParticleIds.generateParticleId(id)).toMatch(RegExp(`^${root}-\\w+$`));
  });

  it('shows what a chapter uses, unless it is switched off', () => {
    const { SetParticleSystemVisible, SetParticleSystemsVisible } = ParticlesActions;
    dispatch(new SetParticleSystemVisible('heart-1', false, 'one'));
    // A chapter without an entry gives an empty list, not an error.
    expect([visible('one'), visible('none')]).toEqual([['valve-1'], []]);
    dispatch(new SetParticleSystemsVisible(false, 'one'));
    expect(visible('one')).toEqual([]);
    // Switching all on also brings back heart-1, which had been switched off by itself.
    dispatch(new SetParticleSystemsVisible(true, 'one'));
    expect(visible('one')).toEqual(['valve-1', 'heart-1']);
  });

  it('copies a system into a chapter, whose tweens then mean the copy', () => {
    // The new ids can't be foreseen, so they are picked up from the success messages.
    const copied = vi.fn();
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(ParticlesActions.DuplicateParticleSystemSuccess))
      .subscribe(copied);
    // The three differ on purpose: chapter two has a tween name for valve, chapter three has none,
    // and the last system doesn't exist.
    dispatch(
      new ParticlesActions.DuplicateParticleSystem('valve-1', 'two'),
      new ParticlesActions.DuplicateParticleSystem('heart-1', 'three'),
      new ParticlesActions.DuplicateParticleSystem('gone', 'two'),
    );
    const [copy, other] = copied.mock.calls.map(([{ id }]) => id);
    expect(copied).toHaveBeenCalledTimes(2);
    // The copy goes to the end, and valve-2 stays in use beside it.
    expect(assigned()).toMatchObject({ two: ['valve-2', copy], three: [other] });
    // In chapter two valve now means the copy instead of valve-2; chapter one still means the
    // source.
    expect(lookup()).toMatchObject({ one: { valve: 'valve-1' }, two: { valve: copy } });
    // A copy replaces a name that is there but doesn't start an entry for a chapter that has none.
    expect(lookup()['three']).toBeUndefined();
    const systems = store.selectSnapshot(ParticlesSelectors.getParticleSystems);
    expect(systems[copy]).toEqual({ ...createSystem('valve-1'), id: copy });
  });

  it('forgets a deleted system everywhere', () => {
    // Used in two chapters at first, so that the deletion has to reach both.
    dispatch(
      new ParticlesActions.AssignParticle('valve-1', 'three'),
      new ParticlesActions.DeleteParticleSystem('valve-1'),
    );
    expect(assigned()).toEqual({ one: ['heart-1'], two: ['valve-2'], three: [] });
    // Chapters two and three keep an empty entry; heart stays, as it names another system.
    expect(lookup()).toEqual({ one: { heart: 'heart-1' }, two: {}, three: {} });
    expect(store.selectSnapshot(ParticlesSelectors.particleSystemIdExists('valve-1'))).toBe(false);
  });

  it('follows the chapters of a copied story, and keeps those it is not told of', () => {
    // A swap: both entries have to be read from the old lookup, or the first one moved would
    // overwrite the second.
    dispatch(new ParticlesActions.UpdateTweenParticleLookupChapters({ one: 'two', two: 'one' }));
    expect(lookup()).toMatchObject({ one: { valve: 'valve-2' }, two: { valve: 'valve-1' } });
    // Chapter one moves and leaves no entry behind, while two, which the map doesn't name, stays.
    dispatch(new ParticlesActions.UpdateTweenParticleLookupChapters({ one: 'three' }));
    expect(Object.keys(lookup())).toEqual(['two', 'three']);
  });

  it('selects parts of one system at a time', () => {
    const part = () => store.selectSnapshot(ParticlesSelectors.getSelectedParticleCreator);
    // Null, because there is no system yet to look in.
    expect(part()).toBeNull();
    dispatch(
      new ParticlesActions.SelectParticleSystem('heart-1'),
      new ParticlesActions.SelectParticleCreator(0),
    );
    expect(part()).toEqual({ type: 'Lifetime' });
    dispatch(new ParticlesActions.SelectParticleSystem('valve-1'));
    // Both systems have a creator at 0, so undefined shows that the index was dropped with the
    // change of system.
    expect(part()).toBeUndefined();
  });

  describe('in the engine', () => {
    const { particles, timeline, modules } = Orvex;
    const chapters = [{ id: 'one' }, { id: 'two' }].map((chapter) => ({
      ...chapter,
      particleSystems: [] as string[],
    }));
    /** Each finishes one build. */
    let builds: (() => void)[];
    // Made anew for each case, as it starts work on what the store holds.
    let listener: ParticleStateListener;

    beforeEach(() => {
      builds = [];
      // Keeps the callback instead of building, so a case can end builds in whatever order it
      // likes.
      vi.spyOn(particles, 'parse').mockImplementation((_, done) => void builds.push(done!));
      vi.spyOn(particles, 'enable').mockImplementation(() => {});
      // The current branch is the chapter that the engine is at, which need not be the one
      // selected in the store.
      timeline.activeRoot = {
        _nowBranch: chapters[0],
        getBranch: ({ id }: { id: string }) => chapters.find((chapter) => chapter.id === id),
      } as unknown as typeof timeline.activeRoot;
      // The key is the story id given to the test store, under which the listener leaves the tween
      // names.
      modules.moduleData['a/b'] = {} as (typeof modules.moduleData)[string];
      // Comes last: it starts a build at once and needs the branches, the module data and the
      // spies by then.
      listener = new ParticleStateListener(store);
    });

    afterEach(() => {
      // The listener goes first, so it can't act on a timeline and module data that are being
      // taken away.
      listener.destroy();
      timeline.activeRoot = null;
      delete modules.moduleData['a/b'];
      vi.restoreAllMocks();
    });

    it('runs what the selected chapter shows, whichever build ends last', () => {
      dispatch(new ParticlesActions.SetParticleSystemVisible('heart-1', false, 'one'));
      // One build from the start of the listener and one from the switch.
      expect(builds).toHaveLength(2);
      // The newer build ends first. The older one, which still had heart-1, must then enable
      // nothing.
      builds[1]();
      builds[0]();
      expect(vi.mocked(particles.enable).mock.calls).toEqual([['valve-1']]);
      expect(chapters[0].particleSystems).toEqual(['valve-1']);
    });

    it('leaves a chapter alone that the engine has gone on to', () => {
      // The engine moves on while the build is still under way.
      timeline.activeRoot!._nowBranch = chapters[1] as never;
      builds[0]();
      expect(particles.enable).not.toHaveBeenCalled();
      // Chapter one has both its systems listed, but none is enabled, and chapter two gets
      // nothing.
      expect(chapters.map(({ particleSystems }) => particleSystems.length)).toEqual([2, 0]);
    });

    it('knows which systems tweens mean', () => {
      // The names are there from the start, without any action after the listener was made.
      expect(modules.moduleData['a/b'].tweenParticleLookup).toEqual(lookup());
      dispatch(new ParticlesActions.DeleteChapterLookup('one'));
      // The engine's copy follows later changes too, so tweens don't go by names of a chapter that
      // is gone.
      expect(modules.moduleData['a/b'].tweenParticleLookup).toEqual({ two: { valve: 'valve-2' } });
    });
  });
});
