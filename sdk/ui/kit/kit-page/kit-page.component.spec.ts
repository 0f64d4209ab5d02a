/*
 * Renders the whole kit page in a real browser and checks its icons, accessibility, tabs and
 * picture dialog. Each test starts with a fresh page, and queries go through document because
 * menus and dialogs open in an overlay outside the fixture. Real key presses go to whatever has
 * focus, so the order of focusing, pressing and waiting matters.
 */
import { Directionality } from '@angular/cdk/bidi';
import { OverlayKeyboardDispatcher } from '@angular/cdk/overlay';
import { ApplicationRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MATERIAL_ANIMATIONS } from '@angular/material/core';
import axe from 'axe-core';
import { userEvent } from 'vitest/browser';
import { OverlayKeys } from '../../layout/overlay-keys';
import { KitPageComponent } from './kit-page.component';

/**
 * Tags of axe rules; a scan runs just the rules that carry one of them.
 */
const WCAG = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'];

describe('the kit', () => {
  const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
  // Matches the whole trimmed text. The result may be undefined despite the type, and then the
  // next use of it fails the test.
  const findButton = (name: string) =>
    [...document.querySelectorAll('button')].find((button) => button.textContent.trim() === name)!;
  const findActiveTab = () => find('[role=tab][aria-selected=true]').textContent;

  // Waits until a menu or dialog just opened has rendered, then scans the given part of the
  // document.
  async function expectNoFaults(place: string): Promise<void> {
    await TestBed.inject(ApplicationRef).whenStable();
    const { violations } = await axe.run(place, { runOnly: WCAG });
    // Turned into strings, so that a failure prints the rule, the element and the message instead
    // of a bare count.
    expect(
      violations.map(
        ({ id, nodes }) => `${id}: ${nodes.map(({ html, any }) => `${html} ${any[0]?.message}`)}`,
      ),
    ).toEqual([]);
  }

  beforeEach(async () => {
    TestBed.configureTestingModule({
      providers: [
        { provide: MATERIAL_ANIMATIONS, useValue: { animationsDisabled: true } },
        { provide: OverlayKeyboardDispatcher, useClass: OverlayKeys },
      ],
    });
    const fixture = TestBed.createComponent(KitPageComponent);
    await fixture.whenStable();
  });

  it('has a glyph for every icon', () => {
    const icons = [...document.querySelectorAll('.row app-icon[title] > i')];
    // An icon's ::before must hold exactly one quoted character. The u flag counts a character
    // beyond the basic plane as one, too.
    const missing = icons.filter(
      (icon) => !/^"."/u.test(getComputedStyle(icon, '::before').content),
    );
    // With a selector that finds nothing, the list of missing glyphs would be empty and the test
    // would pass.
    expect(icons.length).toBeGreaterThan(40);
    expect(missing.map(({ className }) => className)).toEqual([]);
  });

  it('can be used by everybody, also while a menu, a dialog or a picture is open', async () => {
    await expectNoFaults('body');

    findButton('Menu').click();
    await expectNoFaults('.cdk-overlay-container');
    // Closes the menu, so that the next scan of the overlay container meets only the dialog.
    await userEvent.keyboard('{Escape}');

    findButton('Dialog').click();
    await expectNoFaults('.cdk-overlay-container');
    await userEvent.keyboard('{Escape}');

    find('.image-view').click();
    await expectNoFaults('.cdk-overlay-container');
    await userEvent.keyboard('{Escape}');
  });

  it('goes from tab to tab with the arrow keys, and round', async () => {
    expect(findActiveTab()).toBe('All Controls');
    // The tab with tabindex 0 is the one that the Tab key would reach, so the arrow keys start
    // from there.
    find('[role=tab][tabindex="0"]').focus();

    await userEvent.keyboard('{ArrowRight}');
    expect(findActiveTab()).toBe('Keyboard Shortcuts');
    expect(document.activeElement).toBe(findButton('Keyboard Shortcuts'));
    expect(find('app-tabs').innerText).toContain('The third page.');

    await userEvent.keyboard('{ArrowRight}');
    expect(findActiveTab()).toBe('Navigation Basics');

    // From right to left, ArrowLeft means onward. From the last tab it therefore wraps round to
    // the first; from left to right it would go back to Keyboard Shortcuts.
    TestBed.inject(Directionality).valueSignal.set('rtl');
    await userEvent.keyboard('{ArrowLeft}');
    expect(findActiveTab()).toBe('All Controls');
  });

  it('brings the tab that is chosen into a row that has no room for all', async () => {
    const row = find('[role=tablist]');
    // Too narrow for all tabs, so the row has to scroll to show the chosen one.
    row.style.width = '160px';
    for (const name of ['Keyboard Shortcuts', 'Navigation Basics']) {
      findButton(name).click();
      await TestBed.inject(ApplicationRef).whenStable();
      const { left, right } = findButton(name).getBoundingClientRect();
      const box = row.getBoundingClientRect();
      // Compared as a pair, so a failure tells which edge the tab sticks out of.
      expect([left >= box.left, right <= box.right]).toEqual([true, true]);
    }
  });

  it.each(['{Enter}', '{Escape}'])(
    'enlarges a picture and puts it back with one %s',
    async (key) => {
      const picture = find('.image-view');
      picture.focus();
      await userEvent.keyboard('{Enter}');
      const label = 'A wide ellipse Image Dialog';
      // Focus moves into the dialog some time after the key press, so this is retried instead of
      // checked once.
      await vi.waitFor(() => expect(document.activeElement!.ariaLabel).toBe(label));
      await userEvent.keyboard('{Tab}');
      expect(document.activeElement!.ariaLabel).toBe('Close Dialog');
      const hasHint = () => document.querySelector('.mat-mdc-tooltip-show') !== null;
      // Waits for the close button's tooltip. It is an overlay of its own, and one key press must
      // still close the picture while it is open.
      await expect.poll(hasHint).toBe(true);

      await userEvent.keyboard(key);
      // Focus must return to the picture that opened the dialog, so keyboard users go on where
      // they were.
      await vi.waitFor(() => expect(document.activeElement).toBe(picture));
      // Enter also opens a picture on keyup, so this shows that the key which closed the dialog
      // has not opened it again.
      expect(find('.image-dialog')).toBeNull();
    },
  );
});
