/*
 * Carries a new page size to BreakpointState, which stores it.
 */
import { BreakpointSize } from './breakpoint.model';

export class SetBreakpoint {
  static readonly type = '[View] Set Breakpoint';
  constructor(readonly breakpoint: BreakpointSize) {}
}
