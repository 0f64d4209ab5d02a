import { library } from '../core/library';
import { Plexora_events } from '../core/library-events';
import type { StateCore } from '../types';
import type { Node } from './node';

/** The slots of the display that hold the states around the node being compiled. */
export type StateSlot =
  | 'properties'
  | 'material'
  | 'morphGeometry'
  | 'texture'
  | 'fresnel'
  | 'cubemap'
  | 'regionMap'
  | 'modelTransform';

/** Gives the objects below a node its state, and puts the enclosing one back behind it. */
export class StateStack<State extends StateCore> {
  constructor(
    private readonly slot: StateSlot,
    /** For objects that no node of the type encloses. */
    readonly defaultState: State,
  ) {}

  load(): void {
    this.defaultState.stateId = library._baseStateId++;
    Plexora_events.addListener(Plexora_events.SCENE_COMPILING, ({ engine }) => {
      engine.display[this.slot] = this.defaultState;
    });
  }

  getEnclosing(node: Node): State {
    return node.engine.display[this.slot] as unknown as State;
  }

  compileBelow(node: Node, state: State): void {
    const display = node.engine.display as unknown as Record<StateSlot, StateCore>;
    const enclosing = display[this.slot];
    display[this.slot] = state;
    node._compileNodes();
    display[this.slot] = enclosing;
  }
}
