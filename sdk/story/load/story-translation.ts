/*
 * Writes the texts of a translation over those of a story record, in place. Chapters, annotations,
 * hotspots, quiz questions and their blocks are walked side by side with the translation's lists
 * and paired by index, while the structures of the scene graph are looked up by object id. A
 * translation that stops half way therefore gives a story in two languages, not one with holes. As
 * the record itself is changed, a caller who still needs the original has to get it again.
 */
import { ModuleRecord } from './module-record';

/** The texts of a story in another language. They belong to the record's parts by their position, never by id. */
export interface StoryTranslation {
  displayName?: string;
  description?: string;
  /** The names of the structures, by object id. */
  objects?: Record<string, string>;
  chapters?: ChapterTranslation[];
}

interface MetaInfo {
  title?: string;
  description?: string;
}

interface ChapterTranslation extends MetaInfo {
  annotations?: MetaInfo[];
  hotspots?: MetaInfo[];
  quizQuestions?: QuestionTranslation[];
}

interface TextBlock {
  markdown?: string;
}

interface QuestionTranslation {
  nextLabel?: string;
  questionPrompt?: TextBlock[];
  explanation?: TextBlock[];
  data?: { options?: { label?: string | MetaInfo }[] };
}

/** A quiz question as the record stores it. */
interface StoredQuestion extends QuestionTranslation {
  type?: string;
}

interface StoredNode {
  objectId?: string;
  displayName?: string;
  objects?: StoredNode[];
}

/** Writes the translation into the record. What the translation lacks stays as it is. */
export function translateStory(story: ModuleRecord, translation: StoryTranslation): ModuleRecord {
  const { displayName, description, objects = {}, chapters } = translation;
  if (displayName) story.displayName = displayName;
  if (description) story.description = description;
  // The roots keep their own names: the walk starts with their children. A name given for the id
  // of a root has no effect.
  for (const root of story.sceneGraph ?? []) {
    for (const node of (root.objects ?? []) as StoredNode[]) translateObject(node, objects);
  }
  translateEach(story.chapters, chapters, (chapter, entry) => {
    translateMetaInfo(chapter, entry);
    translateEach(chapter.annotations, entry.annotations, translateMetaInfo);
    translateEach(chapter.hotspots as MetaInfo[], entry.hotspots, translateMetaInfo);
    const questions = chapter['quizQuestions'] as StoredQuestion[] | undefined;
    translateEach(questions, entry.quizQuestions, translateQuizQuestion);
  });
  return story;
}

export function translateMetaInfo(target: object, { title, description }: MetaInfo): void {
  // A chapter carries its title as `displayName`, a hotspot as `title`, so one entry shape serves
  // both. A field that the target lacks is not added.
  if (title && Object.hasOwn(target, 'displayName')) Object.assign(target, { displayName: title });
  if (title && 'title' in target) target.title = title;
  if (description && 'description' in target) target.description = description;
}

export function translateObject(node: StoredNode, names: Record<string, string>): void {
  const { objectId = '', objects } = node;
  // An own-property check keeps an id such as "constructor" from finding an inherited member of
  // the names object. Unlike the other texts, an empty name is written too.
  if (Object.hasOwn(names, objectId)) node.displayName = names[objectId];
  for (const part of objects ?? []) translateObject(part, names);
}

export function translateQuizQuestion(question: StoredQuestion, entry: QuestionTranslation): void {
  if (entry.nextLabel) question.nextLabel = entry.nextLabel;
  translateEach(question.questionPrompt, entry.questionPrompt, translateBlock);
  translateEach(question.explanation, entry.explanation, translateBlock);
  translateEach(question.data?.options, entry.data?.options, (option, { label }) => {
    if (!label) return;
    // Only in 'label-anatomy' questions is a label an object with title and description, which is
    // translated field by field. In the others it is replaced whole.
    if (question.type !== 'label-anatomy') option.label = label;
    else if (option.label) translateMetaInfo(option.label as MetaInfo, label as MetaInfo);
  });
}

function translateBlock(block: TextBlock, { markdown }: TextBlock): void {
  if (markdown) block.markdown = markdown;
}

/** Pairs targets and entries by position, as far as both exist. */
function translateEach<Target, Entry>(
  targets: Target[] | undefined,
  entries: Entry[] | undefined,
  translate: (target: Target, entry: Entry) => void,
): void {
  // A missing entry skips its target without shifting those after it, and entries beyond the last
  // target are ignored.
  targets?.forEach((target, index) => {
    const entry = entries?.[index];
    if (entry) translate(target, entry);
  });
}
