import { Directive, ElementRef, inject, input, OnDestroy, OnInit, output } from '@angular/core';
import { recognizeGestures } from '../../shell/input/gestures';
import { Point } from '../../shell/input/pointer-track';

/** Tells where a handle is dragged, which begins at the given point. */
@Directive({ selector: '[appWhiteboardHandle]' })
export class WhiteboardHandleDirective implements OnInit, OnDestroy {
  readonly appWhiteboardHandle = input.required<Point>();
  readonly dragged = output<Point>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private stop = () => {};

  ngOnInit(): void {
    let start = this.appWhiteboardHandle();
    this.stop = recognizeGestures(
      this.element,
      {
        panstart: () => (start = this.appWhiteboardHandle()),
        pan: ({ deltaX, deltaY }) =>
          this.dragged.emit({ x: start.x + deltaX, y: start.y + deltaY }),
      },
      { panThreshold: 0 },
    );
  }
  ngOnDestroy(): void {
    this.stop();
  }
}
