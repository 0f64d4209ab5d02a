import { ApplicationRef, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { fromEvent } from 'rxjs';
import { EngineEvent } from '../engine-bridge/engine-event';
import { EngineService } from '../engine-bridge/engine.service';
import { SetEnginePosition } from '../engine-bridge/engine/engine.actions';
import { EngineRect, EngineVisibility } from '../engine-bridge/engine/engine.model';
import { ViewWindow } from '../shell/elements/ui-elements';
import { finishMoves } from '../shell/frames/finish-moves';
import { createListener } from '../shell/store/create-listener';
import { shouldWindowOpen } from '../shell/view/view.selectors';
import { getEmbedded } from '../shell/widget/widget.selectors';
import { TagPlaces } from '../view/labels/tag-places';
import { fitPrintedText, PAPER_WIDTH } from '../view/view-page/printed-text';
import type { EngineComponent } from './engine.component';

/** Browsers let a frame rest until somebody scrolls to it. On paper it stands with the others. */
export function bindPrinting(host: EngineComponent): void {
  const app = inject(ApplicationRef);
  const engineService = inject(EngineService);
  const store = inject(Store);
  const { paperScale, printedLabels, shownLabels } = inject(TagPlaces);
  const listener = createListener();
  const paper = matchMedia('print');
  // What the graphics card draws stays black on paper, or blank. This is drawn without it.
  const picture = host.picture().nativeElement;
  const context = picture.getContext('2d', { willReadFrequently: true })!;
  const hasSize = () => Orvex.renderer.canvas.width > 0;

  const draw = () => {
    const { renderer } = Orvex;
    if (!renderer.canIRender()) return;
    renderer.fitCanvas();
    if (!hasSize()) return;
    // Flights and labels may have waited for a frame. On paper, they have arrived.
    engineService.fireEvent(EngineEvent.Tick);
    renderer.camera.fly.lookAhead();
    renderer.camera.fly.cancelAnimation();
    app.tick();
    renderer.prepareFrame();
    printedLabels.set(new Set(shownLabels));
    app.tick();
    renderer.forceRenderFrame();
    finishMoves();
    const canvas = renderer.canvas.canvas!;
    picture.width = canvas.width;
    picture.height = canvas.height;
    context.drawImage(canvas, 0, 0);
  };
  listener.follow(fromEvent(window, 'beforeprint'), draw);
  // Before it, the page may have given the canvas another size. A frame that the screen hides has one only from now on.
  listener.follow(fromEvent(paper, 'change'), () => {
    if (!paper.matches) {
      picture.width = picture.height = 0;
      return paperScale.set(undefined);
    }
    const place = new EngineRect(0, 0, innerWidth, innerHeight, EngineVisibility.Shown);
    if (!hasSize()) store.dispatch(new SetEnginePosition(place));
    const isEmbedded = store.selectSnapshot(getEmbedded);
    if (isEmbedded) {
      draw(); // How long the text is depends on the labels that are there.
      fitPrintedText();
    }
    // What is drawn around a name stays there.
    const isDrawnOn = store.selectSnapshot(shouldWindowOpen(ViewWindow.Whiteboard));
    if (!isDrawnOn) paperScale.set(measureScale(Orvex.renderer.canvas.canvas, isEmbedded));
    draw();
  });
}

function measureScale(canvas: HTMLElement | null, isEmbedded: boolean): number | undefined {
  if (!canvas) return undefined;
  const { width } = canvas.getBoundingClientRect();
  // Firefox puts a copy of the page on paper, and leaves this one as large as its window.
  const isCopied = document.documentElement.clientWidth === innerWidth;
  // In a frame, the model keeps its share of the width.
  const room = isEmbedded ? innerWidth : width;
  const printedWidth = isCopied ? width * Math.min(1, PAPER_WIDTH / room) : width;
  return printedWidth / canvas.offsetWidth;
}
