/*
 * Joins one label of the story to the generic label that draws it. Store state, inputs and the
 * shared TagPlaces become computed flags for what is folded, marked or pressable, and the template
 * hands them down. What the generic label reports goes back as store actions, engine events or
 * both; the component changes no label itself. Position and display updates take another way,
 * through subscriptions made after the first render. Engine events all leave through
 * emitEngineEvent, so one input can silence them together.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { debounceTime } from 'rxjs';
import { EngineEvent, EngineEventName } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { getNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { isSelected } from '../../engine-bridge/nodes/is-selected';
import { createListener } from '../../shell/store/create-listener';
import { LabelService } from '../../story/labels/label.service';
import * as LabelActions from '../../story/labels/labels.actions';
import { LabelCollapseMode } from '../../story/labels/labels.model';
import * as LabelSelectors from '../../story/labels/labels.selectors';
import { StoryLabel } from '../../story/labels/story-label';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { ContentBlocksComponent } from '../../ui/kit/content-blocks/content-blocks.component';
import { EventFenceDirective } from '../../ui/kit/event-fence.directive';
import { MarkdownPipe } from '../../ui/markdown/markdown.pipe';
import { MarkdownService } from '../../ui/markdown/markdown.service';
import { GenericLabelComponent } from './generic-label.component';
import { LabelMovedEvent, LabelPositionUpdate } from './label-updates';
import { TagPlaces } from './tag-places';

/**
 * A burst of changes to the chapter's labels leads to one new reading of the sequence, once
 * nothing has changed for this long.
 */
const QUIET_TIME = 100; // ms

