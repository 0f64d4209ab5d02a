/*
 * Draws the content of a popup in one of three ways, chosen once by its type when the component is
 * created. The content comes from the injected `PopupRef`, and a template is handed a way to close
 * that same popup.
 */
import { NgComponentOutlet, NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, inject, TemplateRef, Type } from '@angular/core';
import { PopupRef } from './popup-ref';

/** The surface of a popup, around whatever it shows. */
@Component({
  selector: 'app-popup',
  imports: [NgComponentOutlet, NgTemplateOutlet],
  template: `
    <div class="popup">
      @if (text !== null) {
        <div [innerHTML]="text"></div>
      } @else if (template) {
        <ng-container [ngTemplateOutlet]="template" [ngTemplateOutletContext]="context" />
      } @else {
        <ng-container [ngComponentOutlet]="component" />
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
      width: 100%;
    }
    .popup {
      height: 100%;
      max-height: 100vh;
      padding: 8px;
      overflow-y: auto;
      border-radius: 4px;
      background: var(--surface);
      box-shadow: var(--shadow);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PopupComponent {
  private readonly popupRef = inject(PopupRef);
  private readonly content = this.popupRef.content;

  /**
   * The template compares with null, so a text without characters still counts as text.
   */
  protected readonly text = typeof this.content === 'string' ? this.content : null;
  protected readonly template = this.content instanceof TemplateRef ? this.content : null;
  /**
   * The cast is true only when the content is neither text nor template; the last branch alone
   * uses it.
   */
  protected readonly component = this.content as Type<unknown>;
  /**
   * A template takes this function with `let-close`.
   */
  protected readonly context = { close: (data?: unknown) => this.popupRef.close(data) };
}
