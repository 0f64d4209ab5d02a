/*
 * Keeps the scene tree: editing, destroying, compiling and walking it. Edits change a parent's
 * list and the child's `parent` together, then mark through the engine what has to compile.
 * Compilation descends from `_compile` to `_compileNodes`, which passes over unmarked children
 * unless their whole branch or the scene compiles. Destruction has two steps: `destroy` takes the
 * node out and queues it with all below it, and `_doDestroy` later runs the type's own clean-up.
 * Detaching and destroying set `engine.hasLostNodes`, by which a running compilation notices nodes
 * that have left.
 */
import { errors, Plexora_error } from '../core/errors';
import type { Plexora_Engine } from '../core/scene-engine';
import type { Id, NodeConfig, NodeOrConfig, StateCore } from '../types';
import type { Scene } from './scene';

/**
 * The count is a running number, except in a depth-first walk, where it is the depth.
 */
type Visit = (node: Node, count: number) => unknown;

interface WalkOptions {
  andSelf?: boolean;
  depthFirst?: boolean;
  breadthFirst?: boolean;
}

const LOG_PREFIXES: Record<string, string> = { warn: 'WARN; ', error: 'ERROR;' };

/** A node of the scene graph. What it contributes lies in its core, which it may share. */
export class Node {
  id!: Id;
  type = 'node';
  coreId: Id | null = null;
  data: unknown;
  parent: Node | null = null;
  nodes: Node[] = [];
  /** Lies on the way to a branch that needs compiling. */
  dirty = false;
  /** Needs compiling, with all below it. */
  branchDirty = false;
  /** While it compiles: whether all below it does. */
  compilesBranch = false;
  disabled = false;
  destroyed = false;
  engine!: Plexora_Engine;
  core!: any;
  /** Builds its children itself. */
  declare readonly _fromPlugin?: boolean;

  /**
   * Optional hooks that a node type supplies; a missing one is skipped.
   */
  _init?(config: NodeConfig): void;
  _destroy?(): void;
  preCompile?(): void;
  postCompile?(): void;

  _construct(engine: Plexora_Engine, core: StateCore, config: NodeConfig, id: Id): void {
    this.engine = engine;
    this.core = core;
    this.id = id;
    this.type = config.type ?? 'node';
    this.coreId = core.coreId;
    this.data = config.data;
    // Runs last, so that the hook finds engine, core, id and data in place.
    this._init?.(config);
  }

  // Editing

  /** Takes a node without a parent, a node's id, or a configuration. */
  addNode(node: NodeOrConfig | string = {}, callback?: (node: Node) => void): Node | null {
    if (typeof node === 'string') {
      const found = this.engine.findNode(node);
      if (!found) return refuse(`Node#addNode - node not found: '${node}'`);
      node = found;
    }
    // Decides only what is returned. A node of an unknown type is still created, attached and
    // passed to the callback, but the caller gets null.
    const isKnownType =
      node instanceof Node ||
      !node.type ||
      node.type === 'node' ||
      this.engine.hasNodeType(node.type);
    const added = node instanceof Node ? node : this.engine.createNode(node);
    // A node may stand in one list at a time, so it has to be disconnected before it is added
    // elsewhere.
    if (added.parent) {
      return refuse('Node#addNode - node argument is still attached to another parent');
    }
    this.attach(added, this.nodes.length);
    callback?.(added);
    return isKnownType ? added : null;
  }

  /** The last one of the list is added first. */
  addNodes(nodes?: NodeOrConfig[] | null): null | void {
    if (!nodes) return null;
    for (let index = nodes.length - 1; index >= 0; index--) this.addNode(nodes[index]);
  }

  /** Without an index the new node takes over this node's children. */
  insertNode(node?: NodeOrConfig | null, index?: number | null): Node | null {
    if (!node) return refuse('Plexora.Node#insertNode - node argument is undefined');
    if (index != null && index < 0) {
      return refuse('Plexora.Node#insertNode - node index out of range: -1');
    }
    const inserted = node instanceof Node ? node : this.engine.createNode(node);
    if (inserted.parent) {
      return refuse('Plexora.Node#insertNode - node argument is still attached to another parent');
    }
    if (index == null) {
      // The children have to leave first: `addNode` refuses those that still have a parent, and
      // the new node must not be among the ones moved. Children a b end up below it as b a.
      inserted.addNodes(this.disconnectNodes());
      this.addNode(inserted);
    } else {
      this.attach(inserted, index);
    }
    return inserted;
  }

