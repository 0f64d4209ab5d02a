/** For whoever can't wait, as paper can't: what moves has arrived, but for what never does. */
export function finishMoves(): void {
  for (const move of document.getAnimations()) if (!(move instanceof CSSAnimation)) move.finish();
}
