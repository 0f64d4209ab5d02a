/*
 * Creates its template's view if the application, the page address, the platform and the host all
 * match, or, in exclude mode, if at least one of them does not.
 */
import { Directive, inject, input, OnInit, TemplateRef, ViewContainerRef } from '@angular/core';
import { Router } from '@angular/router';
import { environment } from '../../shell/environment/environment';

export enum PlatformFlag {
  All = 'all',
  iOS = 'ios',
  Android = 'android',
}

type OneOrMore = string | string[];

/** Keeps a part of a template only where it belongs. Decided once, when the part would first show. */
@Directive({ selector: '[appFlagApplication]' })
export class FlagApplicationDirective implements OnInit {
  /** The empty text means every application. */
  readonly appFlagApplication = input<OneOrMore>();
  readonly appFlagApplicationMode = input<'include' | 'exclude'>('include');
  /** Parts of the page's address. */
  readonly appFlagApplicationPage = input<OneOrMore>();
  readonly appFlagApplicationPlatform = input<OneOrMore>();
  readonly appFlagApplicationNative = input<`${PlatformFlag}` | `${PlatformFlag}`[]>();

  private readonly container = inject(ViewContainerRef);
  private readonly router = inject(Router);
  private readonly template = inject<TemplateRef<unknown>>(TemplateRef);

  /**
   * The inputs are not bound yet in the constructor, so the decision has to wait until here.
   */
  ngOnInit(): void {
    const matches =
      this.matchesApplication() &&
      isPartOf(this.router.url, this.appFlagApplicationPage()) &&
      isPartOf(environment.platform, this.appFlagApplicationPlatform()) &&
      this.matchesHost();
    // Include shows on a match and exclude on a mismatch: both sides true, or both false.
    if (matches === (this.appFlagApplicationMode() === 'include')) {
      this.container.createEmbeddedView(this.template);
    }
  }

  private matchesApplication(): boolean {
    const applications = this.appFlagApplication();
    return applications === '' || toList(applications).includes(environment.application);
  }

  /**
   * Without a flag any host will do. With one the host must be native, and 'ios' in the list also
   * asks for webkit on window.
   */
  private matchesHost(): boolean {
    const hosts = this.appFlagApplicationNative();
    if (hosts === undefined) return true;
    const needsBridge = toList(hosts).includes(PlatformFlag.iOS);
    return environment.native && (!needsBridge || 'webkit' in window);
  }
}

/**
 * Undefined becomes [], 'a' becomes ['a'], and a list stays as it is.
 */
const toList = (value: OneOrMore | undefined) => [value ?? []].flat();

/**
 * A missing condition is met, but an empty list matches nothing. The comparison is by substring,
 * not by whole path.
 */
function isPartOf(text: string, parts: OneOrMore | undefined): boolean {
  return parts === undefined || toList(parts).some((part) => text.includes(part));
}
