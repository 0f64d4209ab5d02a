/*
 * Checks which elements the viewer shows when the address, the embedding page, the chapter and the
 * quiz each have their say. Every case fills a test store with such wishes, runs
 * watchElementSettings and compares the resulting UI state with DefaultUIConfig. The differences
 * are written as one line of text, so a case is just a pair of wishes and expected line. The table
 * goes from single parameters to conflicts between the sources, which fix their order of
 * precedence.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { watchElementSettings } from '../../app/widget-master/dynamic-layout';
import { PendoService } from '../../shell/analytics/pendo.service';
import { DefaultUIConfig } from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import { getUI } from '../../shell/view/view.selectors';
import { ViewState } from '../../shell/view/view.state';
import { widgetDefaults } from '../../shell/widget/widget.model';
import { StoryChaptersStateDefaults } from '../../story/chapters/story-chapters.model';
import { QuizStateDefaults } from '../../story/quiz/quiz.model';

/**
 * A source that is left out says nothing: the address becomes an empty object, the page's
 * configuration null, and the chapter has no ui of its own.
 */
interface Wishes {
  address?: object;
  page?: object;
  chapter?: object;
  quiz?: boolean;
}

/** What the wishes decide: elements that come (+) and go (-), and other settings. */
function getChanges({ address = {}, page, chapter, quiz = false }: Wishes): string {
  const selected = { id: 'c', ui: chapter && { config: chapter } };
  TestBed.configureTestingModule({
    providers: [
      provideTestStore([ViewState], {
        widget: { ...widgetDefaults, widgetUrlConfig: address, widgetApiConfig: page ?? null },
        storyChapters: {
          ...StoryChaptersStateDefaults,
          chapters: [selected],
          selectedChapter: 'c',
        },
        quiz: { ...QuizStateDefaults, quizModeActive: quiz },
      }),
      { provide: PendoService, useValue: {} },
    ],
  });
  // Needs an injection context, and has to run before the snapshot below, which would otherwise
  // hold the state from before the wishes.
  TestBed.runInInjectionContext(watchElementSettings);
  const ui = TestBed.inject(Store).selectSnapshot(getUI);
  // Goes through the defaults, so an element or field that they lack is never reported.
  const changes = Object.entries(DefaultUIConfig).flatMap(([name, before]) => {
    const now = { ...ui[name as keyof typeof ui] } as Record<string, unknown>;
    return Object.entries(before)
      .filter(([field, value]) => now[field] !== value && now[field] != null)
      .map(([field]) => {
        // Goes by truthiness: ui-tools=0 leaves a 0 in enable, which differs from true and reads
        // as -tools.
        if (field === 'enable') return `${now[field] ? '+' : '-'}${name}`;
        return `${name}.${field}=${now[field]}`;
      });
  });
  // Sorting makes the result independent of the order of the defaults. By character code "+" comes
  // before "-", and both before letters, so expected lines must be written in that order.
  return changes.sort().join(' ');
}

/**
 * Both quiz cases expect this same line, the second although page and chapter ask for the search.
 */
const OFF_IN_QUIZ = '-anatomyLabels -labels -legend -pagination -search -toggleLabels';

