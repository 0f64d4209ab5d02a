import { afterNextRender, ApplicationRef, inject, Injector } from '@angular/core';
import { createSelector, Store } from '@ngxs/store';
import { debounceTime, fromEvent, Observable } from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getBreakpoint } from '../../shell/elements/breakpoint.selectors';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { finishMoves } from '../../shell/frames/finish-moves';
import { createListener } from '../../shell/store/create-listener';
import { selectTogether } from '../../shell/store/select-together';
import { getOpenWindow, getUI } from '../../shell/view/view.selectors';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';
import * as LabelActions from '../../story/labels/labels.actions';
import { getLoadingChunk } from '../../story/load/story.selectors';
import { getStoryLoadProgress } from '../../story/progress/engine-progress.selectors';
import { LayoutService } from '../../ui/layout/layout.service';
import { ViewService } from '../../ui/view-service/view.service';
import { ModelRoom } from './model-room';
import type { ViewPageComponent } from './view-page.component';

const QUIET_TIME = 10; // ms

const hasLabels = createSelector(
  [getUI],
  ({ labels }) => labels.enable !== false && labels.shown !== false,
);

/** Keeps canvas, labels and elements in step with the page's size and with what may show. */
export function watchLayout(page: ViewPageComponent): void {
  const app = inject(ApplicationRef);
  const injector = inject(Injector);
  const store = inject(Store);
  const layoutService = inject(LayoutService);
  const viewService = inject(ViewService);
  const listener = createListener();
  const room = inject(ModelRoom);
  const box = page.engineContainer().nativeElement;
  room.box = box;

  listener.follow(followPlace(box), (place) => {
    room.fill(place);
    // Tooltips and menus go with their buttons only when something scrolls.
    document.dispatchEvent(new Event('scroll'));
  });
  // The first picture of a chapter fits at once, also beside a column that is only just coming in.
  const fitCanvas = () => {
    if (!isOnPaper()) room.fill();
  };
  listener.select(getLoadingChunk, () => {
    fitCanvas();
    afterNextRender({ read: fitCanvas }, { injector });
  });
  // While another page hides this one, nothing has a size, and no browser tells when all has its old one again. The
  // engine does: it rests until then.
  listener.follow(inject(EngineService).getEvent(EngineEvent.Tick), () => {
    if (isCanvasLost() && box.clientWidth) fitCanvas();
  });
  // The first picture in a window's new size has all in its place. What was on its way before goes on.
  listener.follow(fromEvent(window, 'resize'), () => {
    const running = new Set(document.getAnimations());
    app.tick();
    finishMoves(document.getAnimations().filter((move) => !running.has(move)));
    fitCanvas();
  });
  // People click on the page around the viewer.
  listener.follow(fromEvent(window, 'blur'), () => viewService.closeMenus());
  // In a frame that rests, what has opened meanwhile is still on its way.
  listener.follow(fromEvent(window, 'beforeprint'), () => {
    finishMoves();
    fitCanvas();
  });

  listener.select(getUI, ({ anatomyLabels, nodeInfo }) => {
    const hasContext = anatomyLabels.enable !== false;
    const hasInfo = nodeInfo.enable !== false;
    store.dispatch(new LabelActions.EnableContextLabel(hasContext, hasInfo, true));
  });
  // Each chapter and window begins with the labels on, also after an embedding page has switched them off.
  const settings = selectTogether(store, hasLabels, getOpenWindow, getSelectedChapterId);
  listener.follow(settings, ([areLabelsOn, openWindow]) => {
    const areLabelsShown = areLabelsOn && openWindow !== ViewWindow.Tutorial;
    store.dispatch(new EngineActions.ToggleLabels(areLabelsShown));
  });

  let wasHidden = false;
  const resetLayout = (options?: { keepsOpened: boolean }) => {
    wasHidden = layoutService.isUIHidden();
    viewService.resetLayout(options);
  };
  // Who turns a phone goes on with the search or the tool that is open.
  listener.select(getBreakpoint, () => resetLayout({ keepsOpened: true }));
  listener.select(getStoryLoadProgress, () => {
    // As soon as something arrives, and only then: whoever searches while the last chapters load keeps the search.
    if (wasHidden && !layoutService.isUIHidden()) resetLayout();
  });
  let lastWindow: ViewWindow | null = null;
  listener.select(getOpenWindow, (openWindow) => {
    // Whoever searches or reads the help while a chapter loads goes on.
    if (openWindow !== null && openWindow !== ViewWindow.Loader) viewService.clearView();
    resetLayout({ keepsOpened: [openWindow, lastWindow].includes(ViewWindow.Loader) });
    lastWindow = openWindow;
  });
}

/** It was measured while nothing had a size. Until something is drawn, its drawing buffer may wait. */
function isCanvasLost(): boolean {
  const { canvas, canIRender } = Orvex.renderer;
  return !canvas.width || (canIRender() && !canvas.canvas!.width);
}

/** Paper scales what stands on the screen. */
const isOnPaper = () => matchMedia('print').matches;

/** Where the element is whenever its size has changed. */
export function followPlace(element: Element): Observable<DOMRect> {
  return new Observable<DOMRect>((subscriber) => {
    // Measured at once: a phone that is turned to and fro may give it another size for a moment, and tell nobody.
    const observer = new ResizeObserver(() => {
      if (!isOnPaper()) subscriber.next(element.getBoundingClientRect());
    });
    observer.observe(element);
    return () => observer.disconnect();
  }).pipe(debounceTime(QUIET_TIME));
}
