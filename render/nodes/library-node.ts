import { Plexora_NodeFactory } from '../core/node-factory';
import { Node } from './node';

/** Holds nodes whose state others share. Nothing below it is ever drawn. */
export class Library extends Node {
  static load(): void {
    Plexora_NodeFactory.addNodeType('library', Library);
  }

  override _compile(): void {}
}
