import { RuleMap } from '../../engine-bridge/graph/election';

/** How groups follow their parts when a chapter is written: most of them decide. */
export const ChapterSyncRules = (colorRecipeNames: readonly string[]): RuleMap => ({
  shown: 'majorityWins',
  selected: 'majorityWins',
  pickable: 'majorityWins',
  ...Object.fromEntries(colorRecipeNames.map((name) => [name, 'majorityWins' as const])),
});
