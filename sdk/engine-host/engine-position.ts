import { EngineVisibility } from '../engine-bridge/engine/engine.model';
import * as EngineSelectors from '../engine-bridge/engine/engine.selectors';
import { createListener } from '../shell/store/create-listener';
import type { EngineComponent } from './engine.component';

/** Keeps the engine under the place that the page leaves for it. */
export function bindEnginePosition(host: EngineComponent): void {
  const { style } = host.element().nativeElement;
  const page = document.documentElement.style;
  createListener().select(EngineSelectors.getEnginePosition, (position) => {
    if (!position) return;
    const { left, top, width, height, visibility } = position;
    host.visible = visibility === EngineVisibility.Shown;
    style.left = `${left}px`;
    style.top = `${top}px`;
    style.width = `${width}px`;
    style.height = `${height}px`;
    style.zIndex = String(visibility);
    // On paper, all that lies over the model is scaled with it.
    page.setProperty('--figure-width', style.width);
    page.setProperty('--figure-height', style.height);
    style.visibility = host.visible ? 'visible' : 'hidden';
    Orvex.renderer.resize({ later: !Orvex.renderer.canIRender() });
  });
}
