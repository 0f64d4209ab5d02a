/*
 * Runs the layout watcher against real elements in a browser and checks what follows a change of
 * size, a print or a change in the store. The tests build a minimal page with nothing but an
 * engineContainer, call watchLayout in an injection context because it injects its services, then
 * alter the element or reset the store. Results are read from dispatched actions, from stubs or
 * from where overlays stand on the screen. ViewService is replaced by a stub with resetLayout
 * alone, so these tests must not open a window, which would call clearView.
 */
import { Component, viewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MAT_MENU_SCROLL_STRATEGY, MatMenu, MatMenuTrigger } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { SetEnginePosition, ToggleLabels } from '../../engine-bridge/engine/engine.actions';
import { DefaultUIConfig, UIStatus } from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import { ViewStateDefaults } from '../../shell/view/view.model';
import { LayoutService } from '../../ui/layout/layout.service';
import { followPage } from '../../ui/layout/menu-place';
import { ViewService } from '../../ui/view-service/view.service';
import { followPlace, watchLayout } from './layout-changes';

/**
 * Resize observers report after a frame's animation callbacks. The second callback therefore runs
 * when the first frame's layout has been observed, while a single one would come too early.
 */
const drawn = () =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

it('tells the last place of an element whose size changes to and fro between two frames', async () => {
  // debounceTime counts with setInterval and Date, so only these are faked. Animation frames stay
  // real, because drawn() needs the browser to lay out.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  const element = document.body.appendChild(document.createElement('div'));
  const setWidth = (width: number) => (element.style.width = `${width}px`);
  const widths: number[] = [];
  const subscription = followPlace(element).subscribe(({ width }) => widths.push(width));

  setWidth(200);
  await drawn();
  // The debounce of the first report is still pending here and runs out while the element is 100
  // wide. It must tell the 200 measured when the observer called. By the next frame the width is
  // 200 again, so the observer sees no change and would never correct a 100 told now.
  setWidth(100);
  vi.runAllTimers();
  setWidth(200);
  await drawn();
  vi.runAllTimers();
  expect(widths.at(-1)).toBe(200);

  subscription.unsubscribe();
  element.remove();
  vi.useRealTimers();
});

// The box is fixed at the window's top and the buttons stand on its bottom edge, so its height in
// pixels is also where the buttons end.
it('lets a tooltip and an open menu go with their buttons when the model gets another height', async () => {
  @Component({
    imports: [MatMenu, MatMenuTrigger, MatTooltip],
    template: `
      <button matTooltip="Pause" style="position: absolute; bottom: 0">||</button>
      <button [matMenuTriggerFor]="menu" style="position: absolute; bottom: 0; left: 60px">
        =
      </button>
      <mat-menu #menu="matMenu" yPosition="above"><p style="height: 150px">Search</p></mat-menu>
    `,
    styles: ':host { position: fixed; inset: 0 auto auto 0; width: 200px; height: 400px }',
  })
  class BarComponent {
    readonly menu = viewChild.required(MatMenuTrigger);
    readonly tooltip = viewChild.required(MatTooltip);
  }
  TestBed.configureTestingModule({
    providers: [
      provideTestStore([]),
      { provide: MAT_MENU_SCROLL_STRATEGY, useFactory: followPage },
    ],
  });
  TestBed.overrideProvider(ViewService, { useValue: { resetLayout: vi.fn() } });
  const fixture = TestBed.createComponent(BarComponent);
  fixture.detectChanges();
  const { componentInstance, nativeElement } = fixture;
  // watchLayout reads just engineContainer from the page, so the component's own host element can
  // stand in for it.
  TestBed.runInInjectionContext(() =>
    watchLayout({ engineContainer: () => ({ nativeElement }) } as never),
  );
  const measure = (selector: string) => document.querySelector(selector)!.getBoundingClientRect();
  const getTooltipTop = () => measure('mat-tooltip-component').top;
  componentInstance.tooltip().show(0);
  await vi.waitFor(() => expect(getTooltipTop()).toBeGreaterThan(300));
  componentInstance.menu().openMenu();
  await vi.waitFor(() => expect(measure('[role=menu]').bottom).toBeGreaterThan(300));

  // The observer reports the new size, and after the quiet time the watcher dispatches a scroll
  // event on the document, which makes both overlays look for their buttons again. The menu's
  // 150px paragraph no longer fits above a button that ends at 100, so the menu opens downwards
  // from there.
  nativeElement.style.height = '100px';
  await vi.waitFor(() => expect(getTooltipTop()).toBeLessThan(150));
  // There is no room above any more.
  await vi.waitFor(() => expect(measure('[role=menu]').top).toBeCloseTo(100, 0));

  // Where it has no room on either side, it covers the button.
  document.querySelector<HTMLElement>('[role=menu] p')!.style.height = '80vh';
  // A paragraph of 80vh fits neither above nor below a button that ends at 60vh or 75vh, so the
  // menu starts at the window's top both times. The second height shows that overlays keep
  // following after the first move.
  for (const height of ['60vh', '75vh']) {
    nativeElement.style.height = height;
    await vi.waitFor(() =>
      expect(getTooltipTop()).toBeGreaterThan(nativeElement.clientHeight - 10),
    );
    expect(measure('[role=menu]').top).toBeCloseTo(0, 0);
  }
});

