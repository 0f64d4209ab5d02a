/*
 * Renders the Internet Explorer warning with a real ViewState and a faked browser check. Each call
 * of open() builds a fresh TestBed while localStorage stays, so opening again acts like a later
 * visit. That is how the first test proves that closing lasts.
 */
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { UIStatus } from '../../shell/elements/ui-elements';
import * as ViewActions from '../../shell/view/view.actions';
import { ViewState } from '../../shell/view/view.state';
import { IeWarningComponent } from './ie-warning.component';
import { oldBrowser } from './old-browser';

describe('IeWarningComponent', () => {
  async function open(): Promise<HTMLElement> {
    // TestBed refuses new configuration once it has created something, and the first test opens
    // the page three times.
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({ providers: [provideStore([ViewState])] });
    const fixture = TestBed.createComponent(IeWarningComponent);
    await fixture.whenStable();
    return fixture.nativeElement;
  }

  afterEach(() => {
    vi.restoreAllMocks();
    localStorage.clear();
  });

  it('warns in an old browser until it is closed for good', async () => {
    expect((await open()).textContent).toBe('');
    // The getter itself is replaced, so the component sees the faked browser on its next read;
    // restoreAllMocks puts the real one back.
    vi.spyOn(oldBrowser, 'isIE', 'get').mockReturnValue(true);

    const page = await open();
    expect(page.textContent).toContain('Chrome or Firefox');
    page.querySelector('button')!.click();
    await TestBed.tick();
    expect(page.textContent).toBe('');
    expect((await open()).textContent).toBe('');
  });

  it('leaves the decision to whoever configures the page', async () => {
    vi.spyOn(oldBrowser, 'isIE', 'get').mockReturnValue(true);
    const page = await open();
    const internetExplorerWarning = { status: UIStatus.Hide, enable: false };
    TestBed.inject(Store).dispatch(new ViewActions.SetUI({ internetExplorerWarning }));
    await TestBed.tick();
    expect(page.textContent).toBe('');
  });
});
