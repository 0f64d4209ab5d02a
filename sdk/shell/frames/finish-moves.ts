/** For whoever can't wait, as paper can't: what moves has arrived, but for what never does, and what may go on. */
export function finishMoves(others = new Set<Animation>()): void {
  for (const move of document.getAnimations())
    if (!(move instanceof CSSAnimation) && !others.has(move)) move.finish();
}
