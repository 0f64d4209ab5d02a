import {
  Directive,
  effect,
  EmbeddedViewRef,
  inject,
  input,
  TemplateRef,
  untracked,
  ViewContainerRef,
} from '@angular/core';

/**
 * Shows its element while the condition holds. On its way out the element has the class `leaving`, keeps what it
 * showed, and takes no input; if the condition holds again before it is gone, it turns round where it is.
 */
@Directive({ selector: '[appPresent]' })
export class PresentDirective {
  readonly appPresent = input.required<boolean>();

  private readonly container = inject(ViewContainerRef);
  private readonly template = inject(TemplateRef);
  private view: EmbeddedViewRef<unknown> | null = null;

  constructor() {
    effect(() => {
      const isPresent = this.appPresent();
      untracked(() => (isPresent ? this.enter() : this.leave()));
    });
  }

  private enter(): void {
    this.view ??= this.container.createEmbeddedView(this.template);
    this.view.reattach();
    this.setLeaving(false);
  }

  private leave(): void {
    if (!this.view) return;
    this.view.detach();
    this.setLeaving(true);
    void this.removeWhenGone();
  }

  private get element(): HTMLElement {
    return this.view!.rootNodes[0];
  }

  private setLeaving(isLeaving: boolean): void {
    this.element.classList.toggle('leaving', isLeaving);
    this.element.inert = isLeaving;
  }

  private async removeWhenGone(): Promise<void> {
    while (this.view?.destroyed === false && this.element.inert) {
      const moves = this.element
        .getAnimations({ subtree: true })
        .filter((animation) => animation instanceof CSSTransition);
      if (!moves.length) {
        this.view.destroy();
        this.view = null;
        return;
      }
      await Promise.allSettled(moves.map(({ finished }) => finished));
    }
  }
}
