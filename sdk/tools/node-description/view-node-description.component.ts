/*
 * Draws a panel with the title, Latin name, description and source of the structure that was
 * selected last. The selection in the store leads to a graph node, which is kept in a signal; the
 * template reads its label and info from there. Answers to queries do not bring a new node, so the
 * listeners set the same one again to have it redrawn. Closing only changes the UI state in the
 * store, and leaves it to others to take the panel away.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import {
  afterNextRender,
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { Store } from '@ngxs/store';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getQuerying, getViewGraphNode } from '../../engine-bridge/engine/engine.selectors';
import { TreeGraphNode } from '../../engine-bridge/graph/tree-graph';
import { getSelectedNode } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { doPanelsCoverView } from '../../shell/elements/breakpoint.selectors';
import { UIStatus, ViewLayout } from '../../shell/elements/ui-elements';
import { createListener } from '../../shell/store/create-listener';
import * as ViewActions from '../../shell/view/view.actions';
import { getUI, getViewLanguage } from '../../shell/view/view.selectors';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { PinButtonComponent } from '../../ui/kit/pin-button.component';

/** What is known of the selected structure. */
@Component({
  selector: 'app-view-node-description',
  imports: [CdkTrapFocus, PinButtonComponent, StoryLanguageDirective],
  template: `
    <div
      #panel
      class="view-node-description takes-focus"
      role="dialog"
      tabindex="-1"
      aria-labelledby="nodeTitle"
      aria-describedby="nodeDescription"
      [attr.aria-modal]="coversView()"
      [cdkTrapFocus]="coversView()"
      [class]="'view-node-description--layout-' + layout()"
    >
      <div class="view-node-description__header">
        @if (showClose()) {
          <button
            app-pin-button
            class="view-node-description__close"
            type="button"
            size="small"
            buttonType="ghost"
            icon="arrow-left"
            aria-label="Close"
            (click)="handleCloseClick()"
          ></button>
        }
        <h2 id="nodeTitle" appStoryLanguage class="view-node-description__title">
          {{ node()?.label }}
        </h2>
      </div>
      @if (info()?.latinLabel; as latinLabel) {
        <em class="view-node-description__latin" lang="la">{{ latinLabel }}</em>
      }
      @if (!isQuerying()) {
        <p
          id="nodeDescription"
          class="view-node-description__body html"
          [class.view-node-description__body--empty]="!info()?.description"
          [attr.lang]="info()?.description ? language() : null"
          [innerHTML]="formatHTML(info()?.description || 'No description available')"
        ></p>
      }
      @if (info()?.sourceLink; as link) {
        <a class="text-link" target="_blank" rel="noreferrer nofollow" [href]="link">View source</a>
      }
    </div>
  `,
  styleUrl: './view-node-description.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewNodeDescriptionComponent {
  readonly layout = input<`${ViewLayout}`>(ViewLayout.Drawer);
  readonly showClose = input(true, { transform: booleanAttribute });

  /**
   * Reading a required query before the view exists throws, so it is read only in the callback
   * after the first render.
   */
  private readonly panel = viewChild.required<ElementRef<HTMLElement>>('panel');
  private readonly store = inject(Store);
  protected readonly language = this.store.selectSignal(getViewLanguage);
  /**
   * Sets `aria-modal` and the focus trap together: the keyboard is held inside only while the
   * panel covers the view.
   */
  protected readonly coversView = this.store.selectSignal(doPanelsCoverView);
  /**
   * While this is true the paragraph is left out, so that "No description available" does not show
   * before the answer has come.
   */
  protected readonly isQuerying = this.store.selectSignal(getQuerying);
  /** What is learned of a node is written into it, so it counts as new each time it is set. */
  protected readonly node = signal<TreeGraphNode | undefined>(undefined, { equal: () => false });
  /**
   * The info may be the same object as before, with new contents. The template is still drawn anew
   * then, because it also reads `node` itself for the title.
   */
  protected readonly info = computed(() => this.node()?.info);

  constructor() {
    const listener = createListener();
    // Puts back the same reference. With the usual equality of signals this would change nothing;
    // here it marks the view for drawing.
    const redraw = () => this.node.update((node) => node);
    listener.onHandled(EngineActions.QueryNodeInfoSuccess, redraw);
    listener.onHandled(EngineActions.QueryNodeInfoFailure, redraw);
    listener.onHandled(EngineActions.SetNodeInfo, redraw);
    listener.select(getSelectedNode, (selected) => {
      // When nothing is selected the last node stays, so the panel does not go blank. The
      // selection only gives an id; label and info come from the graph.
      if (selected) this.node.set(this.store.selectSnapshot(getViewGraphNode)(selected.objectId));
    });
    // Whoever asked for it with a key goes on from here.
    afterNextRender(() => this.panel().nativeElement.focus({ preventScroll: true }));
  }

  handleCloseClick(): void {
    // `SetUI` is given the whole UI state, so it is read at the moment of the click and copied,
    // with nothing but the status of `nodeInfo` changed.
    const ui = this.store.selectSnapshot(getUI);
    const nodeInfo = { ...ui.nodeInfo, status: UIStatus.Hide };
    this.store.dispatch(new ViewActions.SetUI({ ...ui, nodeInfo }));
  }

  /** Each line becomes a paragraph. */
  formatHTML(text: string): string {
    // Trimming comes first, or outer line breaks would leave gaps at the ends. "A\r\nB" and "A\nB"
    // both give A and B with two breaks between them. Other markup is kept here; Angular sanitizes
    // it at the `innerHTML` binding.
    return text.trim().replace(/\r?\n/g, '<br><br>');
  }
}
