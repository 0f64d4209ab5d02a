import { properties } from '../../engine/core/properties';
import type { Procedures } from './define';

export const propertyProcedures: Procedures = {
  'properties.query'({ regex }) {
    this.setResult(properties.query(regex));
  },
  /** The value that a property already has is not told. */
  'properties.subscribe'({ subId, propId }) {
    let isTold = !properties.properties[propId];
    const callback = (value: unknown) => {
      if (isTold) this.setResult(value);
    };
    properties.subscribe({ subId, propId, callback });
    isTold = true;
  },
  'properties.resubscribe': ({ subId, propId }) => properties.resubscribe(subId, propId),
  'properties.unsubscribe': ({ subId }) => properties.unsubscribe(subId),
  'properties.set': (params) => properties.set(params.props ?? params),
};
