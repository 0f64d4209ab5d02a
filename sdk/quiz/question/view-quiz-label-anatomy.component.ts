import { LiveAnnouncer } from '@angular/cdk/a11y';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  OnInit,
  output,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { debounceTime, map, pairwise, startWith, Subject } from 'rxjs';
import { createListener } from '../../shell/store/create-listener';
import { hasSameContent } from '../../shell/store/has-same-content';
import { ComposedAnswer, QuizQuestion } from '../../story/quiz/quiz-question';
import { getActiveDraft, getActiveSubmission } from '../../story/quiz/quiz.selectors';
import { ViewQuizAnswerNumberComponent } from '../view-quiz-answer-number.component';
import { QuizLabelAnatomySelectComponent } from './quiz-label-anatomy-select.component';

/** Whoever passes names by keys presses the next one sooner. In ms. */
const QUIET_TIME = 300;

/** Names the numbered spots, hand in hand with the pins on the model. Each name can be given once. */
@Component({
  selector: 'app-view-quiz-label-anatomy',
  imports: [QuizLabelAnatomySelectComponent, ViewQuizAnswerNumberComponent],
  template: `
    @for (value of slots(); track $index) {
      <div class="view-quiz-slot">
        <app-view-quiz-answer-number aria-hidden="true" [number]="$index + 1" />
        <app-quiz-label-anatomy-select
          [spot]="$index + 1"
          [options]="options()"
          [value]="value"
          (valueChange)="setSlots(slots().with($index, $event))"
        />
      </div>
    }
  `,
  styles: `
    @container panel (max-height: 22.4375rem) {
      :host {
        --slot-width: 7rem;
        --select-padding: 8px;
        font-size: 0.8125rem;
      }
    }
    @container panel (max-height: 12.4375rem) {
      :host {
        --select-height: 44px;
      }
    }
  `,
  styleUrl: '../slot.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizLabelAnatomyComponent implements OnInit {
  readonly question = input.required<QuizQuestion>();
  readonly valueChange = output<string[]>();

  protected readonly options = computed(() => this.question().data?.options ?? [], {
    equal: hasSameContent,
  });
  /** The value chosen for each, or nothing. */
  protected readonly slots = linkedSignal(() => this.options().map(() => ''));

  /** Arrow keys choose each name that they pass. The spot that had it gets it back when they go on. */
  private taken: { name: string; from: number; by: number } | null = null;

  /** What nobody has been told yet of other spots than the one being filled. */
  private readonly news = new Map<number, string>();
  private readonly changes = new Subject<void>();

  private readonly announcer = inject(LiveAnnouncer);
  private readonly listener = createListener();
  private readonly store = inject(Store);

  ngOnInit(): void {
    const draft = this.store.selectSnapshot(getActiveDraft)?.answer;
    if (Array.isArray(draft)) this.slots.set(draft);
    // A page may answer another question while this one is still in sight.
    const answers = this.store.select(getActiveSubmission).pipe(
      map((answer) => (answer?.questionId === this.question().id ? answer.answer : null)),
      startWith(null),
      pairwise(),
    );
    this.listener.follow(answers, ([before, now]) => this.followAnswer(before, now));
    this.listener.follow(this.changes.pipe(debounceTime(QUIET_TIME)), () => this.announceNews());
  }

  protected setSlots(values: string[]): void {
    this.slots.set(values);
    this.valueChange.emit(values);
  }

  private followAnswer(before: ComposedAnswer, now: ComposedAnswer): void {
    if (!Array.isArray(now)) {
      this.taken = null;
      return this.slots.set(this.options().map(() => ''));
    }
    const changed = now.findIndex((value, index) => value !== (before?.[index] ?? ''));
    const values = now.map((value, index) =>
      index !== changed && value === now[changed] ? '' : value,
    );
    const from = values.findIndex((value, index) => value !== now[index]);
    const { taken } = this;
    if (taken?.by === changed && !now[taken.from] && !now.includes(taken.name)) {
      values[taken.from] = taken.name;
      this.note(taken.from, 'has its name again');
    }
    if (from >= 0) {
      this.taken = { name: now[changed], from, by: changed };
      this.note(from, 'is empty now');
    }
    if (!hasSameContent(values, this.slots())) this.setSlots(values);
  }

  /** Said once the keys rest: what changes back meanwhile is no news. */
  private note(slot: number, change: string): void {
    if (!this.news.delete(slot)) this.news.set(slot, change);
    this.changes.next();
  }
  private announceNews(): void {
    for (const [slot, change] of this.news) {
      void this.announcer.announce(`Option ${slot + 1} ${change}`);
    }
    this.news.clear();
  }
}
