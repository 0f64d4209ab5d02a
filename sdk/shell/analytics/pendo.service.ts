/*
 * Decides whether the content named in the address is measured, and hands visitors and events to
 * `window.pendo`. The sending methods ask `pendoEnabled` at each call, so a changed address counts
 * from the next one on. Events wait in a queue until `initialize` has run, then go out in their
 * order. `appendScript` has to come first, as it sets up `window.pendo`; while that is missing the
 * calls reach nobody.
 */
import { inject, Injectable } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { filter } from 'rxjs';
import { Organization, UserProfile } from '../../account/records/account-records';
import { OrganizationsService } from '../content-items/organizations.service';
import { environment } from '../environment/environment';
import { mergeSettingsList } from './merge-settings';
import { loadPendoAgent } from './pendo-agent';
import { PENDO_CONFIG } from './pendo.module';

type Metadata = Record<string, unknown>;

interface VisitorOptions {
  visitor: Metadata & { id?: string };
  account?: Metadata & { id?: unknown };
}

/** Reports how the viewer is used, for the content that is measured. */
@Injectable({ providedIn: 'root' })
export class PendoService {
  private readonly config = inject(PENDO_CONFIG);
  private readonly organizationsService = inject(OrganizationsService);
  private readonly router = inject(Router);

  private appended = false;
  /**
   * Set only by an `initialize` on measured content; until then `track` queues.
   */
  private initialized = false;
  /** What has been reported once, in this life of the page and on its current route. */
  private readonly sessionEvents = new Set<string>();
  /**
   * Emptied when a navigation ends, whereas the set for the session is never cleared.
   */
  private readonly pageEvents = new Set<string>();
  private queuedEvents: { trackType: string; metadata?: Metadata }[] = [];

  constructor() {
    this.router.events
      .pipe(filter((event) => event instanceof NavigationEnd))
      .subscribe(() => this.pageEvents.clear());
  }

  /** Whether the content on the page is measured. */
  get pendoEnabled(): boolean {
    if (!this.config.enabled) return false;
    const whitelist = this.config.whitelist[environment.application];
    if (!whitelist) return true;
    const query = new URLSearchParams(location.search);
    // With `||` an empty parameter counts as a missing one: `?id=&be=48Ab` gives '48Ab'.
    const contentId = query.get('id') || query.get('be') || query.get('m');
    return contentId !== null && whitelist.includes(contentId);
  }

  appendScript(): void {
    if (!this.config.enabled || this.appended) return;
    // Set before loading, so that a second call can't add the script again.
    this.appended = true;
    loadPendoAgent(this.config.pendoId);
  }

  initialize(options: VisitorOptions): void {
    if (!this.pendoEnabled) return;
    window.pendo?.initialize(this.setIds(options));
    // Must be set before the loop. Otherwise `track` would push each event back onto the array
    // being walked, and the loop would never end.
    this.initialized = true;
    for (const { trackType, metadata } of this.queuedEvents) this.track(trackType, metadata);
    this.queuedEvents = [];
  }

  identify(options: VisitorOptions): void {
    if (this.pendoEnabled) window.pendo?.identify(this.setIds(options));
  }

  updateVisitorData(profile: UserProfile): void {
    if (this.pendoEnabled) {
      window.pendo?.updateOptions({ visitor: this.createVisitorData(profile) });
    }
  }

  /**
   * Drops the event on content that isn't measured, sends it after `initialize`, and queues it
   * before. Queued events pass through here again, so they are checked a second time when they
   * leave.
   */
  track(type: string, metadata?: Metadata): void {
    if (!this.pendoEnabled) return;
    if (this.initialized) window.pendo?.track(type, metadata);
    else this.queuedEvents.push({ trackType: type, metadata });
  }

  trackOncePerSession(type: string, metadata?: Metadata): void {
    this.trackOnce(this.sessionEvents, type, metadata);
  }

  trackOncePerPage(type: string, metadata?: Metadata): void {
    this.trackOnce(this.pageEvents, type, metadata);
  }

  private trackOnce(sent: Set<string>, type: string, metadata?: Metadata): void {
    // An event on content that isn't measured is not remembered, so it can still be reported
    // later. One that is merely queued already counts as reported.
    if (sent.has(type) || !this.pendoEnabled) return;
    sent.add(type);
    this.track(type, metadata);
  }

  trackSignIn(type: string): void {
    this.track('Sign In - Success', this.describeSignIn(type));
  }

  trackSignUp(type: string): void {
    this.track('Sign Up - Success', this.describeSignIn(type));
  }

  /**
   * The group fields only say whether the parameters are present; their values are not passed on.
   * `refParam` is null without a `ref`.
   */
  private describeSignIn(type: string): Metadata {
    const query = this.router.routerState.snapshot.root.queryParamMap;
    return {
      type,
      referrer: document.referrer,
      refParam: query.get('ref'),
      groupInvite: query.has('group_invite'),
      groupCode: query.has('group') && query.has('code'),
    };
  }

  /** Holds only what the profile tells. */
  createVisitorData(profile: UserProfile): VisitorOptions['visitor'] {
    const { first_name, last_name } = profile;
    const settings = mergeSettingsList(profile.account_settings);
    // A setting that no record names gives undefined and is left out below. One that is there with
    // an empty value gives null, which is kept and so reports it as blank.
    const readSetting = (name: string) => settings[name] && (settings[name].value || null);
    const visitor = {
      id: profile.id?.toString(),
      email: profile.email,
      full_name: first_name && last_name ? `${first_name} ${last_name}` : undefined,
      registration_date: profile.registration_date,
      developer: profile.user_is_developer,
      thirdParty: profile.is_third_party,
      purpose: readSetting('account_purpose'),
      role: readSetting('account_role'),
      field: readSetting('account_field'),
      teamRole: profile.organizations?.[0]?.user_role?.role_display_name || undefined,
    };
    // Tests for undefined alone, so that null and false survive, such as `thirdParty: false`.
    return Object.fromEntries(Object.entries(visitor).filter(([, value]) => value !== undefined));
  }

  /**
   * Unlike visitor data, missing entries are kept as null, so the result has the same keys for any
   * organization.
   */
  createAccountData(organization: Organization): Metadata {
    const attributes = organization.group_attributes ?? [];
    const readAttribute = (name: string) =>
      this.organizationsService.getOrganizationAttribute(attributes, 'account_settings', name)
        ?.value ?? null;
    return {
      id: organization.id ?? null,
      name: organization.name ?? null,
      usersCount: organization.users_count ?? null,
      purpose: readAttribute('account_purpose'),
      field: readAttribute('account_field'),
      companyWebsite: readAttribute('account_company_website'),
      companySize: readAttribute('account_company_size'),
    };
  }

  /** A copy whose ids say which deployment they come from. Anonymous visitors have none. */
  setIds({ visitor, account }: VisitorOptions): VisitorOptions {
    // The visitor decides for both ids. On QA, visitor '42' with account 7 becomes 'qa-42' and
    // 'qa-7', but with an empty visitor id the account id is just '7'.
    const prefix = (visitor.id && this.config.idPrefixes[environment.deploy]) || '';
    // Copies in either case, so the caller's objects stay as they were. An empty id is left alone
    // rather than turned into a bare prefix.
    const prefixed = <Item extends { id?: unknown }>(item: Item): Item =>
      item.id ? { ...item, id: `${prefix}${item.id}` } : { ...item };
    return { visitor: prefixed(visitor), account: account && prefixed(account) };
  }
}
