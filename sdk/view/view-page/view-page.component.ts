import { ChangeDetectionStrategy, Component, ElementRef, inject, OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { Store } from '@ngxs/store';
import { delay, filter } from 'rxjs';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineRect, EngineVisibility } from '../../engine-bridge/engine/engine.model';
import { EngineService } from '../../engine-bridge/engine.service';
import { getSelectedChapterModelReady } from '../../story/chapters/story-chapters.selectors';
import { ViewService } from '../../ui/view-service/view.service';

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
  private readonly viewService = inject(ViewService);

  constructor() {
    this.store
      .select(getSelectedChapterModelReady)
      .pipe(filter(Boolean), delay(REST_BEFORE_ANIMATION), takeUntilDestroyed())
      .subscribe(() => this.engineService.enableAnimation());
  }

  ngOnInit(): void {
    this.placeEngine();
    const { id, type, lang } = this.viewService.normalizeQueryParams(
      this.route.snapshot.queryParams,
    );
    if (id) this.viewService.initStory(id, type, lang);
  }

  protected placeEngine(): void {
    const { left, top, width, height } = this.element.getBoundingClientRect();
    const place = new EngineRect(left, top, width, height, EngineVisibility.Shown);
    this.store.dispatch(new EngineActions.SetEnginePosition(place));
  }
}
