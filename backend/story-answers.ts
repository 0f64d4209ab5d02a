/*
 * Turns the JSON of sample stories into answers to searches, bookmark look-ups, structure
 * descriptions and translations. answerStory compares the path with its routes one after the
 * other, reads the story that the route needs, and has a helper shape the reply. Module ids, with
 * slashes, and database ids, with dots, are converted on the way in and out. No state is kept
 * between calls, and undefined tells the caller that there is no answer here.
 */
import type { ModuleRecord } from '../engine/modules/module-record';
import type { NodeRecord } from '../engine/scene/node-record';
import { readContent } from './content-folder';
import { contentPaths } from './content-paths';
import { DESCRIPTIONS } from './descriptions';
import { GERMAN } from './german';

interface Texts {
  displayName?: string;
  title?: string;
  description?: string;
}
interface StoryItem extends Texts {
  id: string;
  type: string;
  module_name?: string;
  tags: string[];
  thumbnail_url: string;
}
interface Question {
  type: string;
  questionPrompt?: { markdown?: string }[];
  explanation?: { markdown?: string }[];
  data?: { options?: { label: string | Texts }[] };
}

const BODY = 'production/maleAdult/maleAdult_standard.json';
/** The stories that a search finds. */
export const STORIES = ['production/maleAdult/heart', BODY];
/** Stories that are also there as bookmarks. */
const BOOKMARKS = new Map([['heart', 'production/maleAdult/heart']]);
export const LANGUAGES = new Map([['de', GERMAN]]);
export const BOOKMARK_TRANSLATION = /^\/search\/bookmarks\/tr\/([^/]+)\/([^/]+)$/;
const MODULE_TRANSLATION = /^\/tr\/([^/]+)\/(.+\.json)$/;
const ABOUT_DESCRIPTIONS = '/descriptions.html';

/** Answers what is asked about the sample stories and their structures, or with nothing where there is none. */
export async function answerStory(
  folder: string,
  path: string,
  query: URLSearchParams,
): Promise<object | undefined> {
  // Takes undefined too, so a bookmark that the map lacks ends as a missing story, without a read.
  const readStory = async (moduleId: string | undefined): Promise<ModuleRecord | undefined> => {
    const bytes = moduleId && (await readContent(folder, contentPaths.module(moduleId)));
    return bytes ? JSON.parse(bytes.toString()) : undefined;
  };
  if (path === '/search/bookmarks/data') {
    const bookmark = await readStory(BOOKMARKS.get(query.get('be') ?? ''));
    return bookmark && { results: { bookmark } };
  }
  if (path === '/ws/search/bookmarks') {
    const id = query.get('eid') ?? '';
    const story = await readStory(BOOKMARKS.get(id));
    return story && { results: { bookmark_info: describe(id, 'bookmark', story) } };
  }
  if (path === '/search/conditions') {
    const id = query.get('q') ?? '';
    const story = await readStory(toModuleId(id));
    return { results: story ? [describe(id, 'module', story)] : [] };
  }
  if (path === '/search') {
    // Without k this is a single empty word, which every text includes, so each story matches.
    const words = (query.get('k') ?? '').toLowerCase().split(/\s+/);
    const stories = await Promise.all(STORIES.map(readStory));
    // Missing stories are dropped only here, where the index still points at the same entry of
    // STORIES.
    const items = stories.flatMap((found, index) =>
      found ? [describe(toDatabaseId(STORIES[index]), 'module', found)] : [],
    );
    const hasWords = ({ title, description }: Texts) =>
      words.every((word) => `${title} ${description}`.toLowerCase().includes(word));
    // From "live" "quiz" this takes live, the blank between them, and quiz. hasTags passes over
    // the blank and live, so only quiz has to be among the item's tags.
    const wanted = (query.get('t') ?? '').match(/[^"]+(?=")/g) ?? [];
    const hasTags = ({ tags }: StoryItem) =>
      wanted.every((tag) => !tag.trim() || tag === 'live' || tags.includes(tag));
    return { results: items.filter((item) => hasWords(item) && hasTags(item)) };
  }
  if (path === '/search/descriptions') {
    const body = await readStory(BODY);
    const description =
      body && describeStructure(body, query.get('name') ?? '', query.get('ol') ?? 'en');
    return description && { results: description };
  }
  // /search/bookmarks/tr/de/heart yields de and heart, which the defaults below turn into the
  // language and the bookmark's module id. /tr/de/production/maleAdult/heart.json brings both
  // itself. On other paths the language stays undefined, so no phrases are found and the answer is
  // undefined.
  const [, bookmarkLanguage, bookmarkId] = path.match(BOOKMARK_TRANSLATION) ?? [];
  const [, language = bookmarkLanguage, moduleId = BOOKMARKS.get(bookmarkId)] =
    path.match(MODULE_TRANSLATION) ?? [];
  const phrases = LANGUAGES.get(language);
  const story = phrases && (await readStory(moduleId));
  return story && translate(story, phrases);
}

