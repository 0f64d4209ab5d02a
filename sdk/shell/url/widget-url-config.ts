import { GradientBackground } from '../colors/gradient-background';

interface Point {
  x: number;
  y: number;
  z: number;
}

/** A camera as an address gives it, which may end before its last vectors. */
export interface UrlCamera {
  eye: Point | null;
  look: Point | null;
  up: Point | null;
}

export type UrlValue = string | number | boolean | UrlCamera | GradientBackground | null;

/** What the page's address asks for, by parameter. */
export interface WidgetUrlConfig {
  [parameter: string]: UrlValue | undefined;
  camera?: UrlCamera | null;
  background?: GradientBackground | null;
}
