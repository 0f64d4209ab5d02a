import { Directive, ElementRef, inject, input, OnDestroy, OnInit, output } from '@angular/core';
import { recognizeGestures } from '../../shell/input/gestures';
import { Point } from '../../shell/input/pointer-track';

/** Tells where a handle is dragged, which begins at the given point, and when it is let go. */
@Directive({ selector: '[appWhiteboardHandle]' })
export class WhiteboardHandleDirective implements OnInit, OnDestroy {
  readonly appWhiteboardHandle = input.required<Point>();
  readonly dragged = output<Point>();
  readonly dropped = output();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private stop = () => {};

  ngOnInit(): void {
    let start = this.appWhiteboardHandle();
    /** Where the finger was then. In a window of another size, both are counted anew. */
    let begin: Point | undefined;
    this.stop = recognizeGestures(
      this.element,
      {
        pan: ({ pointers }) => {
          const finger = pointers.at(0);
          if (!finger) return; // It has rested since the window changed.
          if (finger.start !== begin) {
            begin = finger.start;
            start = this.appWhiteboardHandle();
          }
          this.dragged.emit({
            x: start.x + finger.x - begin.x,
            y: start.y + finger.y - begin.y,
          });
        },
        panend: () => this.dropped.emit(),
      },
      { panThreshold: 0 },
    );
  }
  ngOnDestroy(): void {
    this.stop();
  }
}
