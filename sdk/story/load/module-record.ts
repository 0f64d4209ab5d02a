/** A story as it is stored, and as the engine reads it. */
export type ModuleRecord = Parameters<typeof Orvex.modules.create>[1];
export type ChapterRecord = NonNullable<ModuleRecord['chapters']>[number];