/** A label of the chapter. A press selects it. */
@Component({
  selector: 'app-story-label',
  imports: [
    ContentBlocksComponent,
    EventFenceDirective,
    GenericLabelComponent,
    MarkdownPipe,
    StoryLanguageDirective,
  ],
  template: `
    <app-generic-label
      class="story-text"
      [label]="label()"
      [selected]="isSelected()"
      [marked]="isMarked()"
      [fixedScale]="scale()"
      [sequence]="sequence()"
      [isCollapsed]="isCollapsed()"
      [tagCollapsed]="tagCollapsed()"
      [descriptionCollapsed]="descriptionCollapsed()"
      [hasContent]="hasContent()"
      [pinDraggable]="pinDraggable()"
      [tagDraggable]="tagDraggable()"
      [tagRole]="isButton() ? 'button' : 'group'"
      [isPositionWanted]="isPositionHeard"
      (labelUpdated)="handleLabelUpdated($event)"
      (offsetUpdated)="handleOffsetUpdated($event)"
      (pinClicked)="selectLabel()"
      (tagClicked)="selectLabel()"
      (click)="handleClick($event)"
      (keyup.enter)="handleEnter($event)"
      (keyup.space)="isButton() && selectLabel()"
      (hoverStart)="emitPair(EngineEvent.HotspotsEntered, EngineEvent.LabelsEntered)"
      (hoverEnd)="emitPair(EngineEvent.HotspotsLeft, EngineEvent.LabelsLeft)"
    >
      <span
        label-header
        appStoryLanguage
        class="html"
        [class.marked]="isMarked()"
        [innerHTML]="label().title | markdown"
      ></span>
      @if (!label().title) {
        <span label-header class="visually-hidden">Label</span>
      }
      <ng-container label-body>
        @if (label().contentBlocks?.length) {
          <div appEventFence>
            <app-content-blocks [contentBlocks]="label().contentBlocks!" layout="compact" />
          </div>
        }
        @if (label().description) {
          <div appStoryLanguage class="html" [innerHTML]="label().description! | markdown"></div>
        }
      </ng-container>
    </app-generic-label>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class StoryLabelComponent implements OnInit {
  protected readonly EngineEvent = EngineEvent;

  readonly label = input.required<StoryLabel>();
  /**
   * When false, no engine event is fired, but actions still reach the store and shownLabels is
   * still kept up.
   */
  readonly emitEvents = input(true);
  readonly collapsedMode = input(LabelCollapseMode.None);
  readonly collapsed = input(false);
  readonly pinDraggable = input(false);
  readonly tagDraggable = input(false);

  private readonly listener = createListener();
  private readonly engineService = inject(EngineService);
  private readonly labelsService = inject(LabelService);
  private readonly markdownService = inject(MarkdownService);
  private readonly store = inject(Store);
  private readonly tagPlaces = inject(TagPlaces);

  private readonly genericLabel = viewChild.required(GenericLabelComponent);
  private readonly selectedId = this.store.selectSignal(LabelSelectors.getSelectedLabelId);
  /**
   * isMarked hands these to the imported isSelected, which is another function than the member of
   * that name.
   */
  private readonly nodes = this.store.selectSignal(getNodes);
  protected readonly scale = this.store.selectSignal(LabelSelectors.getLabelScale);
  protected readonly isSelected = computed(() => this.selectedId() === this.label().id);
  /** So is the label of a structure that is chosen in the tree or on the model. */
  protected readonly isMarked = computed(
    () => this.isSelected() || isSelected(this.nodes(), this.label().objectId ?? ''),
  );
  /**
   * Selecting a label opens it in Toggle mode alone: with collapsed true, the selected label gives
   * false there and true in any other mode.
   */
  protected readonly isCollapsed = computed(() => {
    const isSpared = this.collapsedMode() === LabelCollapseMode.Toggle && this.isSelected();
    return this.collapsed() && !isSpared;
  });
  /** What shows buttons or links is none. */
  protected readonly isButton = computed(() => {
    if (this.isCollapsed() || this.tagCollapsed()) return true;
    const { title, description, contentBlocks } = this.label();
    // This has to come before the check for a folded description: a link in the title rules out
    // the button role even then.
    if (this.markdownService.hasLink(title)) return false;
    if (this.descriptionCollapsed()) return true;
    // One content block is enough to rule it out, without a look at what the block holds.
    return !contentBlocks?.length && !this.markdownService.hasLink(description);
  });
  protected readonly hasContent = computed(() => this.labelsService.hasContent(this.label()));
  /**
   * A label with neither title nor content stays collapsed even when selected. Otherwise hideTag
   * gives way only to expandTag and selection together: with both flags set, the tag opens on
   * selection and closes when that ends.
   */
  protected readonly tagCollapsed = computed(() => {
    const { title, hideTag, expandTag } = this.label();
    const isEmpty = !title && !this.hasContent();
    return isEmpty || (hideTag && !(expandTag && this.isSelected()));
  });
  protected readonly descriptionCollapsed = computed(() => {
    const { id, showDescription } = this.label();
    // The printed copy decides if there is a layout for paper that holds this id; without one, the
    // label's own flag does.
    const { collapseDescription } = this.tagPlaces.paperPlaces()?.labels.get(id) ?? this.label();
    const isFolded = collapseDescription || this.tagPlaces.coveredLabels().has(id);
    // showDescription and selection together outweigh both reasons for folding, the flag as well
    // as an opened text that would cover this one.
    return isFolded && !(showDescription && this.isSelected());
  });
  /**
   * Null until ngOnInit. It doesn't follow the store by itself: updateSequence has to write it.
   */
  protected readonly sequence = signal<string | number | null>(null);
  /**
   * A listener to either family of events is reason enough. Being a function, it answers for the
   * moment when it is called, and as an arrow function it keeps its this when handed on.
   */
  protected readonly isPositionHeard = () =>
    this.engineService.isHeard(EngineEvent.HotspotsPositionUpdated) ||
    this.engineService.isHeard(EngineEvent.LabelsMoved);

  constructor() {
    // They tell in every frame. Listeners in the template would look for changes each time.
    const follow = () => {
      // A required view child throws if it is read before the view exists, so this waits for the
      // first render.
      const { displayUpdated, positionUpdated } = this.genericLabel();
      displayUpdated.subscribe((update) => {
        // All labels share this set, and it is no signal: changing it in place makes no computed
        // value or template run again.
        const { shownLabels } = this.tagPlaces;
        if (update.shown) shownLabels.add(update.id);
        else shownLabels.delete(update.id);
        this.emitEngineEvent(EngineEvent.HotspotsDisplayUpdated, update);
      });
      positionUpdated.subscribe((update) => this.handlePositionUpdated(update));
    };
    afterNextRender({ earlyRead: follow });
  }

  /**
   * The sequence depends on the required label input, which can't be read yet in the constructor.
   * It is read once right away, or the label would have none until the quiet time is over.
   */
  ngOnInit(): void {
    const labels = this.store.select(LabelSelectors.getChapterLabels);
    this.listener.follow(labels.pipe(debounceTime(QUIET_TIME)), () => this.updateSequence());
    this.updateSequence();
  }

  protected handleLabelUpdated(update: { label: StoryLabel; shouldPreserve?: boolean }): void {
    this.store.dispatch(new LabelActions.SetLabel(update.label, update.shouldPreserve));
  }

  protected handleOffsetUpdated(update: { labelId: string; offset: [number, number] }): void {
    this.store.dispatch(new LabelActions.SetLabelOffset(update.labelId, update.offset));
  }

  /**
   * The two payloads differ, so emitPair can't serve here. LabelsMoved counts a label beside the
   * canvas as occluded: with canvasPos at 12 and 30, occluded false and onCanvas false, it carries
   * [12, 30] and occluded true, while the hotspots event passes on the update with occluded false.
   */
  private handlePositionUpdated(update: {
    positionUpdate: LabelPositionUpdate;
    onCanvas: boolean;
  }): void {
    const { id, canvasPos, occluded } = update.positionUpdate;
    const moved: LabelMovedEvent = {
      labelId: id,
      canvasPosition: [canvasPos.x, canvasPos.y],
      occluded: occluded || !update.onCanvas,
    };
    this.emitEngineEvent(EngineEvent.HotspotsPositionUpdated, update.positionUpdate);
    this.emitEngineEvent(EngineEvent.LabelsMoved, moved);
  }

  /** Screen readers and voice control click without a press. After a press, clicks have a count: those were taps. */
  protected handleClick(event: MouseEvent): void {
    // selectLabel toggles, so acting on a counted click too would undo what pinClicked or
    // tagClicked has just done.
    if (!event.detail) this.handleEnter(event);
  }
  protected handleEnter({ target }: Event): void {
    // The target may be an element inside the link, such as emphasized text, so its ancestors are
    // searched as well. A link keeps its own action and selects nothing.
    const isLink = !!(target as Element).closest('a');
    if (!isLink) this.selectLabel();
  }

  protected selectLabel(): void {
    // Selecting the selected label again clears the selection, which null stands for.
    const label = this.isSelected() ? null : this.label();
    this.store.dispatch(new LabelActions.SelectLabel(label));
    // This pair also goes out when the selection is cleared, with the same payload.
    this.emitPair(EngineEvent.HotspotsPicked, EngineEvent.LabelsPicked);
  }

  /** Both families of events tell the same, under other names. */
  protected emitPair(hotspotsEvent: EngineEventName, labelsEvent: EngineEventName): void {
    const { id } = this.label();
    this.emitEngineEvent(hotspotsEvent, { id });
    this.emitEngineEvent(labelsEvent, { labelId: id });
  }

  protected emitEngineEvent(event: EngineEventName, payload: unknown): void {
    if (this.emitEvents()) this.engineService.fireEvent(event, payload);
  }

  private updateSequence(): void {
    this.sequence.set(this.store.selectSnapshot(LabelSelectors.getLabelSequence(this.label())));
  }
}
