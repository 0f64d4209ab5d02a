/*
 * Rebuilds the generated part of the API page from the comments that readApi collects. The
 * beginning written by hand is kept up to the mark, and the topics follow in the order of the
 * table. Topics and code are checked against each other both ways, so a name missing on either
 * side stops the run. Importing the module writes nothing; running it as a script overwrites the
 * page.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import prettier from 'prettier';
import { readApi, type ApiEntry } from './read-api';

/**
 * Resolved from this module's place, so the working directory does not matter.
 */
const PAGE = fileURLToPath(new URL('../docs/api.md', import.meta.url));
/**
 * Must stand in the page exactly like this. Without it the whole old page would count as the
 * beginning.
 */
const MARK = '<!-- From here on, `npm run api-page` writes the page from the code. -->';

/** What a page needs, by what its author wants to do. Calls come first, then events. */
const TOPICS = {
  'Lead through a story': [
    ...['scene.metadata', 'timeline.info', 'timeline.set', 'timeline.nextChapter'],
    ...['timeline.previousChapter', 'timeline.play', 'timeline.pause', 'scene.load'],
    ...['timeline.chapterTransition', 'timeline.playing', 'timeline.completed'],
    ...['orvex.ready', 'scene.loaded', 'scene.ready', 'orvex.error'],
  ],
  'Show structures': [
    ...['scene.info', 'scene.selectObjects', 'scene.showObjects', 'scene.isolateObject'],
    ...['scene.colorObject', 'scene.uncolorObject', 'scene.enableXray', 'scene.disableXray'],
    ...['scene.setLayersSliderPosition', 'clip.set', 'clip.reset'],
    ...['scene.setClickMode', 'scene.reset'],
    ...['scene.picked', 'scene.objectsSelected', 'scene.objectsShown'],
  ],
  'Move the camera': [
    ...['camera.set', 'camera.orbit', 'camera.zoom', 'camera.reset', 'camera.info'],
    ...['camera.disableChapterCamera', 'camera.enableChapterCamera', 'camera.updated'],
  ],
  'Write on the model': [
    ...['annotations.create', 'annotations.update', 'annotations.info', 'labels.hide'],
    ...['labels.show', 'labels.setScale', 'annotations.destroy', 'labels.picked'],
  ],
  'Ask questions': [
    ...['quiz.info', 'quiz.set', 'quiz.enter', 'quiz.submit', 'quiz.next', 'quiz.previous'],
    ...['quiz.select', 'quiz.reset', 'quiz.exit'],
    ...['quiz.entered', 'quiz.answerSelected', 'quiz.answerSubmitted', 'quiz.completed'],
    ...['quiz.exited'],
  ],
  'Fit the viewer into your page': [
    ...['ui.setDisplay', 'ui.resetDisplay', 'ui.getBackground', 'ui.setBackground'],
    ...['ui.setScrollCaptureMode', 'ui.setTutorial', 'input.disable', 'input.enable'],
  ],
  'Keep what one sees': ['ui.snapshot', 'scene.capture', 'scene.restore', 'native.share'],
};

/** The page for those who embed the viewer, as it should be. Its beginning is written by hand. */
export async function createApiPage(): Promise<string> {
  // Splitting removes the mark, which is why it is added again when the page is joined.
  const [beginning] = readFileSync(PAGE, 'utf8').split(MARK);
  const api = readApi();
  const topics = Object.entries(TOPICS).map(([title, names]) => {
    const entries = names.map((name) => {
      const entry = api.get(name);
      if (!entry) throw new Error(`No comment in the code describes ${name}`);
      // Entries are used up as they are written, so those left at the end have no topic. A name
      // listed twice fails at its second lookup.
      api.delete(name);
      return writeEntry(name, entry);
    });
    return [`## ${title}`, ...entries].join('\n\n');
  });
  if (api.size) throw new Error(`No topic of the page lists ${[...api.keys()].join(', ')}`);
  const options = await prettier.resolveConfig(PAGE);
  const page = [beginning + MARK, ...topics].join('\n\n');
  // The parser is named because format receives text without a file path to infer it from.
  return prettier.format(page, { ...options, parser: 'markdown' });
}

/**
 * Facts that an entry lacks are dropped; with none at all, the last part is an empty string.
 */
function writeEntry(name: string, { text, example, takes, answers, brings }: ApiEntry): string {
  const facts = [
    takes && `Takes \`${takes}\`.`,
    answers && `Answers \`${answers}\`.`,
    brings && `Comes with \`${brings}\`.`,
  ];
  const code = `\`\`\`js\n${example}\n\`\`\``;
  return [`### ${name}`, text, code, facts.filter(Boolean).join(' ')].join('\n\n');
}

if (process.argv[1] === fileURLToPath(import.meta.url)) writeFileSync(PAGE, await createApiPage());