/** What the library says of a story. Bookmarks come with the picture that covers the viewer until they are open. */
function describe(id: string, type: string, story: ModuleRecord): StoryItem {
  const { displayName, description, chapters = [] } = story;
  const hasQuiz = chapters.some((chapter) => chapter['quizQuestions']);
  const size = type === 'bookmark' ? 'large' : 'small';
  return {
    id,
    type,
    ...(type === 'module' && { module_name: toModuleId(id) }),
    title: displayName,
    description,
    tags: hasQuiz ? ['animated', 'Animated', 'quiz'] : [],
    thumbnail_url: `/thumbs/${type}s/${toModuleId(id)}/${size}/index.jpg`,
  };
}

/** The name comes in the language of the view. */
function describeStructure(
  { sceneGraph = [] }: ModuleRecord,
  name: string,
  language: string,
): object | undefined {
  const phrases = LANGUAGES.get(language) ?? {};
  // Searches depth first and returns leaves only: a group that bears the name is searched for a
  // leaf of that name instead.
  const find = (nodes: NodeRecord[]): NodeRecord | undefined => {
    for (const node of nodes) {
      const { displayName = '', objects } = node;
      const isNamed = displayName === name || phrases[displayName] === name;
      const found = isNamed && !objects ? node : find(objects ?? []);
      if (found) return found;
    }
    return undefined;
  };
  // The node's description serves as its Latin term. If no leaf is found, or it has no such term,
  // there is no answer, even where DESCRIPTIONS has a text.
  const { displayName = '', description: latin } = find(sceneGraph) ?? {};
  // Right Lung takes a text of its own if there is one, else that of Lung.
  const texts =
    DESCRIPTIONS[displayName] ?? DESCRIPTIONS[displayName.replace(/^(Right|Left) /, '')];
  if (!latin) return undefined;
  return {
    ...(latin !== name && { latin_term: latin }), // or it would stand there twice
    ...(texts && {
      description: texts[language] ?? texts.en,
      source: 'sample',
      url: ABOUT_DESCRIPTIONS,
    }),
  };
}

/**
 * The extension goes first, so that ids with and without it both end in a single .json:
 * production/maleAdult/heart becomes Condition.content.production.maleAdult.heart.json.
 */
function toDatabaseId(moduleId: string): string {
  return `Condition.content.${moduleId.replace('.json', '').replaceAll('/', '.')}.json`;
}

/**
 * Undoes toDatabaseId, except that the extension does not come back. Prefix and suffix must go
 * before the dots turn into slashes. An id without dots, such as heart, stays as it is, which lets
 * describe use this for bookmarks as well.
 */
function toModuleId(databaseId: string): string {
  return databaseId.replace('Condition.content.', '').replace('.json', '').replaceAll('.', '/');
}

/** The texts of the story by their places, in the language of the phrases as far as these go. */
export function translate(story: ModuleRecord, phrases: Record<string, string>): object {
  // Looks up paragraph by paragraph, so a text with phrases for only some of them comes out mixed.
  // A missing text counts as an empty one.
  const say = (text = '') =>
    text
      .split('\n\n')
      .map((paragraph) => phrases[paragraph] ?? paragraph)
      .join('\n\n');
  const sayAll = ({ displayName, title = displayName, description }: Texts) => ({
    title: say(title),
    description: say(description),
  });
  const sayBlocks = (blocks: { markdown?: string }[] = []) =>
    blocks.map(({ markdown }) => ({ markdown: say(markdown) }));
  const sayQuestion = ({ questionPrompt, explanation, data }: Question) => ({
    questionPrompt: sayBlocks(questionPrompt),
    explanation: sayBlocks(explanation),
    data: {
      options: data?.options?.map(({ label }) => ({
        label: typeof label === 'string' ? say(label) : sayAll(label),
      })),
    },
  });
  // Flat, by objectId, for groups and leaves at any depth. Structures without a phrase are left
  // out rather than listed with their untranslated name.
  const objects: Record<string, string> = {};
  const nameParts = (node: NodeRecord): void => {
    const name = phrases[node.displayName ?? ''];
    if (name) objects[node.objectId!] = name;
    node.objects?.forEach(nameParts);
  };
  story.sceneGraph?.forEach(nameParts);
  return {
    displayName: say(story.displayName),
    description: say(story.description),
    objects,
    chapters: story.chapters?.map((chapter) => ({
      ...sayAll(chapter),
      hotspots: (chapter.hotspots as Texts[] | undefined)?.map(sayAll),
      quizQuestions: (chapter['quizQuestions'] as Question[] | undefined)?.map(sayQuestion),
    })),
  };
}