  /**
   * Links both sides before connecting, so that `_connectToScene` can already follow the parent.
   * An index past the end appends, as `splice` clamps it.
   */
  private attach(node: Node, index: number): void {
    this.nodes.splice(index, 0, node);
    node.parent = this;
    node._connectToScene();
    this.engine.branchDirty(node);
  }

  disconnectNodeAt(index: number): Node | null {
    // The check matters because `splice` counts negative indices from the end: -1 would take out
    // the last child. An index past the end yields nothing, and so null.
    const [node] = index >= 0 ? this.nodes.splice(index, 1) : [];
    if (!node) return null;
    node.detach();
    this.engine.branchDirty(this);
    return node;
  }

  disconnect(): Node | null {
    if (!this.parent) return null;
    const index = this.parent.nodes.indexOf(this);
    // Not found in the list means that the node was destroyed earlier, which removes it there but
    // keeps `parent`; then just the link is cleared.
    if (index >= 0) return this.parent.disconnectNodeAt(index);
    this.detach();
    return null;
  }

  /**
   * Clears the child's side alone; the callers see to the parent's list. `_disconnectFromScene`
   * runs while `parent` is still set.
   */
  private detach(): void {
    this.engine.hasLostNodes = true;
    this._disconnectFromScene();
    this.parent = null;
  }

  disconnectNodes(): Node[] {
    // The old array goes to the caller and the node gets a new one, so callers can loop over the
    // result while they attach its nodes elsewhere.
    const children = this.nodes;
    for (const child of children) child.detach();
    this.nodes = [];
    this.engine.branchDirty(this);
    return children;
  }

  removeNodeAt(index: number): void {
    this.disconnectNodeAt(index)?.destroy();
  }

  removeNode(node?: Node | string | null): void {
    if (!node) {
      refuse('Node#removeNode - node argument undefined');
      return;
    }
    // The id is looked up in the whole engine, but just a direct child is removed: a node found
    // elsewhere is reported and stays where it is.
    const found = typeof node === 'string' ? this.engine.findNode(node) : node;
    if (!found) {
      const message = `Node#removeNode - node not found anywhere: '${node}'`;
      return Plexora_error.fatalError(errors.NODE_NOT_FOUND, message);
    }
    const index = this.nodes.indexOf(found);
    if (index >= 0) return this.removeNodeAt(index);
    const name = found instanceof Node ? `: ${found.id}` : found;
    const message = `Node#removeNode - child node not found: ${name}`;
    Plexora_error.fatalError(errors.NODE_NOT_FOUND, message);
  }

  removeNodes(): void {
    for (const child of this.disconnectNodes()) child.destroy();
  }

  /** Puts the children in this node's place and destroys it. */
  splice(): Node | null {
    const { parent } = this;
    // A destroyed node still names its parent.
    if (!parent || this.destroyed) return null;
    // Emptied first, since `destroy` takes along whatever is still in `nodes`. With x parent y and
    // children b a, the list becomes x b a y.
    const children = this.disconnectNodes();
    for (const child of children) {
      child.parent = parent;
      child._connectToScene();
    }
    parent.nodes.splice(parent.nodes.indexOf(this), 1, ...children);
    this.detach();
    this.destroy();
    this.engine.branchDirty(parent);
    return parent;
  }

  /** Leaves the tree at once. What it holds is released before the next node is created. */
  destroy(): Node {
    // A second call does nothing, so the node is queued once.
    if (this.destroyed) return this;
    const siblings = this.parent?.nodes ?? [];
    const index = siblings.findIndex(({ id }) => id === this.id);
    if (index >= 0) siblings.splice(index, 1);
    this.queueDestruction();
    this.engine.hasLostNodes = true;
    this.engine.display.objectListDirty = true;
    return this;
  }

