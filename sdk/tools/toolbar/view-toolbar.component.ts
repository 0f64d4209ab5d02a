import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngxs/store';
import { debounceTime, filter, pairwise, Subject, switchMap, takeUntil, timer } from 'rxjs';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import { getBreakpoint } from '../../shell/elements/breakpoint.selectors';
import { UIElement, UIStatus } from '../../shell/elements/ui-elements';
import { createListener } from '../../shell/store/create-listener';
import * as ViewActions from '../../shell/view/view.actions';
import { getUI } from '../../shell/view/view.selectors';
import { PillboxComponent } from '../../ui/kit/pillbox.component';
import { PinButtonComponent } from '../../ui/kit/pin-button.component';
import { PresentDirective } from '../../ui/kit/present.directive';
import { LayoutService } from '../../ui/layout/layout.service';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewLayersBarComponent } from '../layers/view-layers-bar.component';
import { ViewMediaBarComponent } from '../scrubber/view-media-bar.component';
import { ViewToolsMode } from './view-tools-mode';
import { ViewToolsComponent } from './view-tools.component';

/** From the key press that closes the tools to the change of the panel, in ms. */
const CLOSING_TIME = 125;
/** Until the panels have been swapped, in ms. */
const SWAP_TIME = 301;

/** The bar below the model. Shows one panel at a time: the one that was asked for last, or the way through the chapters. */
@Component({
  selector: 'app-view-toolbar',
  imports: [
    MatTooltip,
    PillboxComponent,
    PinButtonComponent,
    PresentDirective,
    ViewLayersBarComponent,
    ViewMediaBarComponent,
    ViewToolsComponent,
  ],
  templateUrl: './view-toolbar.component.html',
  styleUrl: './view-toolbar.component.css',
  host: { '[class.view-toolbar--wide]': 'isWide()', '(keypress)': 'keyPresses.next()' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewToolbarComponent {
  protected readonly ViewToolsMode = ViewToolsMode;

  readonly canExit = input(true);
  /** Counts while it is locked. Otherwise the settings of the elements decide. */
  readonly mode = input(ViewToolsMode.Main);
  readonly lockMode = input(false);
  /** Changes nothing here. */
  readonly position = input('center');

  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);
  private readonly viewUIService = inject(LayoutService);

  private readonly ui = this.store.selectSignal(getUI);
  private readonly breakpoint = this.store.selectSignal(getBreakpoint);
  private readonly exploreButton = viewChild<PinButtonComponent>('explore');
  protected readonly keyPresses = new Subject<void>();

  protected readonly panel = computed(() => (this.lockMode() ? this.mode() : this.chooseMode()));
  /** On a phone it needs the whole width. */
  protected readonly isWide = computed(() =>
    [ViewToolsMode.Media, ViewToolsMode.VisibilityLayers].includes(this.panel()),
  );
  protected readonly hasMain = computed(
    () => !this.isWide() && this.panel() !== ViewToolsMode.Tools,
  );
  protected readonly hasPrimary = computed(
    () =>
      this.viewUIService.isVisible(UIElement.Pagination) ||
      this.viewUIService.isVisible(UIElement.Mediabar),
  );
  protected readonly hasTools = computed(() => this.viewUIService.isUIEnabled(UIElement.Tools));
  protected readonly mediaTemplate = computed(() => this.ui().media.template);
  protected readonly isSmall = computed(() => (this.breakpoint() ?? 0) <= BreakpointSize.Small);

  constructor() {
    const listener = createListener();
    const toolsReplaced = toObservable(this.panel).pipe(
      pairwise(),
      filter(([from]) => from === ViewToolsMode.Tools),
    );
    // The tool in hand goes with the bar that tells which one it is.
    listener.follow(toolsReplaced, () => this.viewService.selectTool(EngineTool.Select));
    const toolsClosed = toolsReplaced.pipe(filter(([, to]) => to === ViewToolsMode.Main));
    const closedByKey = this.keyPresses.pipe(
      filter(() => this.panel() === ViewToolsMode.Tools),
      switchMap(() => toolsClosed.pipe(takeUntil(timer(CLOSING_TIME)))),
      debounceTime(SWAP_TIME),
    );
    listener.follow(closedByKey, () => this.exploreButton()?.focus());
  }

  handleExploreToolsClick(): void {
    this.viewService.toggleToolbar(UIElement.Tools);
  }

  handleExitClick(): void {
    const { media, tools, visibilityLayers } = this.store.selectSnapshot(getUI);
    const status = UIStatus.Hide;
    this.viewService.selectTool(EngineTool.Select);
    this.store.dispatch(
      new ViewActions.SetUI({
        media: { ...media, status },
        tools: { ...tools, status },
        visibilityLayers: { ...visibilityLayers, status },
      }),
    );
  }

  private chooseMode(): ViewToolsMode {
    const { viewUIService } = this;
    const hasLayers =
      viewUIService.isVisibilityLayersVisible() &&
      viewUIService.isUIVisible(UIElement.VisibilityLayers);
    if (hasLayers) return ViewToolsMode.VisibilityLayers;
    if (viewUIService.isToolsVisible()) return ViewToolsMode.Tools;
    return viewUIService.isUIVisible(UIElement.Media) ? ViewToolsMode.Media : ViewToolsMode.Main;
  }
}
