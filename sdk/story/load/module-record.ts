/** A story as it is stored, and as the engine reads it. */
export type ModuleRecord = Parameters<typeof Orvex.modules.create>[1];
export type ChapterRecord = NonNullable<ModuleRecord['chapters']>[number];

/**
 * Takes what came as the story of that id, without what nobody could read. Throws when it holds nothing that could be
 * shown.
 */
export function readModuleRecord(id: string, answer: unknown): ModuleRecord {
  const story = answer as ModuleRecord | null | undefined;
  const { chapters, sceneGraph = [] } = story ?? {};
  if (Array.isArray(chapters) && Array.isArray(sceneGraph)) {
    Orvex.modules.leaveOutDamage(id, story!);
    createAppShape()(story, id);
  }
  if (!story?.chapters?.length || !Array.isArray(sceneGraph)) {
    throw new Error(`There is no story in ${id}`);
  }
  nameChapters(id, story.chapters);
  return story;
}

/** Numbers and names that come twice would lead to another chapter, or to none. */
function nameChapters(storyId: string, chapters: ChapterRecord[]): void {
  const taken = new Set<string>();
  chapters.forEach((chapter, index) => {
    // So the engine would name it as well, but in a copy of its own.
    const ownName = `${storyId}_${index}`;
    let id = `${chapter.id ?? ownName}`;
    if (taken.has(id)) id = ownName;
    while (taken.has(id)) id += '_';
    taken.add(id);
    chapter.id = id;
  });
}

/** What the app reads of a story, were it something else than this, would keep it closed. */
function createAppShape() {
  const { list, map, numbers, record, text } = Orvex.utils.shapes;
  const image = record({ urls: record({ default: text, small: text }), caption: text, alt: text });
  const contentBlocks = list(record({ markdown: text, images: list(image) }));
  const anchor = { objectId: text, pos: numbers, barycentric: numbers };
  const tag = { title: text, description: text, labelOffset: numbers };
  const look = { className: text, actions: list(text), contentBlocks, label: record() };
  const question = { questionPrompt: contentBlocks, explanation: contentBlocks };
  return record({
    chapters: list(
      record({
        displayName: text,
        description: text,
        annotations: list(record({ ...anchor, ...tag })),
        hotspots: list(record({ ...anchor, ...tag, ...look })),
        contentBlocks,
        legend: list(record({ label: text, colors: numbers })),
        quizQuestions: list(record({ ...question, data: record({ options: list(record()) }) })),
        thumbnails: record({ small: text, large: text }),
        transitions: map(record()),
        visibilityLayers: record({
          layers: list(record({ objectIds: list(text) }, ['objectIds'])),
        }),
      }),
    ),
  });
}
