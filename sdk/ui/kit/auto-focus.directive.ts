import { AfterContentInit, Directive, ElementRef, inject } from '@angular/core';
import { CompatibilityService } from '../../shell/environment/compatibility.service';
import { focusInSight } from './focus-in-sight';

/** Focuses a field when it comes up. On touch devices a keyboard would cover half of the page. */
@Directive({ selector: 'input[appAutoFocus]' })
export class AutoFocusDirective implements AfterContentInit {
  private readonly compatibilityService = inject(CompatibilityService);
  private readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  ngAfterContentInit(): void {
    if (this.compatibilityService.isHoverSupported()) setTimeout(() => focusInSight(this.field));
  }
}