  /**
   * Marks and queues the node before its children. They stay in `nodes` with their links intact,
   * and each one's entry in the scene is withdrawn by id.
   */
  private queueDestruction(): void {
    this.getScene().unpublish(`nodes/${this.id}`);
    this.destroyed = true;
    this.engine.destroyNode(this);
    for (const child of this.nodes) child.queueDestruction();
  }

  _doDestroy(): void {
    this._destroy?.();
  }

  _connectToScene(): void {
    for (const child of this.nodes) child._connectToScene();
  }

  _disconnectFromScene(): void {
    for (const child of this.nodes) child._disconnectFromScene();
  }

  // Compilation

  _compile(): void {
    this.preCompile?.();
    this._compileNodes();
    this.postCompile?.();
  }

  /** Marks are cleared beforehand: one that is made while a child compiles stays for the next time. */
  _compileNodes(): void {
    // Loops over a copy, because compiling a child may change the list; a child that has left
    // meanwhile is caught by `hasLeft`.
    for (const child of [...this.nodes]) {
      // Passes the mark down: if a child has `branchDirty`, its own children compile too, though
      // they carry no mark themselves.
      const compilesBranch = this.compilesBranch || child.branchDirty;
      if (!child.dirty && !compilesBranch && !this.engine.sceneDirty) continue;
      if (child.hasLeft()) continue;
      child.dirty = false;
      child.branchDirty = false;
      child.compilesBranch = compilesBranch;
      try {
        // A disabled child skips its own `_compile`, hooks included, but the nodes below it are
        // still visited.
        if (child.disabled) child._compileNodes();
        else child._compile();
      } catch (error) {
        // Collected rather than thrown on, so that one failing child doesn't keep its siblings
        // from compiling.
        this.engine.compileErrors.push(error);
      }
      child.compilesBranch = false;
    }
  }

  /** Whether it has gone since the compilation began. */
  protected hasLeft(): boolean {
    // The flag spares the climb to the root as long as no node has been lost.
    return this.engine.hasLostNodes && !this.isInScene();
  }

  private isInScene(): boolean {
    // Asked at each step up, so a destroyed ancestor counts as well, even where the links below it
    // still stand.
    if (this.destroyed) return false;
    return this.parent ? this.parent.isInScene() : this.engine.scene === (this as Node);
  }

  // Access

  getScene(): Scene {
    // While the engine has no scene, the node takes itself for it.
    return this.engine.scene ?? (this as unknown as Scene);
  }
  getCoreId(): Id | null {
    return this.core.coreId;
  }
  getID(): Id {
    return this.id;
  }
  getId(): Id {
    return this.id;
  }
  getNodeId(): Id {
    return this.id;
  }
  getType(): string {
    return this.type;
  }
  getData(): unknown {
    return this.data;
  }
  setData(data: unknown): Node {
    this.data = data;
    return this;
  }
  getNumNodes(): number {
    return this.nodes.length;
  }
  numNodes(): number {
    return this.nodes.length;
  }
  getNodes(): Node[] {
    return [...this.nodes];
  }
  getNodeAt(index: number): Node | null {
    return this.nodes[index] ?? null;
  }
  getFirstNode(): Node | null {
    return this.getNodeAt(0);
  }
  getLastNode(): Node | null {
    return this.getNodeAt(this.nodes.length - 1);
  }
  getNode(id: Id): Node | null {
    // Compares ids as strings, so 7 and '7' are the same.
    return this.nodes.find((child) => `${child.id}` === `${id}`) ?? null;
  }

  hasNode(node: Id): boolean {
    return !!this.findChild('hasNode', node);
  }

  node(node: Id): Node {
    const found = this.findChild('node', node);
    if (!found) throw new Error(`Plexora.Node.node - node not found: '${node}'`);
    return found;
  }

  /**
   * A number is an index and a string an id: `node(0)` gives the first child, `node('0')` the one
   * with that id. Null, undefined and other types throw.
   */
  private findChild(operation: string, node: Id): Node | null {
    const subject = `Plexora.Node.${operation} param 'node'`;
    if (node == null) throw new Error(`${subject} is null or undefined`);
    if (typeof node === 'number') return this.getNodeAt(node);
    if (typeof node === 'string') return this.getNode(node);
    throw new Error(`${subject} should be either an index number or an ID string`);
  }

