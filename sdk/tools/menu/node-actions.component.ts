import { ChangeDetectionStrategy, Component, input, output, viewChild } from '@angular/core';
import { MatMenu, MatMenuTrigger } from '@angular/material/menu';
import { TreeGraphNode } from '../../engine-bridge/graph/tree-graph';

/** What one can do with a structure. */
@Component({
  selector: 'app-node-actions',
  imports: [MatMenu, MatMenuTrigger],
  template: `
    <button
      [matMenuTriggerFor]="menu"
      [attr.aria-label]="node().label + ' menu'"
      (menuClosed)="nodeActionsClosed.emit()"
    >
      …
    </button>
    <mat-menu #menu="matMenu">{{ node().label }}</mat-menu>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class NodeActionsComponent {
  readonly node = input.required<TreeGraphNode>();
  readonly theme = input('dark');
  readonly eventCategory = input('');
  readonly nodeActionsClosed = output();
  readonly nodeActionsTrigger = viewChild.required(MatMenuTrigger);
}