describe('the elements of the viewer', () => {
  // Some cases rest on rules of the parsers. With ui-info true and ui-panel false, column and
  // drawer stay, because one true is enough. The loader "round" is no known template and changes
  // nothing. With ui-all false, the description stays since that list does not name it, and logo
  // and legend stay since they are always on. In the conflicts, a page's null for the tools lets
  // the address decide, and ui-nav=true keeps the camera against the chapter's nav: false.
  it.each<[Wishes, string]>([
    // The address
    [{}, ''],
    [{ address: { 'ui-info': false } }, '-column -description -drawer -titleOnly'],
    [{ address: { 'ui-info': true, 'ui-panel': false } }, ''],
    [{ address: { 'ui-info': 1 } }, ''],
    [{ address: { 'ui-panel': false } }, '-column -drawer'],
    [{ address: { 'ui-info-expand': true } }, 'drawer.isExpandedInitially=true'],
    [{ address: { 'ui-anatomy-descriptions': true } }, '+nodeInfo'],
    [{ address: { 'ui-tools': 0 } }, '-tools'],
    [{ address: { 'ui-toolbar': false } }, '-toolbar'],
    [{ address: { 'ui-audio': false } }, '-audio'],
    [{ address: { 'ui-fullscreen': false } }, '-fullscreen'],
    [{ address: { 'ui-help': false } }, '-help'],
    [{ address: { 'ui-nav': false } }, '-camera'],
    [{ address: { 'ui-presenter': true } }, '+presenter'],
    [{ address: { 'ui-menu': false } }, '-menu'],
    [{ address: { 'ui-tour': false } }, '-pagination'],
    [{ address: { 'ui-search': false } }, '-search'],
    [{ address: { 'ui-object-tree': false } }, '-search'],
    [{ address: { 'ui-object-tree': false, 'ui-search': true } }, ''],
    [{ address: { 'ui-qv': false } }, '-logo'],
    [{ address: { 'ui-logo': false } }, '-logo'],
    [{ address: { 'ui-qv.link': false } }, 'logo.isHyperLink=false'],
    [{ address: { 'ui-logo.islink': false } }, 'logo.isHyperLink=false'],
    [{ address: { 'ui-labels': false } }, '-labels'],
    [{ address: { 'ui-label-list': true } }, '+labelList'],
    [{ address: { 'ie-warning': false } }, '-internetExplorerWarning'],
    [{ address: { 'ui-anatomy-labels': false } }, '-anatomyLabels'],
    [{ address: { 'ui-tutorial': true } }, '+tutorial'],
    [{ address: { 'ui-legend': false } }, '-legend'],
    [{ address: { 'ui-undo': false } }, '-undo'],
    [{ address: { 'ui-reset': false } }, '-undo'],
    [{ address: { 'ui-whiteboard': false } }, '-whiteboard'],
    [{ address: { 'ui-visibility-layers': false } }, '-visibilityLayers'],
    [{ address: { 'ui-layers': false } }, '-visibilityLayers'],
    [{ address: { 'ui-context-actions': false } }, '-contextActions'],
    [{ address: { 'ui-loader': 'none' } }, '-loader loader.template=none'],
    [{ address: { 'ui-loader': 'circle' } }, 'loader.template=circle'],
    [{ address: { 'ui-loader': 'round' } }, ''],
    [{ address: { 'ui-scrubber': true } }, 'media.template=full'],
    [{ address: { 'ui-scrubber.chapters': true } }, 'media.template=full'],
    [{ address: { 'ui-scrubber.tour': false } }, ''],
    [{ address: { 'ui-media-controls': 'full', 'ui-scrubber': false } }, 'media.template=full'],
    [
      { address: { 'ui-media-controls': 'none', 'ui-scrubber': true } },
      '-media media.template=none',
    ],
    [
      { address: { 'ui-all': false, 'ui-tools': true } },
      '-audio -camera -column -contextActions -drawer -fullscreen -help -loader -menu -pagination -search ' +
        '-titleOnly -toolbar -undo -visibilityLayers -whiteboard loader.template=none',
    ],

    // The embedding page comes first, then the address, then the chapter
    [{ page: { tools: false }, address: { 'ui-tools': true } }, '-tools'],
    [{ page: { tools: null }, address: { 'ui-tools': false } }, '-tools'],
    [{ page: { media: 'none' }, chapter: { scrubber: true } }, '-media media.template=none'],
    [{ address: { 'ui-nav': true }, chapter: { nav: false, info: false } }, '-column -drawer'],

    // The chapter
    [{ chapter: { fullscreen: false, objectTree: false } }, '-fullscreen -search'],
    [{ chapter: { nav: false, loader: 'circle' } }, '-camera loader.template=circle'],
    [
      { chapter: { whiteboard: false, visibilityLayers: false, contextActions: false } },
      '-contextActions -visibilityLayers -whiteboard',
    ],
    [{ chapter: { playPause: false } }, '-media media.template=none'],
    [{ chapter: { playPause: true, scrubber: true } }, 'media.template=full'],
    [{ chapter: { mediaControls: 'full' } }, 'media.template=full'],

    // The quiz has the last word
    [{ quiz: true }, OFF_IN_QUIZ],
    [{ quiz: true, page: { search: true }, chapter: { objectTree: true } }, OFF_IN_QUIZ],
  ])('follow %j: %s', (wishes, changes) => {
    expect(getChanges(wishes)).toBe(changes);
  });

  it('leave some things open when all are asked for', () => {
    // Called only to set up the store; its text would not help, since it leaves out the very nulls
    // that are checked here.
    getChanges({ address: { 'ui-all': true } });
    const { labels, logo } = TestBed.inject(Store).selectSnapshot(getUI);
    // Both entries are null in the expansion of ui-all, and null replaces the default where
    // undefined would not.
    expect([labels.enable, logo.isHyperLink]).toEqual([null, null]);
  });
});
