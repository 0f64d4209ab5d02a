/*
 * Keeps a library-wide table of node classes by type name and builds the nodes of one scene from
 * their configs. Each node is entered in the scene's id map before it is constructed, because
 * construction needs the id; putNode takes it out again.
 */
import { Node } from '../nodes/node';
import type { NodeConfig, StateCore } from '../types';
import { Plexora_Map } from './id-map';
import type { Plexora_Engine } from './scene-engine';

export type NodeClass = new () => Node;

/** Makes the nodes of one scene. The types are the library's. */
export class Plexora_NodeFactory {
  /**
   * Has no prototype, so a type called 'constructor' is unknown until someone adds it.
   */
  static readonly nodeTypes: Record<string, NodeClass> = Object.create(null);

  readonly nodes = new Plexora_Map<Node>(Object.create(null));

  static addNodeType(type: string, NodeClass: NodeClass): void {
    if (Plexora_NodeFactory.nodeTypes[type]) {
      throw new Error(`Node type already defined: ${type}`);
    }
    Plexora_NodeFactory.nodeTypes[type] = NodeClass;
  }

  /** A new node class, for its caller to fill. */
  static createNodeType(type: string): NodeClass {
    const NodeClass = class extends Node {};
    Plexora_NodeFactory.addNodeType(type, NodeClass);
    return NodeClass;
  }

  getNode(engine: Plexora_Engine, config: NodeConfig, core: StateCore): Node {
    config.type ??= 'node';
    const { type } = config;
    const NodeClass = type === 'node' ? Node : Plexora_NodeFactory.nodeTypes[type];
    if (!NodeClass) {
      const problem = `Unknown node type: ${type}`;
      console.error(`${problem} - can't create - making a Plexora.Node by default`);
    }
    const node = new (NodeClass ?? Node)();
    // Only null and undefined count as missing, so an id of 0 is kept.
    const ownId = config.id ?? config.nodeId;
    const id = ownId == null ? this.nodes.addItem(node) : this.nodes.addItem(ownId, node);
    node._construct(engine, core, config, id);
    return node;
  }

  putNode(node: Node): void {
    // The id may meanwhile belong to another node, which has to stay.
    if (this.nodes.items[node.id] === node) this.nodes.removeItem(node.id);
  }
}
