/*
 * Holds ready-made recipes as shared constants in percent; a variation is made by spreading one
 * into a new PaintRecipe, which leaves the constant as it is.
 */
import { ScalarFresnelSetting } from './fresnel-settings';
import { PaintRecipe } from './paint-recipe';

/** Takes all paint off. */
export const OriginalRecipe = new PaintRecipe({
  label: 'Original',
  tintColor: false,
  saturation: false,
  contrast: false,
  brightness: false,
  opacity: false,
});

/**
 * The members set to false take off earlier paint, so nothing mixes with the red.
 */
export const RedTintRecipe = new PaintRecipe({
  tintColor: [1, 0, 0],
  saturation: false,
  contrast: false,
  brightness: false,
  opacity: false,
});

/** Leaves an outline. */
export const FadeRecipe = new PaintRecipe({
  label: 'Fade',
  tintColor: [0, 0, 0],
  saturation: -100,
  contrast: false,
  brightness: 55,
  opacity: new ScalarFresnelSetting(),
});
