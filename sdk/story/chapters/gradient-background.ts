/** What lies behind the model: one colour running into another. */
export interface GradientBackground {
  /** Two colours: red, green and blue from 0 to 255, alpha from 0 to 1. */
  colors: number[];
  gradientType: 'radial' | 'linear';
  /** Where each colour sits, in percent. */
  colorStops: number[];
}
