import { Directive, ElementRef, inject, input, OnDestroy, OnInit, output } from '@angular/core';
import { recognizeGestures } from '../../shell/input/gestures';

const SLIDE_THRESHOLD = 5; // px

/**
 * A handle that slides from the left end to the right end of what holds it. Who presses there beside it and slides has it
 * come. It follows only the pointer that has taken it: others may have their fingers on the same screen. Places are parts
 * of the way.
 */
@Directive({
  selector: '[appSlideHandle]',
  host: {
    '[style.left.%]': '100 * appSlideHandle()',
    '[style.translate]': "-100 * appSlideHandle() + '%'",
  },
})
export class SlideHandleDirective implements OnInit, OnDestroy {
  /** Where it stands. */
  readonly appSlideHandle = input.required<number>();
  readonly slideStarted = output();
  readonly slid = output<number>();
  readonly slideEnded = output();

  private readonly handle = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private stop = () => {};

  ngOnInit(): void {
    let start = 0;
    let way = 0; // px, as it was then: in a window that changes its size, the handle would jump when it is let go of
    const holder = this.handle.parentElement!;
    this.stop = recognizeGestures(
      holder,
      {
        panstart: ({ center, deltaX }) => {
          const { left, width } = this.handle.getBoundingClientRect();
          if (!width) return; // It is hidden where people only look.
          way = holder.getBoundingClientRect().width - width;
          const fromMiddle = center.x - deltaX - left - width / 2;
          const isBeside = Math.abs(fromMiddle) > width / 2;
          start = this.appSlideHandle() + (isBeside ? fromMiddle / way : 0);
          this.slideStarted.emit();
        },
        pan: ({ deltaX }) => {
          this.slid.emit(Math.min(Math.max(start + deltaX / way, 0), 1));
        },
        panend: () => this.slideEnded.emit(),
      },
      { panThreshold: SLIDE_THRESHOLD },
    );
  }
  ngOnDestroy(): void {
    this.stop();
  }
}
