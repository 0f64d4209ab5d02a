/*
 * Drives the menu through its rendered buttons, on a test store and with a mocked view service.
 * Every test starts with `open`, which creates the fixture that the helpers read, puts the focus
 * on a button outside and then opens the menu through the store. From there the tests look at the
 * order of closing and commands, at the way of the focus, and at the entries that change the view
 * itself.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { EngineStateDefaults } from '../../engine-bridge/engine/engine.model';
import { FullscreenUtils } from '../../shell/elements/fullscreen-utils';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import { HelpTab } from '../../shell/view/view.model';
import { getMenuOpen, getUI } from '../../shell/view/view.selectors';
import { ViewState } from '../../shell/view/view.state';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewMenuColumnComponent } from './view-menu-column.component';

describe('the menu column', () => {
  const viewService = {
    toggleHelp: vi.fn(),
    showLabels: vi.fn(),
    toggleSearch: vi.fn(),
    toggleTutorial: vi.fn(),
  };
  let fixture: ComponentFixture<ViewMenuColumnComponent>;
  let opener: HTMLElement;
  const buttons = () =>
    [...fixture.nativeElement.querySelectorAll('button')] as HTMLButtonElement[];
  // Compares the whole trimmed text. If no button has it, this gives undefined despite the `!`,
  // and the test fails at the next access.
  const find = (text: string) => buttons().find(({ textContent }) => textContent.trim() === text)!;
  const isOpen = () => TestBed.inject(Store).selectSnapshot(getMenuOpen);

  async function open(isReady = true): Promise<void> {
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([ViewState], {
          engine: { ...EngineStateDefaults, showLabels: true },
          storyChapters: {
            chapters: [{ id: 'c1', readyState: { model: isReady } }],
            selectedChapter: 'c1',
          },
        }),
        { provide: ViewService, useValue: viewService },
      ],
    });
    fixture = TestBed.createComponent(ViewMenuColumnComponent);
    // Has to be in the document, as a detached element can't take the focus. It lies outside the
    // fixture, so the tests remove it themselves.
    opener = document.body.appendChild(document.createElement('button'));
    opener.focus();
    // Comes after the component was created and the opener focused: the component notes the
    // focused element when it hears of the opening.
    TestBed.inject(Store).dispatch(new ViewActions.ToggleMenu(true));
    await fixture.whenStable();
  }

  afterEach(() => {
    opener.remove();
    // Forgets the calls but keeps implementations, so what a test gave a mock is still there in
    // the next one.
    vi.clearAllMocks();
  });

  it.each([
    ['Search Anatomy', 'toggleSearch', []],
    ['Launch Tutorial', 'toggleTutorial', [true]],
    ['3D Navigation Basics', 'toggleHelp', [HelpTab.Basics]],
    ['Keyboard Shortcuts', 'toggleHelp', [HelpTab.Shortcuts]],
  ] as const)('closes before %s', async (entry, command, values) => {
    await open();
    // Looked at while the command runs. After the click, the menu would be closed whichever of the
    // two came first.
    viewService[command].mockImplementation(() => expect(isOpen()).toBe(false));
    find(entry).click();
    expect(viewService[command]).toHaveBeenCalledExactlyOnceWith(...values);
  });

  it('takes the keyboard, and gives it back when Escape or the page beside it closes it', async () => {
    await open();
    expect(document.activeElement).toBe(find('Close'));
    const escape = { key: 'Escape', bubbles: true, cancelable: true };
    find('Close').dispatchEvent(new KeyboardEvent('keydown', escape));
    // Read without waiting, so the focus has to be back as soon as the key was handled.
    expect([isOpen(), document.activeElement]).toEqual([false, opener]);

    // Escape has closed it. Unless it opens again, the check after the click on the scrim would
    // hold without that click.
    TestBed.inject(Store).dispatch(new ViewActions.ToggleMenu(true));
    await fixture.whenStable();
    fixture.nativeElement.querySelector('.view-menu-column__scrim').click();
    expect(isOpen()).toBe(false);
  });

  it('shows one bar of tools in place of another, and toggles labels and fullscreen', async () => {
    await open(false);
    expect(find('Launch Tutorial').disabled).toBe(true);
    find('Hide Labels').click();
    // Labels were on at the start, so the entry asks for false. Unlike the others clicked here, it
    // leaves the menu open.
    expect([viewService.showLabels.mock.calls, isOpen()]).toEqual([[[false]], true]);

    const toggleFullscreen = vi.spyOn(FullscreenUtils, 'toggleFullscreen').mockReturnValue();
    find('Enter Fullscreen').click();
    expect(toggleFullscreen).toHaveBeenCalledExactlyOnceWith();

    find('Open Media Controls').click();
    const { media, tools, toolbar } = TestBed.inject(Store).selectSnapshot(getUI);
    expect([media.status, tools.status, toolbar.status]).toEqual(['show', 'hide', 'hide']);
  });
});
