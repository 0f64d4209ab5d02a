/*
 * Checks what the logo renders under two settings of the shared environment, once as in a mobile
 * host and once as on the web. Each case follows one fixture through its whole course: the query
 * of the link, the report of a click, then a change in the store that turns the link into a plain
 * element.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { WebAnalyticsService } from '../../shell/analytics/web-analytics.service';
import { DefaultUIConfig } from '../../shell/elements/ui-elements';
import { environment } from '../../shell/environment/environment';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import { ViewState } from '../../shell/view/view.state';
import { ViewLogoComponent } from './view-logo.component';

describe('the logo', () => {
  const { native } = environment;
  afterEach(() => void (environment.native = native));

  it.each([
    [true, 'orvex_mobile'],
    [false, 'orvex_web'],
  ])('says where visitors come from (in a mobile host: %s)', async (isNative, source) => {
    // Set before the component is created: that one builds its address once, when it is
    // constructed.
    environment.native = isNative;
    TestBed.configureTestingModule({ providers: [provideTestStore([ViewState])] });
    const click = vi.spyOn(TestBed.inject(WebAnalyticsService), 'click');
    const fixture = TestBed.createComponent(ViewLogoComponent);
    fixture.componentRef.setInput('contentId', 'heart');
    await fixture.whenStable();
    const mark = () => fixture.nativeElement.querySelector('.view-logo--full-color');

    expect(new URL(mark().href).search).toBe(
      `?utm_source=${source}&utm_medium=PLG&utm_campaign=poweredby&ref=poweredby`,
    );
    // Holds back the navigation alone; the component's own click handler still runs.
    mark().addEventListener('click', (event: Event) => event.preventDefault());
    mark().click();
    expect(click).toHaveBeenCalledExactlyOnceWith('Logo', 'clicked_powered_by', 'heart');

    const logo = { ...DefaultUIConfig.logo, isHyperLink: false };
    TestBed.inject(Store).dispatch(new ViewActions.SetUI({ logo }));
    await fixture.whenStable();
    mark().click();
    // Still 1, from the click on the link: the plain element reports nothing.
    expect([mark().localName, click.mock.calls.length]).toEqual(['div', 1]);
  });
});
