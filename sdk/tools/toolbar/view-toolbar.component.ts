import { FocusMonitor } from '@angular/cdk/a11y';
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
} from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngxs/store';
import { pairwise } from 'rxjs';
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
  host: { '[class.view-toolbar--wide]': 'isWide()' },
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

  private readonly host: HTMLElement = inject(ElementRef).nativeElement;
  private readonly focusMonitor = inject(FocusMonitor);
  private readonly injector = inject(Injector);
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);
  private readonly viewUIService = inject(LayoutService);

  private readonly ui = this.store.selectSignal(getUI);
  private readonly breakpoint = this.store.selectSignal(getBreakpoint);
  /** What had the focus when the panel came. */
  private opener: HTMLElement | null = null;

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
      this.viewUIService.isVisible(UIElement.Media),
  );
  protected readonly hasTools = computed(() => this.viewUIService.isUIEnabled(UIElement.Tools));
  protected readonly mediaTemplate = computed(() => this.ui().media.template);
  protected readonly isSmall = computed(() => (this.breakpoint() ?? 0) <= BreakpointSize.Small);

  constructor() {
    // The tool in hand goes with the bar that tells which one it is, also when a page switches off the whole toolbar.
    effect((onCleanup) => {
      if (this.panel() !== ViewToolsMode.Tools) return;
      onCleanup(() => this.viewService.selectTool(EngineTool.Select));
    });
    const changes = toObservable(this.panel).pipe(pairwise());
    createListener().follow(changes, ([, to]) => {
      const isInUse = this.host.contains(document.activeElement);
      if (to !== ViewToolsMode.Main) {
        this.opener = document.activeElement as HTMLElement | null;
        // On to the tool in hand. The other panels take the focus by themselves.
        const isOpened = isInUse && to === ViewToolsMode.Tools;
        if (isOpened) this.leadTo(() => this.host.querySelector('[aria-pressed=true]'));
        return;
      }
      // A chapter that has nothing for the panel has closed it, too.
      this.closePanels();
      if (isInUse) this.leadTo(() => this.findOpener());
    });
  }

  handleExploreToolsClick(): void {
    this.viewService.toggleToolbar(UIElement.Tools);
  }

  handleExitClick(): void {
    this.viewService.selectTool(EngineTool.Select);
    this.closePanels();
  }
  private closePanels(): void {
    const { media, tools, visibilityLayers } = this.store.selectSnapshot(getUI);
    const status = UIStatus.Hide;
    this.store.dispatch(
      new ViewActions.SetUI({
        media: { ...media, status },
        tools: { ...tools, status },
        visibilityLayers: { ...visibilityLayers, status },
      }),
    );
  }

  /** What had the focus goes with its panel. */
  private leadTo(find: () => HTMLElement | null): void {
    const read = () => {
      const control = find();
      // A tooltip would lie on the button, which still moves.
      if (control) this.focusMonitor.focusVia(control, 'program', { preventScroll: true });
    };
    afterNextRender({ read }, { injector: this.injector });
  }
  /** The buttons of the main panel have come anew. */
  private findOpener(): HTMLElement | null {
    if (this.opener?.isConnected) return this.opener;
    const name = CSS.escape(this.opener?.ariaLabel ?? 'Explore');
    return this.host.querySelector(`[aria-label="${name}"]`);
  }

  private chooseMode(): ViewToolsMode {
    const { viewUIService } = this;
    /** It was asked for, and the chapter has something for it. */
    const isOpen = (panel: UIElement) =>
      viewUIService.isUIVisible(panel) && viewUIService.isVisible(panel);
    if (isOpen(UIElement.VisibilityLayers)) return ViewToolsMode.VisibilityLayers;
    if (isOpen(UIElement.Tools)) return ViewToolsMode.Tools;
    return isOpen(UIElement.Media) ? ViewToolsMode.Media : ViewToolsMode.Main;
  }
}
