import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ButtonsSectionComponent } from './buttons-section.component';
import { ContentSectionComponent } from './content-section.component';
import { DialogsSectionComponent } from './dialogs-section.component';
import { ListsSectionComponent } from './lists-section.component';

/** Everything that screens are built from, in all its states. No part of the viewer. */
@Component({
  selector: 'app-kit-page',
  imports: [
    ButtonsSectionComponent,
    ContentSectionComponent,
    DialogsSectionComponent,
    ListsSectionComponent,
  ],
  template: `
    <main>
      <h1>The kit</h1>
      <app-buttons-section />
      <app-lists-section />
      <app-content-section />
      <app-dialogs-section />
    </main>
  `,
  styles: `
    main {
      max-width: 1280px;
      margin: 0 auto;
      padding: var(--space-l) var(--space-m);
    }
    h1 {
      margin: 0;
      font: var(--type-title);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class KitPageComponent {}
