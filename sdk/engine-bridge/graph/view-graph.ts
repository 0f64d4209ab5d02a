import { SceneItem } from '../engine-types';
import { RuleMap } from './election';
import { Accessors } from './graph-utils';

type LeafObject = ReturnType<SceneItem['getLeafObjects']>[number];

/** Groups lack some of the fields. */
const getObject = (id: string) => Orvex.scene.objects[id] as Partial<LeafObject> | undefined;

/** Whether all is there in a group comes from its election: asking each group anew takes longer than all the rest. */
const isGroup = (id: string) => !!Orvex.scene.objects[id]?.objects?.length;

/** What the view graph knows of the engine's objects. */
export const ViewTreeAccessors: Accessors = {
  shown: (id) => getObject(id)?.shown,
  renderable: (id) => isGroup(id) || getObject(id)?.isRenderable?.(),
  pickable: (id) => getObject(id)?.pickable,
  label: (id) => getObject(id)?.displayName,
  expanded: () => false,
  layer: (id) => getObject(id)?.layer,
};

/** How groups follow what is in them. */
export const ElectionRules: RuleMap = {
  shown: 'trueWins',
  renderable: 'falseWins',
  pickable: 'trueWins',
};
