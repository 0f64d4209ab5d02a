/*
 * Shows sample content blocks twice, in the normal and in the compact layout, without an engine or
 * a real chapter. Pictures are drawn as SVG data addresses, so nothing has to be loaded from a
 * server. Small replacements for the store, the animation service and the engine drive the ticker
 * strip from the browser's animation frames. They are provided on the component, so they reach
 * only what is rendered inside it.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Store } from '@ngxs/store';
import { animationFrames, map, NEVER, of } from 'rxjs';
import { EngineEvent } from '../../../engine-bridge/engine-event';
import { EngineService } from '../../../engine-bridge/engine.service';
import { AnimationService } from '../../../story/animation/animation.service';
import { ContentBlock, ContentBlockType } from '../../../story/chapters/content-block';
import { ContentBlocksComponent } from '../content-blocks/content-blocks.component';

const CHAPTER_LENGTH = 10; // seconds
/**
 * Relative steps that add up to 160 across and 0 down. Four beats thus fill the width of 640
 * exactly and end at the height they began, so looped copies join without a gap or a jump.
 */
const BEAT = 'l40 0 8 -12 8 12 12 0 6 8 10 -48 10 56 6 -16 20 0 12 -16 14 16 14 0';
const TRACE = draw(
  640,
  80,
  `<path d="M0 52${BEAT.repeat(4)}" fill="none" stroke="#b3362b" stroke-width="2"/>`,
);
/**
 * Only default is given, so the images block has no small address and falls back to this one.
 */
const [wide, high, small] = [
  [800, 300],
  [300, 600],
  [60, 40],
].map(([width, height]) => ({
  default: draw(width, height, `<ellipse cx="50%" cy="50%" rx="50%" ry="50%" fill="#3452ad"/>`),
}));

function draw(width: number, height: number, shapes: string): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${shapes}</svg>`;
  // The encoding is needed: the # of a colour would otherwise start the fragment and cut the
  // picture off.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/** A chapter that plays without end. */
const playingChapter = [
  { provide: Store, useValue: { select: () => of('chapter') } },
  {
    provide: AnimationService,
    useValue: {
      getChapterLocalTimerange: () => ({ firstTime: 0, lastTime: CHAPTER_LENGTH }),
      getTime: () => 0,
      // The times sent below already count from the start of the chapter, so nothing is converted.
      getLocalTime: (time: number) => time,
    },
  },
  {
    provide: EngineService,
    useValue: {
      // Elapsed milliseconds become seconds that start over after each chapter: 12500 gives 12.5 %
      // 10 = 2.5, a quarter of the strip. Other events, such as scrubbing, never fire.
      getEvent: (event: string) =>
        event === EngineEvent.TimelinePlaying
          ? animationFrames().pipe(
              map(({ elapsed }) => ({ time: (elapsed / 1000) % CHAPTER_LENGTH })),
            )
          : NEVER,
    },
  },
];

@Component({
  selector: 'app-content-section',
  imports: [ContentBlocksComponent],
  providers: playingChapter,
  template: `
    <div class="columns">
      <div>
        <h2>Content blocks</h2>
        <app-content-blocks [contentBlocks]="blocks" />
      </div>
      <div>
        <h2>Compact, without strips</h2>
        <app-content-blocks [contentBlocks]="blocks" layout="compact" exclude="ticker" />
      </div>
    </div>
  `,
  styleUrl: './section.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ContentSectionComponent {
  /**
   * The blocks cover different cases: pictures with and without a caption, wide, high and tiny
   * ones, and a block with a single picture, for which ImagesBlockComponent shows no navigation.
   */
  protected readonly blocks: ContentBlock[] = [
    {
      type: ContentBlockType.Ticker,
      loopImage: true,
      images: [{ urls: { default: TRACE }, caption: 'The *current* of the heart' }],
    },
    {
      type: ContentBlockType.Markdown,
      markdown:
        'First the two **atria** fill the [ventricles](https://site.example), then the two ventricles press the ' +
        'blood into the arteries.\n\n- Systole\n- Diastole\n\n' +
        'Ein langes Wort: Herzkranzgefäßverengungsfrüherkennungsuntersuchungsterminvereinbarung.',
    },
    {
      type: ContentBlockType.Images,
      images: [
        { urls: wide, caption: 'A *wide* picture', alt: 'A wide ellipse' },
        { urls: high, caption: 'A high picture', alt: 'A high ellipse' },
        { urls: small, alt: 'A small ellipse' },
      ],
    },
    { type: ContentBlockType.Images, images: [{ urls: wide, alt: 'A wide ellipse' }] },
  ];
}
