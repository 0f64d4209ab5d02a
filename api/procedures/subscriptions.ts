/*
 * Carries engine events and log records to remote callers. A handler bound by `events.on` answers
 * its own call again and again, and is noted under that call's id, because `events.off` needs the
 * same type, handler and channel to unbind it. Reporters work by a named entry in `log.reporters`
 * and an event of the same name.
 */
import type { EventType } from '../../engine/core/event-types';
import { events, type EventHandler } from '../../engine/core/events';
import { log } from '../../engine/core/log';
import { rpc, type RpcCallContext } from '../../engine/core/rpc';
import type { Procedures } from './define';

interface Binding {
  type: EventType;
  handler: EventHandler;
  channel?: number;
}

/** What `events.on` has bound, by the id of its call. */
const bindings = new Map<RpcCallContext['callId'], Binding>();

export const apiEventProcedures: Procedures = {
  'apiEvents.on'(name) {
    rpc.enableEvent(this, name);
  },
  'apiEvents.once'(name) {
    rpc.enableEvent(this, name, true);
  },
};

export const engineEventProcedures: Procedures = {
  'events.on'(params) {
    const { type, mask, channel } = params;
    if (this.callId != null && bindings.has(this.callId)) {
      return this.error(`an event is already bound to this ID: '${this.callId}'`);
    }
    if (!type) return this.error("parameter expected: 'type'");
    const handler: EventHandler = (payload) => this.setResult(payload);
    if (mask) events.on({ ...params, fn: handler });
    else events.on(type, handler);
    // The bus binds nothing to a channel that isn't there.
    const isBound = !mask || !!events.channels[channel ?? 0];
    if (this.callId != null && isBound) {
      // Without a mask the handler was bound by type alone, so no channel is noted for unbinding.
      bindings.set(this.callId, { type, handler, ...(mask && { channel }) });
    }
  },
  'events.once'({ type }) {
    if (!type) return this.error("parameter expected: 'type'");
    events.once(type, (payload) => this.setResult(payload));
  },
  'events.off'({ id, ids }) {
    // Both `id` and `ids` may be one id or a list: 5 gives [5], and [5, 6] stays as it is. With
    // neither, every noted binding goes.
    for (const callId of [id ?? ids ?? [...bindings.keys()]].flat()) {
      const binding = bindings.get(callId);
      bindings.delete(callId);
      if (binding) events.off(binding.type, binding.handler, binding.channel);
    }
  },
  'events.fire': ({ eventName, params }) => events.fire(eventName, params),
};

const toReporter = (id: string) => `log.reporters.${id}` as const;

export const logProcedures: Procedures = {
  'log.createReporter'({ id }) {
    if (!id) return log.error('param expected: id');
    const type = toReporter(id);
    if (type in log.reporters) return;
    // Entered before the replay, so that a listener asking for the same reporter meanwhile returns
    // above and doesn't start a second replay.
    log.reporters[type] = true;
    // Whoever listens may log.
    for (const record of [...log.messageBuf]) events.fire(type, record);
  },
  'log.destroyReporter'({ id }) {
    if (!id) return log.error('param expected: id');
    delete log.reporters[toReporter(id)];
  },
};
