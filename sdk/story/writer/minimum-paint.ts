import { TreeGraph } from '../../engine-bridge/graph/tree-graph';
import { EngineRecipe } from '../../engine-bridge/paint/engine-recipe';

/** Objects are painted as what lies above them, unless they are named. */
export function calcMinimumPaintState(
  graph: TreeGraph,
  paints: Record<string, EngineRecipe>,
): Record<string, Record<string, unknown>> {
  const written: ReturnType<typeof calcMinimumPaintState> = {};
  const walk = (id: string, inherited?: EngineRecipe) => {
    const paint = paints[id] ?? inherited;
    if (paint && !EngineRecipe.isEqual(paint, inherited)) written[id] = removeGaps(paint);
    for (const child of graph.successors[id] ?? []) walk(child, paint);
  };
  for (const id of Object.keys(graph.roots)) walk(id);
  return written;
}

/** What is absent is taken over from above. Undefined members would stand in the way. */
function removeGaps(paint: EngineRecipe): Record<string, unknown> {
  return Object.fromEntries(Object.entries(paint).filter(([, value]) => value !== undefined));
}