it('prints the model in the place that a panel leaves to it once it has come in', () => {
  TestBed.configureTestingModule({ providers: [provideTestStore([])] });
  TestBed.overrideProvider(ViewService, { useValue: { resetLayout: vi.fn() } });
  const nativeElement = document.body.appendChild(document.createElement('div'));
  // The transition is far longer than the test. Unless it is finished before measuring, the height
  // at printing would still be close to 400.
  nativeElement.style.cssText = 'height: 400px; transition: height 60s';
  const engineContainer = () => ({ nativeElement });
  TestBed.runInInjectionContext(() => watchLayout({ engineContainer } as never));
  const heights: number[] = [];
  TestBed.inject(Actions)
    .pipe(ofActionDispatched(SetEnginePosition))
    .subscribe(({ position }) => heights.push(position.height));

  // Measuring makes the browser settle the style at 400px. Without it, both heights would fall
  // into one style update and no transition would start.
  nativeElement.getBoundingClientRect();
  nativeElement.style.height = '100px';
  window.dispatchEvent(new Event('beforeprint'));
  // Nothing is awaited after the event, since the print handler has to finish the move and fit the
  // canvas before it returns.
  expect(heights).toEqual([100]);
  nativeElement.remove();
});

it.each([
  { wasHidden: true, isHidden: false, resets: 1 },
  { wasHidden: true, isHidden: true, resets: 0 },
  { wasHidden: false, isHidden: false, resets: 0 },
])('resets a layout that loading brings back: hidden $wasHidden, then $isHidden', (states) => {
  // Watching begins with a reset that stores this answer as wasHidden. The later progress compares
  // it with a fresh answer, so only hidden followed by visible resets: true && !false.
  const isUIHidden = vi.fn(() => states.wasHidden);
  const resetLayout = vi.fn();
  const progress = (storyLoadProgress: number) => ({ engineProgress: { storyLoadProgress } });
  TestBed.configureTestingModule({ providers: [provideTestStore([], progress(0))] });
  TestBed.overrideProvider(ViewService, { useValue: { resetLayout } });
  TestBed.overrideProvider(LayoutService, { useValue: { isUIHidden } });
  const engineContainer = () => ({ nativeElement: document.createElement('div') });
  TestBed.runInInjectionContext(() => watchLayout({ engineContainer } as never));
  // The resets at the start of watching don't count, only those that progress brings.
  resetLayout.mockClear();

  // The answer has to change before the store does, because the listener asks for it as soon as
  // progress changes.
  isUIHidden.mockReturnValue(states.isHidden);
  TestBed.inject(Store).reset(progress(0.01));
  expect(resetLayout).toHaveBeenCalledTimes(states.resets);
});

it('begins each chapter with its labels on, and leaves them to an embedding page until then', () => {
  const inChapter = (selectedChapter: string, ui = DefaultUIConfig) => ({
    storyChapters: { chapters: [], selectedChapter },
    view: { ...ViewStateDefaults, ui },
  });
  TestBed.configureTestingModule({ providers: [provideTestStore([], inChapter('one'))] });
  TestBed.overrideProvider(ViewService, { useValue: { resetLayout: vi.fn() } });
  const engineContainer = () => ({ nativeElement: document.createElement('div') });
  TestBed.runInInjectionContext(() => watchLayout({ engineContainer } as never));
  // Collected only after watching has begun, so the labels that are switched on at the start are
  // left out.
  const toggled: unknown[] = [];
  TestBed.inject(Actions)
    .pipe(ofActionDispatched(ToggleLabels))
    .subscribe(({ show }) => toggled.push(show));

  // This makes a new UI configuration in which labels, window and chapter are as before.
  // Dispatching here would override an embedding page that has switched the labels off.
  const tools = { ...DefaultUIConfig.tools, status: UIStatus.Show };
  TestBed.inject(Store).reset(inChapter('one', { ...DefaultUIConfig, tools }));
  expect(toggled).toEqual([]);
  // The labels setting is still true, but another chapter is enough to dispatch it again.
  TestBed.inject(Store).reset(inChapter('two'));
  expect(toggled).toEqual([true]);
});
