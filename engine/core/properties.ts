/*
 * Keeps named values and tells subscribers of them, with the subscriptions in module-level maps. A
 * subscription gets an id, is entered under its property and is called at once; `set` then stores
 * a value and calls those entered under it in order. `watched` and `subscribers` must agree, which
 * is why `watch` and `unwatch` alone change them. Defaults lie apart and take effect when
 * `applyDefaults` passes them through `set`.
 */
import { IDPool } from './id-pool';
import { log } from './log';

type Values = Record<string, any>;
type Callback = (value: any) => void;

interface Subscription {
  propId: string;
  callback: Callback;
  subId?: string;
  /** Becomes the property's value. */
  value?: unknown;
}

/**
 * Without a prototype, a name such as `constructor` is not found by accident.
 */
const DEFAULTS: Values = {
  __proto__: null,
  'annotations.margins': { top: 80, left: 50, right: 50, bottom: 50 },
  'annotations.labelWidth': 120,
  'annotations.horizontalLines': false,
  'annotations.fadeoutAngle': 100,
  'annotation.layout.labelWidth': 100,
  'annotations.layout.type': 'draggable',
  'camera.optics.far': 5000,
  'camera.optics.fov': 55,
  'camera.optics.near': 0.1,
  'camera.zoomLimits': { max: 300, min: 0.01 },
  'fog.color': [1, 1, 1],
  'fog.density': 0.01,
  'fog.enabled': false,
  'fog.end': 1000,
  'fog.max': 1,
  'fog.min': 0,
  'fog.mode': 1,
  'fog.start': 0,
  'timeline.autoPlay.enabled': false,
  'timeline.autoPlay.type': 'play',
  'timeline.chapterCamerasEnabled': true,
  'timeline.prevNextMode': 'scrub',
  'ui.mouseWheel.capture': true,
  'ui.zoom.mouseWheel.enabled': true,
};

/**
 * Ids are not put back when a subscription ends, so a chosen id can be used once.
 */
const subscriptionIds = new IDPool();
/**
 * Entries outlast `unsubscribe`, which lets `resubscribe` tell an ended subscription from an
 * unknown id.
 */
const callbacks = new Map<string, Callback>();
/** What each live subscription watches. */
const watched = new Map<string, string>();
/**
 * By property, then by subscription id. Insertion order is the order of calling.
 */
const subscribers = new Map<string, Map<string, Callback>>();

/** The engine's named settings. Whoever depends on one subscribes to it. */
export const properties = {
  properties: Object.create(null) as Values,

  /** Calls back at once, and with each new value. Returns the subscription's id. */
  subscribe({ propId, callback, subId, value }: Subscription): string | null {
    const refuse = (message: string) => {
      log.error('Orvex.properties.subscribe', message);
      return null;
    };
    if (!propId) return refuse('Param expected: propId');
    if (!callback) return refuse('Param expected: callback');
    if (subId && subscriptionIds.containsId(subId)) {
      return refuse(`Subscription already exists with this ID: ${subId}`);
    }
    const id = subscriptionIds.getId(subId);
    callbacks.set(id, callback);
    watch(id, propId, callback);
    // A given value of false replaces only a falsy stored one: 40 stays, 0 becomes false. Other
    // subscribers are not told of the change.
    if (value || !properties.properties[propId]) properties.properties[propId] = value ?? {};
    callback(properties.properties[propId]);
    return id;
  },

  /** Moves a live subscription to another property that has a value. */
  resubscribe(subId: string, propId: string): void {
    const callback = callbacks.get(subId);
    if (!callback) {
      return log.warn('Orvex.properties.resubscribe', `Subscription not found: '${subId}'`);
    }
    const value = properties.properties[propId];
    if (!watched.has(subId) || !value) return;
    // Must come before `watch`, while `watched` still names the old property.
    unwatch(subId);
    watch(subId, propId, callback);
    callback(value);
  },

  unsubscribe(subId: string): void {
    unwatch(subId);
  },

  set(values: Values): void {
    for (const [propId, value] of Object.entries(values)) {
      properties.properties[propId] = value;
      // The copy keeps out subscribers that join during the round, as `subscribe` calls them back
      // itself.
      for (const [subId, callback] of [...(subscribers.get(propId) ?? [])]) {
        // The copy may still hold ones that an earlier callback has ended or moved.
        const unsubscribedMeanwhile = watched.get(subId) !== propId;
        if (!unsubscribedMeanwhile) callback(value);
      }
    }
  },

  /** The properties whose id matches a regular expression. */
  query(pattern?: string): Values {
    if (!pattern) return properties.properties;
    const expression = new RegExp(pattern);
    const entries = Object.entries(properties.properties);
    return Object.fromEntries(entries.filter(([propId]) => expression.test(propId)));
  },

  getDefaults(propId?: string): any {
    // The copy is shallow: the margins, for instance, are the same object as in the defaults.
    return propId ? DEFAULTS[propId] : { ...DEFAULTS };
  },

  setDefaults(values: Values): void {
    Object.assign(DEFAULTS, values);
  },

  applyDefaults(): void {
    // Overwrites values set before under the same names, and tells their subscribers.
    properties.set(DEFAULTS);
  },
};

function watch(subId: string, propId: string, callback: Callback): void {
  watched.set(subId, propId);
  const others = subscribers.get(propId) ?? new Map<string, Callback>();
  subscribers.set(propId, others.set(subId, callback));
}

function unwatch(subId: string): void {
  subscribers.get(watched.get(subId) ?? '')?.delete(subId);
  watched.delete(subId);
}
