import type { ModuleRecord } from '../engine/modules/module-record';
import type { NodeRecord } from '../engine/scene/node-record';
import { readContent } from './content-folder';
import { contentPaths } from './content-paths';
import { GERMAN } from './german';

interface Texts {
  displayName?: string;
  title?: string;
  description?: string;
}
interface Question {
  type: string;
  questionPrompt?: { markdown?: string }[];
  explanation?: { markdown?: string }[];
  data: { options?: { label: string | Texts }[] };
}

/** Stories that are also there as bookmarks. */
const BOOKMARKS = new Map([['heart', 'production/maleAdult/heart']]);
const LANGUAGES = new Map([['de', GERMAN]]);
const BOOKMARK_TRANSLATION = /^\/search\/bookmarks\/tr\/([^/]+)\/([^/]+)$/;
const MODULE_TRANSLATION = /^\/tr\/([^/]+)\/(.+)\.json$/;

/** Answers for bookmarks and translations of the sample stories, or with nothing where there is none. */
export async function answerStory(
  folder: string,
  path: string,
  query: URLSearchParams,
): Promise<object | undefined> {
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
  const [, bookmarkLanguage, bookmarkId] = path.match(BOOKMARK_TRANSLATION) ?? [];
  const [, language = bookmarkLanguage, moduleId = BOOKMARKS.get(bookmarkId)] =
    path.match(MODULE_TRANSLATION) ?? [];
  const phrases = LANGUAGES.get(language);
  const story = phrases && (await readStory(moduleId));
  return story && translate(story, phrases);
}

/** What the library says of a story. */
function describe(id: string, type: string, { displayName, description }: ModuleRecord): object {
  return { id, type, title: displayName, description, tags: ['animated', 'quiz'] };
}

function toModuleId(databaseId: string): string {
  return databaseId.replace('Condition.content.', '').replace('.json', '').replaceAll('.', '/');
}

/** The texts of the story by their places, in the language of the phrases as far as these go. */
function translate(story: ModuleRecord, phrases: Record<string, string>): object {
  const say = (text = '') => phrases[text] ?? text;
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
      options: data.options?.map(({ label }) => ({
        label: typeof label === 'string' ? say(label) : sayAll(label),
      })),
    },
  });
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
