/*
 * Runs the organizations state in a real store against a fake HTTP back end. The tests dispatch
 * actions, answer or inspect the requests these cause, and then read the state, the recorded
 * actions or the calls to Pendo. They cover the settings taken from the first team, the cancelling
 * of collection requests, and the events reported for each outcome.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { createPendoConfig } from '../../shell/analytics/pendo-config';
import { PENDO_CONFIG } from '../../shell/analytics/pendo.module';
import { PendoService } from '../../shell/analytics/pendo.service';
import { recordActions } from '../../shell/testing/record-actions';
import { provideTestStore } from '../../shell/testing/test-store';
import * as OrganizationsActions from './organizations.actions';
import { ORGANIZATIONS } from './organizations.model';
import * as selectors from './organizations.selectors';
import { OrganizationsState } from './organizations.state';

/**
 * Flushed with a body, this makes HttpClient fail with an HttpErrorResponse whose error member is
 * that body.
 */
const REFUSAL = { status: 403, statusText: 'Forbidden' };
const collection = { group_id: 7, collection_id: 1, collection_name: 'Heart' };

describe('OrganizationsState', () => {
  let store: Store;
  let http: HttpTestingController;
  // Takes a new snapshot at each call, so it has to be called again after a dispatch.
  const state = () => store.selectSnapshot(ORGANIZATIONS);

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideTestStore([OrganizationsState]),
        { provide: PENDO_CONFIG, useValue: createPendoConfig() },
      ],
    });
    store = TestBed.inject(Store);
    http = TestBed.inject(HttpTestingController);
  });

  it('takes the settings of the first team, and keeps the features of earlier ones', () => {
    const seen = recordActions();
    // Sets a single team, whose attributes are given as short tuples of type, name and value.
    const set = (...attributes: [type: string, name: string, value: unknown][]) =>
      store.dispatch(
        new OrganizationsActions.SetOrganizations([
          {
            id: 7,
            group_attributes: attributes.map(([type, name, value]) => ({ type, name, value })),
          },
        ]),
      );
    // One attribute for each place that is read, so a mix-up of type or name would show.
    set(
      ['widget_settings', 'widget_custom_url_path', '/team'],
      ['widget_settings', 'widget_url_params', { 'ui-info': false }],
      ['app_settings', 'web_app_features', { a: 1, b: 1 }],
      ['account_settings', 'account_field', 'Nursing'],
    );
    expect(state()).toMatchObject({
      ...{ widgetURL: '/team', widgetOptions: { uiInfo: false }, appFeatures: { a: 1, b: 1 } },
    });
    expect(store.selectSnapshot(selectors.getOrganizationAccountSettings)).toEqual([
      { account_field: { value: 'Nursing' } },
    ]);
    // Without widget settings the options go back to null, whereas the features are merged: { a:
    // 1, b: 1 } and { b: 2 } give { a: 1, b: 2 }.
    set(['app_settings', 'web_app_features', { b: 2 }]);
    expect(state()).toMatchObject({ widgetOptions: null, appFeatures: { a: 1, b: 2 } });
    // No list at all counts as an empty one.
    store.dispatch(new OrganizationsActions.SetOrganizations());
    expect(state()).toMatchObject({ organizations: [], appFeatures: { a: 1, b: 2 } });
    expect(store.selectSnapshot(selectors.hasOrganization)).toBe(false);
    // Three calls of SetOrganizations must announce three addresses. The last two are undefined,
    // which has to be passed on for the old '/team' to go.
    const addresses = seen.filter((action) => 'widgetURL' in action);
    expect(addresses.map(({ widgetURL }) => widgetURL)).toEqual(['/team', undefined, undefined]);
  });

  it('shows the collections of the team that was chosen last, until the user leaves', () => {
    // The plus sign and the comma of the sort order are expected in percent encoding, as %2B and
    // %2C.
    const address = (id: number) =>
      `/ws/organization/collection?group_id=${id}&sort_order=%2Bcustom_sort_order%2C-collection_name`;
    store.dispatch(new OrganizationsActions.SelectOrganization({ id: 7 }));
    // Left unanswered, so that it is still open when the second team is chosen.
    const slow = http.expectOne(address(7));
    store.dispatch(new OrganizationsActions.SelectOrganization({ id: 8 }));
    expect(slow.cancelled).toBe(true);
    // Cancelling the first request must not clear the flag, because the second one is still
    // running.
    expect(state().loadingCollections).toBe(true);
    http.expectOne(address(8)).flush([{ ...collection, group_id: 8 }]);
    expect(state()).toMatchObject({ loadingCollections: false, collections: [{ group_id: 8 }] });
    // Opens another request, this time for the reset to cancel.
    store.dispatch(new OrganizationsActions.GetCollections(8));
    store.dispatch(new OrganizationsActions.Reset());
    expect(http.expectOne(address(8)).cancelled).toBe(true);
    expect(state().loadingCollections).toBe(false);

    // Choosing no team sends no request. The reset has removed the first team as well, so
    // selecting a collection finds nothing to fall back on.
    store.dispatch(new OrganizationsActions.SelectOrganization());
    store.dispatch(new OrganizationsActions.SelectCollection(collection));
    expect(state()).toMatchObject({
      selectedOrganization: undefined,
      selectedCollection: collection,
    });
  });

  // Each row holds an action, the start of its event name and the word that ends its fallback
  // message.
  it.each<[object, string, string]>([
    [new OrganizationsActions.AddCollection(7, 'Heart'), 'Add Collection', 'creation'],
    [new OrganizationsActions.RemoveCollection(collection), 'Remove Collection', 'removal'],
    [
      new OrganizationsActions.RenameCollection(collection, 'Lung'),
      'Rename Collection',
      'renaming',
    ],
    [new OrganizationsActions.CreateOrganization({}), 'Team Creation', 'creation'],
  ])('reports what becomes of %j', (action, event, work) => {
    // The state has to get this same instance, or the spy would see no calls.
    const track = vi.spyOn(TestBed.inject(PendoService), 'track');
    const failed = vi.fn();
    // Plays one request from dispatch to reply and returns the arguments of the latest tracking
    // call.
    const send = (reply: object | null, options = {}) => {
      store.dispatch(action).subscribe({ error: failed });
      // While the request is open exactly one busy flag is set, and after the reply none is.
      expect(Object.values(state()).filter((value) => value === true)).toHaveLength(1);
      // The matcher accepts every address, so this asks only that a single request is open.
      http.expectOne(() => true).flush(reply, options);
      expect(Object.values(state())).not.toContain(true);
      return track.mock.lastCall;
    };
    expect(send({})).toEqual([`${event} - Success`, { platform: 'web' }]);
    // The outer object is the reply, and getReason finds the message in its error member.
    const reason = { error: { message: 'No right' } };
    expect(send(reason, REFUSAL)).toEqual([`${event} - Failure`, { error: 'No right' }]);
    const what = event.startsWith('Team') ? 'team' : 'collection';
    // A reply of null holds no message, which brings up the fallback, for instance "There was an
    // error with collection removal."
    expect(send(null, REFUSAL)).toEqual([
      `${event} - Failure`,
      { error: `There was an error with ${what} ${work}.` },
    ]);
    // Refusals end in a failure action, so the dispatch itself must not throw an error at its
    // caller.
    expect(failed).not.toHaveBeenCalled();
  });
});
