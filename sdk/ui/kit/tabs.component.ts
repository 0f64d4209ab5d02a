/*
 * Builds a row of tab buttons from the projected pages and keeps one selection, which is either an
 * index or an upper-case label. The `activeTab` input, clicks and arrow keys all go through
 * `select`, which stores the choice and reports it. From there, effects switch the pages on or off
 * and, after rendering, scroll the active button to the middle of its row.
 */
import { Directionality } from '@angular/cdk/bidi';
import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  contentChildren,
  effect,
  ElementRef,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChildren,
} from '@angular/core';
import { TabComponent } from './tab.component';

/**
 * One page with its place and the label its button shows.
 */
interface TabItem {
  index: number;
  label: string;
  tab: TabComponent;
}

/** Shows one of several pages. The arrow keys go from tab to tab. */
@Component({
  selector: 'app-tabs',
  template: `
    <div class="tabs" [class]="'tabs--' + tabSize()">
      <div
        class="tabs__labels"
        role="tablist"
        [class.tabs__labels--center]="tabAlign() === 'center'"
        (keyup.arrowright)="shiftTab(forward())"
        (keyup.arrowleft)="shiftTab(-forward())"
      >
        @for (item of items(); track item.tab) {
          <button
            #tabButton
            type="button"
            role="tab"
            data-test="tabButton"
            [class]="getClasses(item)"
            [attr.id]="item.tab.tabId()"
            [attr.aria-controls]="item.tab.panelId()"
            [attr.aria-selected]="isTabActive(item)"
            [tabIndex]="isTabActive(item) ? 0 : -1"
            (click)="select(item.index)"
          >
            <span>{{ item.label }}</span>
          </button>
        }
      </div>
      <ng-content />
    </div>
  `,
  styleUrl: './tabs.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TabsComponent {
  readonly tabTheme = input<'dark' | 'light'>('dark');
  readonly tabSize = input<'small' | 'medium'>('small');
  readonly tabAlign = input<'default' | 'center'>('default');
  /** A tab's place or label. */
  readonly activeTab = input<number | string | null>();
  readonly activeTabChange = output<number | string>();

  /** Where one reads from right to left, the next tab stands on the left. */
  protected readonly forward = computed(() => (this.direction() === 'rtl' ? -1 : 1));
  /**
   * May stand below `forward`, since a computed reads it only when first asked.
   */
  private readonly direction = inject(Directionality).valueSignal;

  private readonly tabs = contentChildren(TabComponent);
  private readonly buttons = viewChildren<ElementRef<HTMLElement>>('tabButton');
  /**
   * Strings are kept in upper case, because `isTabActive` compares them with upper-case labels.
   */
  private readonly selection = signal<number | string>(0);

  /**
   * Places count from 0, so a first tab without a label is called "Item 0".
   */
  protected readonly items = computed((): TabItem[] =>
    this.tabs().map((tab, index) => ({ index, label: tab.label() ?? `Item ${index}`, tab })),
  );

  constructor() {
    effect(() => {
      const wanted = this.activeTab();
      // Without a wish from the parent the selection stays as it is, at first the tab at index 0.
      if (wanted == null) return;
      // `select` reads the selection. If that were tracked, a click would rerun this effect and
      // jump back to `activeTab`.
      untracked(() => this.select(typeof wanted === 'string' ? wanted.toUpperCase() : wanted));
    });
    effect(() => {
      for (const item of this.items()) item.tab.isActive.set(this.isTabActive(item));
    });
    // Waits for rendering, since the buttons must exist and have their final widths to be
    // measured.
    afterRenderEffect(() => {
      // With no active tab the index is -1, the lookup gives undefined, and nothing scrolls.
      const active = this.buttons()[this.items().findIndex((item) => this.isTabActive(item))];
      if (active) centerInRow(active.nativeElement);
    });
  }

  protected isTabActive({ index, label }: TabItem): boolean {
    const selection = this.selection();
    return typeof selection === 'string' ? label.toUpperCase() === selection : index === selection;
  }

  protected getClasses(item: TabItem): string {
    const theme = `tabs__label--${this.tabTheme()}`;
    return `tabs__label ${theme}${this.isTabActive(item) ? ` ${theme}-active` : ''}`;
  }

  protected select(selection: number | string): void {
    // Ends the round when a parent feeds the reported value back: 'home' is reported as 'HOME',
    // which then comes in again and changes nothing.
    if (selection === this.selection()) return;
    this.selection.set(selection);
    this.activeTabChange.emit(selection);
  }

  protected shiftTab(step: number): void {
    const items = this.items();
    // Without an active tab, a step on leads to the first and a step back to the last.
    const active = Math.max(
      items.findIndex((item) => this.isTabActive(item)),
      step < 0 ? 0 : -1,
    );
    // Wraps at both ends. With three tabs, a step on from the last gives (2 + 1 + 3) % 3 = 0, and
    // a step back from the first gives (0 - 1 + 3) % 3 = 2. Adding the length keeps the remainder
    // from being negative.
    const next = (active + step + items.length) % items.length;
    this.select(next);
    // Focus has to follow, because only the active tab can be reached with the Tab key.
    this.buttons()[next].nativeElement.focus();
  }
}

/** Large text leaves no room for all tabs at once. The browser's own way would also move the page around a frame. */
function centerInRow(tab: HTMLElement): void {
  const row = tab.parentElement!;
  const [inner, outer] = [tab, row].map((element) => element.getBoundingClientRect());
  // Half the difference of the sums is the distance between the middles. For a row from 0 to 200
  // and a tab from 180 to 240 that is (420 - 200) / 2 = 110. The browser stops at the ends of the
  // row.
  row.scrollLeft += (inner.left + inner.right - outer.left - outer.right) / 2;
}
