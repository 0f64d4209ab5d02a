/**
 * Report both load shares at once, or set them back to the start.
 */
export class SetProgress {
  static readonly type = '[Engine Progress] Set Progress';
  constructor(
    readonly storyLoadProgress: number,
    readonly chunkLoadProgress: number,
  ) {}
}

export class ResetProgress {
  static readonly type = '[Engine Progress] Reset Progress';
}
