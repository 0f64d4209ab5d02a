/** For whoever can't wait, as paper can't: what moves has arrived, but for what never does. */
export function finishMoves(moves = document.getAnimations()): void {
  for (const move of moves) if (!(move instanceof CSSAnimation)) move.finish();
}
