/**
 * Keeps the listeners of the library in one list of slots per event number and calls them in slot
 * order; a handle names both, so '1.0' is the first slot of RESET.
 */
type Listener = (params: any) => void;

const NO_PARAMS = {};

/** Events of the library itself, by number. */
export const Plexora_events = {
  ERROR: 0,
  RESET: 1,
  NODE_CREATED: 2,
  SCENE_CREATED: 3,
  SCENE_COMPILING: 4,
  SCENE_DESTROYED: 5,
  OBJECT_COMPILING: 6,
  WEBGL_CONTEXT_LOST: 7,
  WEBGL_CONTEXT_RESTORED: 8,
  RENDER: 9,

  listeners: [] as (Listener | null)[][],

  /** Returns the handle for `removeListener`. */
  addListener(type: number, listener: Listener): string {
    const slots = (Plexora_events.listeners[type] ??= []);
    const free = slots.indexOf(null);
    const slot = free < 0 ? slots.length : free;
    slots[slot] = listener;
    return `${type}.${slot}`;
  },

  removeListener(handle: string): void {
    const [type, slot] = handle.split('.');
    const slots = Plexora_events.listeners[+type];
    // Emptied, not cut out: the handles of later slots would point to the wrong listener.
    if (slots) slots[+slot] = null;
  },

  fireEvent(type: number, params: unknown = NO_PARAMS): void {
    const slots = Plexora_events.listeners[type];
    // The length is read at each step, so a listener appended during the event hears it too.
    if (slots) for (let slot = 0; slot < slots.length; slot++) slots[slot]?.(params);
  },
};
