/*
 * Runs the service against a fake agent whose functions write their name and arguments into one
 * shared array. `start` sets the configuration and the address before it injects the service, and
 * the tests then compare the array with what should have been sent. The hooks renew the agent and
 * put back the address and deployment, which outlive a single test.
 */
import { provideHttpClient } from '@angular/common/http';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { Deploy } from '../environment/enums';
import { environment } from '../environment/environment';
import { PendoAgent } from './pendo-agent';
import { createPendoConfig } from './pendo-config';
import { PENDO_CONFIG } from './pendo.module';
import { PendoService } from './pendo.service';

@Component({ template: '' })
class Page {}

describe('PendoService', () => {
  const address = location.href;
  const calls: unknown[][] = [];
  const record =
    (name: string) =>
    (...values: unknown[]) =>
      void calls.push([name, ...values]);

  // `config` is spread last, so a test can override even the `enabled: true` set here.
  function start(contentId: string, config: object = {}): PendoService {
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideRouter([{ path: '**', component: Page }]),
        {
          provide: PENDO_CONFIG,
          useValue: { ...createPendoConfig(), enabled: true, ...config },
        },
      ],
    });
    // The empty `id` makes the service fall through to `be`, so that path is tested along the way.
    history.replaceState(null, '', `?id=&be=${contentId}`);
    return TestBed.inject(PendoService);
  }

  beforeEach(() => {
    // Emptied in place, because the recorders hold on to this very array.
    calls.length = 0;
    window.pendo = Object.fromEntries(
      ['initialize', 'identify', 'updateOptions', 'track'].map((name) => [name, record(name)]),
    ) as unknown as PendoAgent;
  });

  afterEach(() => {
    delete window.pendo;
    history.replaceState(null, '', address);
    // The environment object is shared, and one test switches it to QA. `createPendoConfig` reads
    // it by default to choose the content list.
    environment.deploy = Deploy.Production;
  });

  it('sends what happened before it began right after it begins', () => {
    const service = start('48Ab');
    service.track('early', { a: 1 });
    expect(calls).toEqual([]);
    service.initialize({ visitor: { id: '' }, account: {} });
    service.track('late');
    expect(calls).toEqual([
      ['initialize', { visitor: { id: '' }, account: {} }],
      ['track', 'early', { a: 1 }],
      ['track', 'late', undefined],
    ]);
  });

  // The early event is dropped, not queued, as its content isn't listed. Once the address names a
  // listed story, the single call is therefore `initialize` alone.
  it('measures only the content listed', () => {
    const service = start('other');
    service.track('early');
    service.initialize({ visitor: { id: '' } });
    service.updateVisitorData({ id: 1 });
    expect(calls).toEqual([]);
    history.replaceState(null, '', '?id=48Ab');
    service.initialize({ visitor: { id: '' } });
    expect(calls).toHaveLength(1);
  });

  it('reports an event once for the page, or once for each of its routes', async () => {
    // With no list for the application the content counts whatever its id is.
    const service = start('48Ab', { whitelist: {} });
    service.initialize({ visitor: { id: '' } });
    const report = () => {
      calls.length = 0;
      service.trackOncePerPage('First Click');
      service.trackOncePerPage('First Click');
      service.trackOncePerSession('Chapter');
      return calls.map(([, type]) => type);
    };
    expect(report()).toEqual(['First Click', 'Chapter']);
    // Both sets still remember their events, and `report` has emptied the array, so nothing new
    // arrives.
    expect(report()).toEqual([]);
    await TestBed.inject(Router).navigateByUrl('/next');
    // The finished navigation clears the set for the page only; 'Chapter' stays in the one for the
    // session.
    expect(report()).toEqual(['First Click']);
  });

  it('keeps the ids of other deployments apart', () => {
    environment.deploy = Deploy.QA;
    const service = start('production/maleAdult/eyeAnatomyTour', createPendoConfig(Deploy.QA));
    const options = { visitor: { id: '42' }, account: { id: 7 } };
    // The numeric account id 7 comes back as text, since the prefix is joined to it.
    expect(service.setIds(options)).toEqual({ visitor: { id: 'qa-42' }, account: { id: 'qa-7' } });
    // The caller's own object must keep its id without the prefix.
    expect(options.visitor.id).toBe('42');
  });

  // The role has a value and is passed on, the empty field becomes null, and the purpose is left
  // out because no record names it. A last name alone yields no full name.
  it('tells of a visitor what the profile tells', () => {
    const service = start('48Ab');
    expect(
      service.createVisitorData({
        id: 42,
        last_name: 'Vesal',
        is_third_party: false,
        account_settings: [
          { account_role: { value: 'teacher' } },
          { account_field: { value: '' } },
        ],
        organizations: [{ user_role: { role_display_name: 'Admin' } }],
      }),
    ).toEqual({ id: '42', thirdParty: false, role: 'teacher', field: null, teamRole: 'Admin' });
    expect(service.createVisitorData({ email: 'a@b.example', account_settings: null })).toEqual({
      email: 'a@b.example',
    });
  });

  it('fetches nothing without a key', () => {
    // Replaces the `true` from `start` with what the environment's key yields, so this holds only
    // in an environment without a key.
    const service = start('48Ab', { enabled: createPendoConfig().enabled });
    const scripts = document.scripts.length;
    service.appendScript();
    expect(document.scripts).toHaveLength(scripts);
  });
});
