/*
 * Messages that ask for changes to the particle systems of a story, or tell of one. They hold data
 * and no logic; NGXS finds the handlers by the static type, so each of these strings has to stay
 * unique. Systems belong to the whole story, while their use, visibility and tween names go by
 * chapter, which is why many messages carry a chapter id.
 */
import { StatePatch } from '../../shell/undo/undo.model';
import { ParticleSystemConfig } from '../engine-types';
import { TweenParticleLookup } from './engine-particles.model';

/**
 * Brings systems, their use and the tween names together, as the last two refer to systems by id.
 * The systems come as a list and are kept by id.
 */
export class SetParticleState {
  static readonly type = '[Engine Particles] Set Particle State';
  constructor(
    readonly particleSystems: ParticleSystemConfig[],
    readonly assignedParticles: Record<string, string[]>,
    readonly tweenParticleLookup: TweenParticleLookup,
  ) {}
}

export class NewParticleSystem {
  static readonly type = '[Engine Particles] New Particle System';
  constructor(
    readonly particleSystem: ParticleSystemConfig,
    readonly chapterId: string,
  ) {}
}

/**
 * The copy gets a new id, which only the success message tells. An unknown id brings no such
 * message.
 */
export class DuplicateParticleSystem {
  static readonly type = '[Engine Particles] Duplicate Particle System';
  constructor(
    readonly id: string,
    readonly targetChapterId: string,
  ) {}
}

/** The id is that of the copy. */
export class DuplicateParticleSystemSuccess {
  static readonly type = '[Engine Particles] Duplicate Particle System Success';
  constructor(
    readonly id: string,
    readonly targetChapterId: string,
  ) {}
}

export class UpdateParticleSystem {
  static readonly type = '[Engine Particles] Update Particle System';
  constructor(
    readonly id: string,
    readonly particleSystem: ParticleSystemConfig,
  ) {}
}

/**
 * Acts on all that the chapter uses: switching on also shows a system that was switched off singly
 * before.
 */
export class SetParticleSystemsVisible {
  static readonly type = '[Engine Particles] Set Particle Systems Visible';
  constructor(
    readonly visible: boolean,
    readonly chapterId: string,
  ) {}
}

export class SetParticleSystemVisible {
  static readonly type = '[Engine Particles] Set Particle System Visible';
  constructor(
    readonly id: string,
    readonly visible: boolean,
    readonly chapterId: string,
  ) {}
}

/**
 * The id is that of a system, which may be in use in several chapters at once.
 */
export class AssignParticle {
  static readonly type = '[Engine Particles] Assign Particle';
  constructor(
    readonly id: string,
    readonly chapterId: string,
  ) {}
}

export class UnassignParticle {
  static readonly type = '[Engine Particles] Unassign Particle';
  constructor(
    readonly id: string,
    readonly chapterId: string,
  ) {}
}

/**
 * Takes the system out of each chapter's list and tween names as well. Chapters left with nothing
 * keep their empty entries.
 */
export class DeleteParticleSystem {
  static readonly type = '[Engine Partiles] Delete Particle System';
  constructor(readonly id: string) {}
}

/**
 * Drops the chosen part of the system before, since its index would mean something else in the new
 * one.
 */
export class SelectParticleSystem {
  static readonly type = '[Engine Partiles] Select Particle System';
  constructor(readonly id: string) {}
}

/**
 * The index counts within the selected system, so select that first.
 */
export class SelectParticleConstraint {
  static readonly type = '[Engine Partiles] Select Particle Constraint';
  constructor(readonly index: number) {}
}

export class SelectParticleCreator {
  static readonly type = '[Engine Partiles] Select Particle Creator';
  constructor(readonly index: number) {}
}

export class SelectParticleUpdater {
  static readonly type = '[Engine Partiles] Select Particle Updater';
  constructor(readonly index: number) {}
}

/**
 * Maps old chapter ids to new ones. Saving a view as a new one must not send this: the copy's chapters get new ids, but
 * the open story keeps its own, and would lose their animations.
 */
export class UpdateTweenParticleLookupChapters {
  static readonly type = '[Engine Particles] Update Lookup Chapters';
  constructor(readonly chapterMap: Record<string, string>) {}
}

/**
 * The keys are the first parts of system ids and the values whole ids, as in valve and valve-2.
 */
export class SetLookupForChapter {
  static readonly type = '[Engine Particles] Set Lookup for chapter';
  constructor(
    readonly chapterId: string,
    readonly lookup: Record<string, string>,
  ) {}
}

/**
 * Removes the whole entry, unlike the deletion of a system, which can leave an empty one.
 */
export class DeleteChapterLookup {
  static readonly type = '[Engine Particles] Delete chapter lookup';
  constructor(readonly chapterId: string) {}
}

export class ApplyPatch {
  static readonly type = '[Engine Particles] Apply Patch';
  constructor(readonly patches: StatePatch[]) {}
}
