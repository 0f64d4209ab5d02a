import { ChangeDetectionStrategy, Component, ElementRef, inject, OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { Store } from '@ngxs/store';
import { delay, filter, take } from 'rxjs';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineRect, EngineVisibility } from '../../engine-bridge/engine/engine.model';
import { getReady } from '../../engine-bridge/engine/engine.selectors';
import { EngineService } from '../../engine-bridge/engine.service';
import { storyIdFromParams, storyTypeFromParams } from '../../shell/url/story-params';
import { getSelectedChapterModelReady } from '../../story/chapters/story-chapters.selectors';
import * as StoryActions from '../../story/load/story.actions';

/** In ms. The first picture comes before anything moves. */
const REST_BEFORE_ANIMATION = 500;

/** Where the story shows. */
@Component({
  selector: 'app-view-page',
  template: '',
  styles: `
    :host {
      position: fixed;
      inset: 0;
      pointer-events: none;
    }
  `,
  host: { '(window:resize)': 'placeEngine()' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewPageComponent implements OnInit {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly engineService = inject(EngineService);
  private readonly route = inject(ActivatedRoute);
  private readonly store = inject(Store);

  constructor() {
    this.store
      .select(getSelectedChapterModelReady)
      .pipe(filter(Boolean), delay(REST_BEFORE_ANIMATION), takeUntilDestroyed())
      .subscribe(() => this.engineService.enableAnimation());
  }

  ngOnInit(): void {
    this.placeEngine();
    const { queryParams } = this.route.snapshot;
    const id = storyIdFromParams(queryParams);
    if (!id) return;
    const load = new StoryActions.LoadCurrentStory(id, storyTypeFromParams(queryParams));
    const isReady = this.store.select(getReady).pipe(filter(Boolean), take(1));
    isReady.subscribe(() => this.store.dispatch(load));
  }

  protected placeEngine(): void {
    const { left, top, width, height } = this.element.getBoundingClientRect();
    const place = new EngineRect(left, top, width, height, EngineVisibility.Shown);
    this.store.dispatch(new EngineActions.SetEnginePosition(place));
  }
}
