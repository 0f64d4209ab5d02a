import { Injectable } from '@angular/core';

@Injectable({ providedIn: 'root' })
export class NumberService {
  /** Halves go up, also below zero. */
  roundNumber(x: number, digits: number): number {
    const power = 10 ** digits;
    return Math.round(x * power) / power;
  }

  /** A copy with all numbers rounded. */
  roundModel<T extends object>(record: T, digits: number): T {
    const round = (value: unknown) =>
      typeof value === 'number' ? this.roundNumber(value, digits) : value;
    return Object.fromEntries(
      Object.entries(record).map(([key, value]) => [key, round(value)]),
    ) as T;
  }
}
