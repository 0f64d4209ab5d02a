/** A story as it is stored, and as the engine reads it. */
export type ModuleRecord = Parameters<typeof Orvex.modules.create>[1];
export type ChapterRecord = NonNullable<ModuleRecord['chapters']>[number];

/** Takes what came as the story of that id. Throws when it holds nothing that could be shown. */
export function readModuleRecord(id: string, answer: unknown): ModuleRecord {
  const story = answer as ModuleRecord | null | undefined;
  const { chapters, sceneGraph } = story ?? {};
  if (!isListOfRecords(chapters) || !chapters.length || !isListOfRecords(sceneGraph ?? [])) {
    throw new Error(`There is no story in ${id}`);
  }
  // So the engine would name them as well, but in a copy of its own.
  chapters.forEach((chapter, index) => (chapter.id ??= `${id}_${index}`));
  return story!;
}

function isListOfRecords(value: unknown): value is ChapterRecord[] {
  return Array.isArray(value) && value.every((entry) => entry && typeof entry === 'object');
}
