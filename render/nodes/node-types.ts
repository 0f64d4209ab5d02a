/*
 * Turns a record of functions into a node type by copying them onto the prototype that the node
 * factory creates, with the set-up and clean-up functions going under the names that `Node` calls.
 */
import { Plexora_NodeFactory } from '../core/node-factory';
import type { NodeConfig } from '../types';
import type { Node } from './node';

type Definition = Record<string, any>;

/** Node types that are defined by a record of functions. */
export const Types = {
  addType(type: string, definition: Definition): void {
    const { prototype } = Plexora_NodeFactory.createNodeType(type) as { prototype: any };
    for (const [name, value] of Object.entries(definition)) {
      if (name === 'init' || name === 'construct') {
        prototype._fromPlugin = true;
        // If both names are given, the later entry wins.
        prototype._init = function (this: Node, config: NodeConfig) {
          value.call(this, config);
        };
      } else if (name === 'destroy' || name === 'destruct') {
        prototype._destroy = value;
      } else {
        prototype[name] = value;
      }
    }
  },

  hasType(type: string): boolean {
    return !!Plexora_NodeFactory.nodeTypes[type];
  },
};
