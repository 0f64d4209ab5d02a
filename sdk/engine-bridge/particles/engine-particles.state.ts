/*
 * Holds the particle systems of a story in one store slice: the systems by id, the ids assigned to
 * a chapter, visibility flags by chapter and system, the table that says which copy a chapter's
 * tweens mean, and the editor's selection. Handlers that edit nested tables go through change,
 * which runs a recipe on an Immer draft and stores the result, while plain replacements use
 * patchState. The functions at the end edit such a draft, so they belong inside a recipe. Where
 * one action touches several tables, a single recipe does it, and no subscriber sees them half
 * changed.
 */
import { Injectable } from '@angular/core';
import { Action, State, StateContext } from '@ngxs/store';
import { applyPatches, produce } from 'immer';
import * as EngineParticlesActions from './engine-particles.actions';
import {
  ENGINE_PARTICLES,
  EngineParticlesDefaults,
  EngineParticlesStateModel,
  ParticleSelection,
} from './engine-particles.model';
import { ParticleIds } from './particle-ids';
import { TweenParticleLookupUtils } from './tween-particle-lookup-utils';

type Model = EngineParticlesStateModel;
type Context = StateContext<Model>;

@State<Model>({ name: ENGINE_PARTICLES, defaults: EngineParticlesDefaults })
@Injectable()
export class EngineParticlesState {
  @Action(EngineParticlesActions.SetParticleState)
  setParticleState(ctx: Context, action: EngineParticlesActions.SetParticleState) {
    const { particleSystems, assignedParticles, tweenParticleLookup } = action;
    // Systems arrive as a list and are kept by id, so of two with the same id the later one stays.
    // Visibility flags start empty, because the old ones belong to the systems being replaced. The
    // selection is left as it was.
    ctx.patchState({
      particleSystems: Object.fromEntries(particleSystems.map((system) => [system.id, system])),
      visibleParticleSystems: {},
      assignedParticles,
      tweenParticleLookup,
    });
  }
  @Action(EngineParticlesActions.ApplyPatch)
  applyPatch(ctx: Context, { patches }: EngineParticlesActions.ApplyPatch) {
    // Paths in the patches are relative to this slice, not to the whole store. The current state
    // is not mutated, since applyPatches returns a new one.
    ctx.setState(applyPatches(ctx.getState(), patches));
  }

  // Systems

  @Action(EngineParticlesActions.NewParticleSystem)
  newParticleSystem(ctx: Context, action: EngineParticlesActions.NewParticleSystem) {
    const { particleSystem, chapterId } = action;
    change(ctx, (state) => {
      state.particleSystems[particleSystem.id!] = particleSystem;
      assign(state, particleSystem.id!, chapterId);
    });
  }
  @Action(EngineParticlesActions.DuplicateParticleSystem)
  duplicateParticleSystem(ctx: Context, action: EngineParticlesActions.DuplicateParticleSystem) {
    const { id, targetChapterId: chapterId } = action;
    const system = ctx.getState().particleSystems[id];
    if (!system) return undefined;
    // Cloned from the stored state before the recipe starts, because structuredClone throws on the
    // proxies that make up a draft. The deep clone keeps the copy from sharing nested objects with
    // its source.
    const copy = { ...structuredClone(system), id: ParticleIds.generateParticleId(id) };
    change(ctx, (state) => {
      state.particleSystems[copy.id] = copy;
      assign(state, copy.id, chapterId);
      const tweensNameIt =
        state.tweenParticleLookup[chapterId]?.[ParticleIds.getParticleIdRoot(id)];
      // A chapter's tweens move to the copy only if they already name this kind of system. With
      // heart_particle-7f3a as the source the root is heart, so an existing heart entry is set to
      // the id of the copy, and without one the table stays untouched.
      if (tweensNameIt) pointTweensTo(state, copy.id, chapterId);
    });
    // Returning the dispatch makes the duplication complete only when the success action has been
    // handled too.
    return ctx.dispatch(
      new EngineParticlesActions.DuplicateParticleSystemSuccess(copy.id, chapterId),
    );
  }
  @Action(EngineParticlesActions.UpdateParticleSystem)
  updateParticleSystem(ctx: Context, action: EngineParticlesActions.UpdateParticleSystem) {
    const { id, particleSystem } = action;
    change(ctx, (state) => (state.particleSystems[id] = particleSystem));
  }
  @Action(EngineParticlesActions.DeleteParticleSystem)
  deleteParticleSystem(ctx: Context, { id }: EngineParticlesActions.DeleteParticleSystem) {
    change(ctx, (state) => {
      delete state.particleSystems[id];
      for (const chapterId in state.assignedParticles) unassign(state, id, chapterId);
      for (const chapterId in state.tweenParticleLookup) forgetTweens(state, id, chapterId);
    });
  }

  // Systems of a chapter

