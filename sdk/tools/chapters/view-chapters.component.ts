/*
 * Lists the chapters of the story in a menu and passes the chosen one to the view service. The
 * list, the selection, the viewed chapters and the thumbnails are signals from the store, so the
 * component keeps no copy that could get out of step. With more than one chapter the projected
 * content sits inside a button that opens the menu; otherwise it is shown bare. The items exist
 * only while the menu is rendered, which is why moving the focus to the current chapter has to
 * wait for a render.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  inject,
  Injector,
  input,
  viewChild,
  viewChildren,
  ViewEncapsulation,
} from '@angular/core';
import {
  MatMenu,
  MatMenuContent,
  MatMenuItem,
  MatMenuTrigger,
  MenuPositionY,
} from '@angular/material/menu';
import { Store } from '@ngxs/store';
import { toContentAddress } from '../../shell/http/content-address';
import { StoryChapter } from '../../story/chapters/story-chapter';
import * as ChapterSelectors from '../../story/chapters/story-chapters.selectors';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { getRegisteredThumbnails } from '../../story/pictures/story-thumbnails.selectors';
import { PinButtonComponent, PinButtonShape } from '../../ui/kit/pin-button.component';
import { toCssUrl } from '../../ui/text/css-url';
import { ElementIdPipe } from '../../ui/text/element-id.pipe';
import { ViewService } from '../../ui/view-service/view.service';

/** The menu of all chapters. Whatever is put inside opens it, unless there is only one. */
@Component({
  selector: 'app-view-chapters',
  imports: [
    ElementIdPipe,
    MatMenu,
    MatMenuContent,
    MatMenuItem,
    MatMenuTrigger,
    NgTemplateOutlet,
    PinButtonComponent,
    StoryLanguageDirective,
  ],
  template: `
    <ng-template #trigger><ng-content /></ng-template>
    @if (chapters().length > 1) {
      <button
        app-pin-button
        class="w-100 h-100"
        buttonType="ghost"
        buttonAlign="left"
        fill
        data-test="viewChaptersButton"
        [buttonShape]="buttonShape()"
        [matMenuTriggerFor]="chapterMenu"
        (menuOpened)="handleMenuOpened()"
      >
        <ng-container [ngTemplateOutlet]="trigger" />
      </button>
    } @else {
      <ng-container [ngTemplateOutlet]="trigger" />
    }

    <mat-menu #chapterMenu="matMenu" class="view-chapters bar-menu" [yPosition]="menuPosition()">
      <ng-template matMenuContent>
        @for (chapter of chapters(); track chapter.id) {
          <button
            mat-menu-item
            class="view-chapters__item"
            [class.view-chapters__item--selected]="chapter.id === selectedId()"
            [class.view-chapters__item--viewed]="isViewed(chapter.id)"
            [attr.data-chapter-id]="chapter.id | elementID"
            (click)="handleChapterClick(chapter)"
          >
            <span class="view-chapters__index">{{ $index + 1 }}. </span>
            <span appStoryLanguage class="view-chapters__title">
              <span [class.marked]="chapter.id === selectedId()">{{
                chapter.info.displayName
              }}</span>
            </span>
            @if (chapter.id === selectedId()) {
              <span class="visually-hidden"> current</span>
            }
            <span
              class="view-chapters__thumb"
              [style.background-image]="getPictures(chapter.id)"
            ></span>
          </button>
        }
      </ng-template>
    </mat-menu>
  `,
  styleUrl: './view-chapters.component.css',
  encapsulation: ViewEncapsulation.None, // The menu lies outside.
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewChaptersComponent {
  /** Shows where a chapter has no picture, or none yet. */
  readonly defaultImage = input('assets/images/view-chapter-thumbnail-placeholder.png');
  /**
   * Takes the plain text values of the enum as well as its members, so a template can write the
   * shape as an ordinary attribute.
   */
  readonly buttonShape = input<`${PinButtonShape}`>(PinButtonShape.Circle);
  /** Where the menu opens, if there is room. */
  readonly menuPosition = input<MenuPositionY>('below');
  /**
   * Can be read only once the view has been created; an earlier read throws.
   */
  readonly chapterMenu = viewChild.required<MatMenu>('chapterMenu');

  /**
   * Kept for handleMenuOpened, which runs outside an injection context.
   */
  private readonly injector = inject(Injector);
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);
  /**
   * Empty until the menu content is rendered. The items come in the order of the chapters, so the
   * index of a chapter is also the index of its item.
   */
  private readonly items = viewChildren(MatMenuItem);

  protected readonly chapters = this.store.selectSignal(ChapterSelectors.getStoryChapters);
  protected readonly selectedId = this.store.selectSignal(ChapterSelectors.getSelectedChapterId);
  private readonly viewed = this.store.selectSignal(ChapterSelectors.getChaptersViewed);
  private readonly thumbnails = this.store.selectSignal(getRegisteredThumbnails);

  /**
   * Changes nothing here: the mark moves to the new item when the store reports the new selection.
   * The result is not awaited.
   */
  handleChapterClick(chapter: StoryChapter): void {
    void this.viewService.selectChapter(chapter);
  }

  /** The menu itself focuses its first item. */
  handleMenuOpened(): void {
    // An index without an item, such as -1, finds nothing to focus, and the focus stays where the
    // menu put it.
    const index = this.store.selectSnapshot(ChapterSelectors.getSelectedChapterIndex);
    // Without the injector this would throw, as an event handler has no injection context of its
    // own.
    afterNextRender(() => this.items()[index]?.focus(), { injector: this.injector });
  }

  /**
   * Reads the signal during rendering, so an item changes its look as soon as its chapter counts
   * as viewed.
   */
  isViewed(chapterId: string): boolean {
    return this.viewed().includes(chapterId);
  }

  /**
   * Prefers the snapshot over the small picture from the story, and answers with an empty text if
   * there is neither. A thumbnail with both gives the snapshot. A chapter that is not registered
   * skips to the end of the chain, since the lookup gives undefined.
   */
  getChapterThumb(chapterId: string): string {
    const thumbnail = this.thumbnails().get(chapterId);
    return thumbnail?.snapshot ?? toContentAddress(thumbnail?.urls?.small) ?? '';
  }

  /** The upper picture covers the lower one as soon as it is there. */
  protected getPictures(chapterId: string): string {
    // The order matters: CSS paints the first picture of the list on top.
    const pictures = [this.getChapterThumb(chapterId), this.defaultImage()];
    // An empty address has to go before the list is built, or it would become a picture of its
    // own. A chapter without a thumbnail thus gets one entry, the default image, and a chapter
    // with one gets two, separated by a comma. As map also passes the index, toCssUrl must not
    // take a second parameter with another meaning.
    return pictures.filter(Boolean).map(toCssUrl).join(', ');
  }
}
