/*
 * Lets callers query, set and follow the engine's properties; a subscription goes on answering the
 * call that made it.
 */
import { properties } from '../../engine/core/properties';
import type { Procedures } from './define';

export const propertyProcedures: Procedures = {
  'properties.query'({ regex }) {
    this.setResult(properties.query(regex));
  },
  /** The value that a property already has is not told, and stays. */
  'properties.subscribe'({ subId, propId }) {
    const value = properties.properties[propId];
    // Without a value yet, even a callback made during `subscribe` is passed on; otherwise only
    // those after it are.
    let isTold = value == null;
    const callback = (value: unknown) => {
      if (isTold) this.setResult(value);
    };
    properties.subscribe({ subId, propId, callback, value });
    isTold = true;
  },
  'properties.resubscribe': ({ subId, propId }) => properties.resubscribe(subId, propId),
  'properties.unsubscribe': ({ subId }) => properties.unsubscribe(subId),
  'properties.set': (params) => properties.set(params.props ?? params),
};