  @Action(EngineParticlesActions.AssignParticle)
  assignParticle(ctx: Context, { id, chapterId }: EngineParticlesActions.AssignParticle) {
    change(ctx, (state) => {
      assign(state, id, chapterId);
      pointTweensTo(state, id, chapterId);
    });
    // Comes after the recipe is stored, so whoever reacts to the new particleSystems object
    // already reads the new assignment.
    tellEngine(ctx);
  }
  @Action(EngineParticlesActions.UnassignParticle)
  unassignParticle(ctx: Context, { id, chapterId }: EngineParticlesActions.UnassignParticle) {
    change(ctx, (state) => {
      unassign(state, id, chapterId);
      forgetTweens(state, id, chapterId);
    });
    tellEngine(ctx);
  }
  @Action(EngineParticlesActions.SetParticleSystemsVisible)
  setAllVisible(ctx: Context, action: EngineParticlesActions.SetParticleSystemsVisible) {
    const { visible, chapterId } = action;
    change(ctx, ({ assignedParticles, visibleParticleSystems }) => {
      const ids = assignedParticles[chapterId] ?? [];
      // Builds the chapter's table anew from its assigned ids: a and b with visible false give a:
      // false and b: false, and flags of ids no longer assigned disappear. A chapter without
      // assignments gets an empty table.
      visibleParticleSystems[chapterId] = Object.fromEntries(ids.map((id) => [id, visible]));
    });
  }
  @Action(EngineParticlesActions.SetParticleSystemVisible)
  setVisible(ctx: Context, action: EngineParticlesActions.SetParticleSystemVisible) {
    const { id, visible, chapterId } = action;
    change(ctx, (state) => ((state.visibleParticleSystems[chapterId] ??= {})[id] = visible));
  }

  // Which of its systems a chapter's tweens mean

  @Action(EngineParticlesActions.UpdateTweenParticleLookupChapters)
  updateLookupChapters(
    ctx: Context,
    { chapterMap }: EngineParticlesActions.UpdateTweenParticleLookupChapters,
  ) {
    const lookup = ctx.getState().tweenParticleLookup;
    const tweenParticleLookup = TweenParticleLookupUtils.updateChapterIds(lookup, chapterMap);
    ctx.patchState({ tweenParticleLookup });
  }
  @Action(EngineParticlesActions.SetLookupForChapter)
  setLookup(ctx: Context, { chapterId, lookup }: EngineParticlesActions.SetLookupForChapter) {
    // Replaces the chapter's whole table, whereas pointTweensTo merges one entry into it.
    change(ctx, (state) => (state.tweenParticleLookup[chapterId] = lookup));
  }
  @Action(EngineParticlesActions.DeleteChapterLookup)
  deleteLookup(ctx: Context, { chapterId }: EngineParticlesActions.DeleteChapterLookup) {
    change(ctx, (state) => delete state.tweenParticleLookup[chapterId]);
  }

  // What the particle editor has selected

  @Action(EngineParticlesActions.SelectParticleSystem)
  selectSystem(ctx: Context, { id }: EngineParticlesActions.SelectParticleSystem) {
    // Replaces the selection instead of merging, because constraint, creator and updater indexes
    // refer to the system selected before.
    ctx.patchState({ particleSelection: { selectedParticle: id } });
  }
  @Action(EngineParticlesActions.SelectParticleConstraint)
  selectConstraint(ctx: Context, { index }: EngineParticlesActions.SelectParticleConstraint) {
    select(ctx, { selectedConstraint: index });
  }
  @Action(EngineParticlesActions.SelectParticleCreator)
  selectCreator(ctx: Context, { index }: EngineParticlesActions.SelectParticleCreator) {
    select(ctx, { selectedCreator: index });
  }
  @Action(EngineParticlesActions.SelectParticleUpdater)
  selectUpdater(ctx: Context, { index }: EngineParticlesActions.SelectParticleUpdater) {
    select(ctx, { selectedUpdater: index });
  }
}

function change(ctx: Context, recipe: (draft: Model) => unknown): void {
  // Immer throws when a recipe both edits its draft and returns another value. The void discards
  // what short arrows return, such as the result of an assignment or a delete. A recipe that
  // changes nothing yields the same state object.
  ctx.setState(produce(ctx.getState(), (draft: Model) => void recipe(draft)));
}

function select(ctx: Context, selection: ParticleSelection): void {
  // Merges, so picking a constraint keeps the selected system and the other indexes.
  ctx.patchState({ particleSelection: { ...ctx.getState().particleSelection, ...selection } });
}

/** Whoever follows the systems sees a change, though they are the same. */
function tellEngine(ctx: Context): void {
  ctx.patchState({ particleSystems: { ...ctx.getState().particleSystems } });
}

// On drafts of the state

function assign(state: Model, id: string, chapterId: string): void {
  (state.assignedParticles[chapterId] ??= []).push(id);
}

function unassign({ assignedParticles }: Model, id: string, chapterId: string): void {
  const ids = assignedParticles[chapterId] ?? [];
  // Every occurrence of the id goes, and an id that is not in the list changes nothing.
  assignedParticles[chapterId] = ids.filter((assignedId) => assignedId !== id);
}

function pointTweensTo(state: Model, id: string, chapterId: string): void {
  // The helper returns a new lookup instead of editing the one it gets, so the result must be
  // assigned back to the draft. An entry with the same root is overwritten: a root stands for one
  // system per chapter.
  state.tweenParticleLookup = TweenParticleLookupUtils.addEntryForChapter(
    chapterId,
    { [ParticleIds.getParticleIdRoot(id)]: id },
    state.tweenParticleLookup,
  );
}

function forgetTweens(state: Model, id: string, chapterId: string): void {
  delete state.tweenParticleLookup[chapterId]?.[ParticleIds.getParticleIdRoot(id)];
}