  getParent(): Node | null {
    return this.parent;
  }
  getParentOfType(type: string): Node | null {
    return this.eachParent((parent) => parent.type === type);
  }
  findParentByType(type: string): Node | null {
    return this.getParentOfType(type);
  }

  /** Stops at the first one for which the function returns true. */
  eachParent(fn: Visit): Node | null {
    if (!fn) throw new Error("Plexora.Node.eachParent param 'fn' is null or undefined");
    let count = 0;
    for (let parent = this.parent; parent; parent = parent.parent) {
      // Only a strict true stops here, so a visitor may return other truthy values and go on.
      if (fn(parent, count++) === true) return parent;
    }
    return null;
  }

  /**
   * Visits this node first, then goes down in depth. Unlike in `eachNode`, any truthy result stops
   * it.
   */
  mapNodes(fn: (node: Node) => unknown): Node | null {
    if (fn(this)) return this;
    for (const child of this.nodes) {
      const found = child.mapNodes(fn);
      if (found) return found;
    }
    return null;
  }

  /** Stops at the first one for which the function returns true. Walking in depth, it is told the depth. */
  eachNode(fn: Visit, options: WalkOptions = {}): Node | undefined {
    const subject = "Plexora.Node.eachNode param 'fn'";
    if (!fn) throw new Error(`${subject} is null or undefined`);
    if (typeof fn !== 'function') throw new Error(`${subject} should be a function`);
    let count = 0;
    if (options.andSelf && fn(this, count++) === true) return this;
    // With `andSelf` this node gets 0 and its children 1; without it the children start at 0.
    if (options.depthFirst) return this.walkDepthFirst(fn, count);
    let level = this.nodes;
    while (level.length) {
      for (const node of level) if (fn(node, count++) === true) return node;
      // Breadth-first, the next level is all children of this one: x parent y is followed by a b,
      // then by an empty level that ends the loop. Without the option, one level is all.
      level = options.breadthFirst ? level.flatMap(({ nodes }) => nodes) : [];
    }
    return undefined;
  }

  private walkDepthFirst(fn: Visit, count: number): Node | undefined {
    for (const child of this.nodes) {
      // The count goes up by level and not by node, so siblings are told the same number.
      const found = fn(child, count) === true ? child : child.walkDepthFirst(fn, count + 1);
      if (found) return found;
    }
    return undefined;
  }

  /**
   * Lists matching children before deeper matches, and leaves out this node itself.
   */
  findNodesByType(type: string, recursive = false): Node[] {
    const found = this.nodes.filter((child) => child.type === type);
    const below = recursive ? this.nodes.flatMap((child) => child.findNodesByType(type, true)) : [];
    return [...found, ...below];
  }

  getJSON(): Node {
    return this;
  }

  enable(): void {
    this.setDisabled(false);
  }
  disable(): void {
    this.setDisabled(true);
  }
  private setDisabled(disabled: boolean): void {
    // Returning early on no change avoids marking the branch for another compilation.
    if (this.disabled === disabled) return;
    this.disabled = disabled;
    this.engine.branchDirty(this);
  }

  /** Takes a message, or a level and a message. */
  log(...args: [message: string] | [level: string, message: string]): void {
    const [level, message] = args.length === 1 ? ['info', args[0]] : args;
    const prefix = LOG_PREFIXES[level] ?? 'INFO; ';
    const line = `${prefix} [Plexora.Node type=${this.type}, id=${this.id}] : ${message}`;
    // The level picks the console method, as 'warn' does `console.warn`; an unknown level goes to
    // `console.log` with the INFO prefix.
    ((console as any)[level] ?? console.log).call(console, line);
  }
}

/**
 * Returns null so that a caller can report and leave in one statement.
 */
function refuse(message: string): null {
  Plexora_error.fatalError(errors.ILLEGAL_NODE_CONFIG, message);
  return null;
}
