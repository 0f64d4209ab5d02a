/*
 * Follows the selected chapter's background and the engine's two visibility flags, and writes them
 * to the host element as a CSS variable, a class and inline styles.
 */
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import * as EngineSelectors from '../engine-bridge/engine/engine.selectors';
import { GradientBackground } from '../shell/colors/gradient-background';
import { Application } from '../shell/environment/enums';
import { environment } from '../shell/environment/environment';
import { createListener } from '../shell/store/create-listener';
import { selectTogether } from '../shell/store/select-together';
import * as ChapterSelectors from '../story/chapters/story-chapters.selectors';
import type { EngineComponent } from './engine.component';

/** What lies behind the model, and whether the two can be seen. */
export function initBackgroundListener(host: EngineComponent): void {
  const changes = selectTogether(
    inject(Store),
    ChapterSelectors.getSelectedChapterBackground,
    EngineSelectors.getDisplay,
    EngineSelectors.getVisible,
  );
  createListener().follow(changes, ([background, display, visible]) => {
    const { classList, style } = host.element().nativeElement;
    style.setProperty('--chapter-background', GradientBackground.toCSS(background));
    // The checkered pattern marks a transparent background in the applications other than the
    // Viewer, which leaves it plain.
    const isCheckered =
      environment.application !== Application.Viewer &&
      GradientBackground.isTransparent(background);
    classList.toggle('engine--checkered', isCheckered);
    // The two flags differ in effect: display none takes the element out of the layout, while
    // opacity 0 hides it but keeps its size and place.
    style.display = display ? 'block' : 'none';
    style.opacity = visible ? '1' : '0';
  });
}
