/*
 * Decides which layers lie over the canvas: the aim, the context label, the chapter's labels and
 * the quiz labels. Store selectors arrive as signals, computed flags combine them, and the
 * template draws what the flags allow, starting with the model being ready. The quiz flag comes
 * first in this chain, since the aim and the chapter's labels give way to it. In the other
 * direction, the services started on init and the Escape handler act on the selection, and the
 * outcome comes back through the same signals.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  OnInit,
} from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import * as EngineSelectors from '../../engine-bridge/engine/engine.selectors';
import { UIElement, UIStatus, ViewWindow } from '../../shell/elements/ui-elements';
import { closeOnEscape } from '../../shell/input/close-on-escape';
import * as ViewSelectors from '../../shell/view/view.selectors';
import * as ChapterSelectors from '../../story/chapters/story-chapters.selectors';
import { LabelService } from '../../story/labels/label.service';
import * as LabelSelectors from '../../story/labels/labels.selectors';
import { StoryLabel } from '../../story/labels/story-label';
import * as QuizSelectors from '../../story/quiz/quiz.selectors';
import { AimComponent } from '../../tools/aim/aim.component';
import { LayoutService } from '../../ui/layout/layout.service';
import { ViewService } from '../../ui/view-service/view.service';
import { ContextLabelComponent } from './context-label.component';
import { followChosenLabel } from './label-choice';
import { LabelEventsService } from './label-events.service';
import { LabelTapsService } from './label-taps.service';
import { layOutForPictures } from './picture-labels';
import { QuizLabelsComponent } from './quiz/quiz-labels.component';
import { StoryLabelComponent } from './story-label.component';
import { TagPlaces } from './tag-places';

/** Lies over the canvas, and holds every label that is fixed to the model. */
@Component({
  selector: 'app-labels',
  imports: [AimComponent, ContextLabelComponent, QuizLabelsComponent, StoryLabelComponent],
  providers: [LabelEventsService, LabelTapsService],
  template: `
    @if (interactive()) {
      @if (showAim()) {
        <app-aim />
      }
      <div class="labels">
        @if (showAnatomyLabels()) {
          @if (contextLabel(); as label) {
            <app-context-label
              [label]="label"
              [enableInfo]="enableInfo()"
              [enableActions]="enableActions()"
            />
          }
          @for (label of labels(); track trackLabel(label)) {
            <app-story-label
              class="labels__label"
              [class.labels__label--hidden]="!label.shown"
              [label]="label"
              [pinDraggable]="draggable().pin"
              [tagDraggable]="draggable().tag"
              [collapsed]="collapsed()"
              [collapsedMode]="collapsedMode()"
            />
          }
        }
      </div>
      @if (showQuizLabels()) {
        <app-quiz-labels />
      }
    }
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
      container: labels / size;
      z-index: 2;
      overflow: hidden;
      pointer-events: none;
      will-change: left; /* In a layer with drawings of the text beside, Chromium blurs slanting lines. */
    }
    .labels__label--hidden {
      display: none;
    }
    /* Where there is no room beside it, the card of what was chosen leaves a hole for the aim. */
    app-aim:has(:focus-visible) + .labels > app-context-label {
      position: absolute;
      inset: 0;
      z-index: 12;
      mask: radial-gradient(circle, transparent calc(min(20px, 8cqh) + 5px), black 0);
    }
    /* Above an open text, it would cover nearly all of the model. It comes back as soon as the focus goes on. */
    @container labels (max-width: 437px) and (max-height: 119px) {
      app-aim:has(:focus-visible) + .labels > app-context-label {
        opacity: 0;
      }
    }
  `,
  host: { '[inert]': 'layoutService.isUIHidden()' }, // Something covers them.
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LabelsComponent implements OnInit {
  private readonly destroyRef = inject(DestroyRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * The template's host binding reads it too: while the UI is hidden, the whole overlay is inert,
   * and Escape leaves the selected label open.
   */
  protected readonly layoutService = inject(LayoutService);
  private readonly labelEvents = inject(LabelEventsService);
  private readonly labelsService = inject(LabelService);
  /**
   * Provided by this component, so each overlay has its own instance with its own list of chosen
   * structures. It hears no taps until ngOnInit calls start().
   */
  private readonly labelTaps = inject(LabelTapsService);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  /**
   * Not among this component's providers, so it comes from an injector further up and may be
   * shared.
   */
  private readonly tagPlaces = inject(TagPlaces);
  private readonly viewService = inject(ViewService);

  private readonly ui = this.store.selectSignal(ViewSelectors.getUI);
  /**
   * While this is undefined, interactive is false and the template draws nothing at all, not even
   * the aim.
   */
  private readonly readyState = this.store.selectSignal(
    ChapterSelectors.getSelectedChapterReadyState,
  );
  protected readonly question = this.store.selectSignal(QuizSelectors.getActiveQuestion);
  private readonly tool = this.store.selectSignal(EngineSelectors.getActiveTool);
  private readonly openWindow = this.store.selectSignal(ViewSelectors.getOpenWindow);
  private readonly labelsShown = this.store.selectSignal(EngineSelectors.getShowLabels);
  /**
   * The context label as the store holds it, even while it is disabled. The template gets
   * contextLabel instead, which respects the setting.
   */
  private readonly record = this.store.selectSignal(LabelSelectors.getContextLabel);
  private readonly contextEnabled = this.store.selectSignal(LabelSelectors.getEnableContextLabel);
  private readonly infoEnabled = this.store.selectSignal(LabelSelectors.getEnableContextLabelInfo);
  private readonly actionsEnabled = this.store.selectSignal(
    LabelSelectors.getEnableContextLabelActions,
  );

  private readonly selectedLabel = this.store.selectSignal(LabelSelectors.getSelectedLabel);
  /**
   * Labels with shown set to false are in here as well. The template still creates them and hides
   * them by a class.
   */
  protected readonly labels = this.store.selectSignal(LabelSelectors.getChapterLabels);
  private readonly folded = this.store.selectSignal(LabelSelectors.getLabelsCollapsed);
  /** On paper, nobody can unfold them. */
  protected readonly collapsed = computed(() => this.folded() && !this.tagPlaces.paperScale());
  protected readonly collapsedMode = this.store.selectSignal(LabelSelectors.getLabelsCollapsedMode);
  protected readonly draggable = this.store.selectSignal(LabelSelectors.getLabelsDraggable);

  /** The chapter's model is there. */
  protected readonly interactive = computed(() => this.readyState()?.model ?? false);
  protected readonly showQuizLabels = computed(() => {
    // Both signals are read before the branch, so the result follows either one whichever path is
    // taken. The router's URL is a plain string and triggers nothing: it is looked at again when
    // the question or the tool changes.
    const question = this.question();
    const tool = this.tool();
    // While editing, the tool alone decides, whatever question is active.
    if (this.router.url.includes('/edit')) return tool === EngineTool.Quiz;
    return question?.type === 'label-anatomy';
  });
  /** Those who can't leave the tour find theirs there. */
  protected readonly showAim = computed(
    () => !this.showQuizLabels() && this.openWindow() !== ViewWindow.Tutorial,
  );
  /**
   * A question with showChapterLabels overrules both other conditions: the chapter's labels then
   * stand together with the quiz labels, even if labels are switched off. The context label sits
   * in the same block, so it comes and goes with them.
   */
  protected readonly showAnatomyLabels = computed(
    () =>
      (!this.showQuizLabels() && this.labelsShown()) || this.question()?.showChapterLabels === true,
  );
  /**
   * Disabling only hides the label. The record stays in the store, so the name is back once the
   * setting is on again.
   */
  protected readonly contextLabel = computed(() => (this.contextEnabled() ? this.record() : null));
  /**
   * The label setting and the page's UI configuration must both agree; either can switch the info
   * off. The actions below follow the same rule.
   */
  protected readonly enableInfo = computed(() => this.infoEnabled() && this.ui().nodeInfo.enable);
  protected readonly enableActions = computed(
    () => this.actionsEnabled() && this.ui().contextActions.enable,
  );

  constructor() {
    followChosenLabel();
    layOutForPictures(this.element);
    // Where labels have no room for it, a drawer shows its text, and closes it.
    const isInDrawer = computed(
      () =>
        this.layoutService.isVisible(UIElement.Drawer) &&
        this.ui().labelInfo.status === UIStatus.Show,
    );
    // Under a drawing it stays open, and with it the view that it has led to.
    const isOpenHere = computed(
      () => !!this.selectedLabel() && !isInDrawer() && !this.layoutService.isUIHidden(),
    );
    // The signal is handed over uncalled, so that its current value counts and not the one at
    // construction. A visible drawer alone doesn't hold Escape back here: it must also be showing
    // the label's text.
    closeOnEscape(isOpenHere, () => this.viewService.clearSelectedLabel());
  }

  ngOnInit(): void {
    this.labelEvents.start();
    this.labelTaps.start();
    this.labelsService.setLabelContainer(this.element);
    // LabelService isn't provided here and can outlive this element, so the reference is dropped
    // when the overlay goes.
    this.destroyRef.onDestroy(() => this.labelsService.setLabelContainer(null));
  }

  /** A label whose look changes altogether is made anew. */
  protected trackLabel({ id, shown, theme }: StoryLabel): string {
    // A changed key makes Angular destroy the label's component and create another, which loses
    // any state held inside it. For the id label-7, hiding turns the start of the key from
    // label-7true into label-7false. A new title or offset leaves the key alone and only updates
    // the input.
    return `${id}${shown}${theme}`;
  }
}
