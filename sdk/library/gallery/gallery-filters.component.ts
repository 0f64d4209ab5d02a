/*
 * Offers the tags as toggle buttons or, in the summary, just the active ones as buttons that
 * remove them. No selection is kept here: the active and the available tags come from the store as
 * signals, a click dispatches a whole new map of active tags, and the buttons change once the
 * store has taken it in. The groups on offer are picked when the component is created.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { environment } from '../../shell/environment/environment';
import { IconComponent } from '../../ui/kit/icon.component';
import { TextUtils } from '../../ui/text/text-utils';
import { SetActiveTags } from './gallery.actions';
import { getActiveTags, getAvailableTags } from './gallery.selectors';
import { PillButtonComponent } from './pill-button.component';
import {
  ContentTagGroup,
  ContentTypeGroup,
  DownloadedGroup,
  LevelOfDetailGroup,
  TagGroup,
} from './tag-groups';

/** The tags that narrow the results, one of each group at a time. */
@Component({
  selector: 'app-gallery-filters',
  imports: [IconComponent, PillButtonComponent],
  template: `
    @if (viewMode() === 'expanded') {
      <div class="groups" animate.enter="groups--entering">
        @for (group of tagGroups; track group) {
          <h3>{{ group.title }}</h3>
          <ul>
            @for (tag of group.tags; track tag) {
              @let isActive = activeTags().get(group.title) === tag;
              <li>
                <button
                  app-pill-button
                  type="button"
                  [selected]="isActive"
                  [attr.aria-pressed]="isActive"
                  [disabled]="!availableTags().includes(tag)"
                  (click)="setTag(group.title, isActive ? '' : tag)"
                >
                  {{ toTitleCase(tag) }}
                </button>
              </li>
            }
          </ul>
        }
      </div>
    } @else {
      <ul>
        @for (group of tagGroups; track group) {
          @for (tag of group.tags; track tag) {
            @if (activeTags().get(group.title) === tag) {
              <li>
                <button
                  app-pill-button
                  type="button"
                  [attr.aria-label]="'Remove filter: ' + toTitleCase(tag)"
                  (click)="setTag(group.title, '')"
                >
                  {{ toTitleCase(tag) }} <app-icon icon="times" />
                </button>
              </li>
            }
          }
        }
      </ul>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    .groups {
      overflow: clip;
      interpolate-size: allow-keywords;
    }
    .groups--entering {
      animation: grow 250ms ease-out;
    }
    @keyframes grow {
      from {
        height: 0;
      }
      to {
        height: auto;
      }
    }
    @media (prefers-reduced-motion: reduce) {
      .groups--entering {
        animation-duration: 0s;
      }
    }
    h3 {
      margin: 0 0 var(--space-s);
      font: var(--type-caption);
    }
    ul {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-s);
      margin: 0;
      padding: 8px;
      margin: -8px -8px var(--space-m);
      list-style: none;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class GalleryFiltersComponent {
  /**
   * In the expanded form a tag that getAvailableTags does not list is disabled. The summary skips
   * tags of groups that tagGroups leaves out, even if they are active.
   */
  readonly viewMode = input<'expanded' | 'summary'>('expanded');

  private readonly router = inject(Router);
  private readonly store = inject(Store);
  protected readonly activeTags = this.store.selectSignal(getActiveTags);
  protected readonly availableTags = this.store.selectSignal(getAvailableTags);
  /**
   * A template reaches only members of its class, so the static function needs this field.
   */
  protected readonly toTitleCase = TextUtils.toTitleCase;
  /**
   * Computed once, so a later change of route does not alter the groups. isExplore reads router,
   * which therefore has to be declared above. The spread builds a new group with a shorter list
   * and leaves the shared ContentTagGroup, which the selectors may look up, as it is.
   */
  protected readonly tagGroups: TagGroup[] = [
    ...(environment.native ? [DownloadedGroup] : []),
    ...(this.isExplore()
      ? [
          ContentTypeGroup,
          LevelOfDetailGroup,
          { ...ContentTagGroup, tags: ContentTagGroup.tags.filter((tag) => tag !== 'Quiz') },
        ]
      : []),
  ];

  /**
   * Matches the text anywhere in the URL, so deeper paths and query parameters behind it count as
   * well.
   */
  isExplore(): boolean {
    return this.router.url.includes('/results/modules');
  }
  /** An empty text clears the group. */
  setTag(groupTitle: string, tag: string): void {
    // The copy matters because the selected map is memoized and shared with other readers. Setting
    // a title that is present replaces its tag, which keeps one tag per group: with 'Type' on
    // 'Anatomy', setTag('Type', '') leaves 'Type' on ''.
    const tags = new Map(this.store.selectSnapshot(getActiveTags)).set(groupTitle, tag);
    this.store.dispatch(new SetActiveTags(tags));
  }
}
