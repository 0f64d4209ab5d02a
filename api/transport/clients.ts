/*
 * Counts the connected clients and fires an event at every change.
 */
import { events } from '../../engine/core/events';

interface ClientConnection {
  connected(): void;
  disconnected(): void;
}

/** Those who drive the viewer from outside. */
export const clients = {
  numConnections: 0,

  addClient(start: (connection: ClientConnection) => void): void {
    start({
      connected() {
        // The count changes first, so that listeners to the event read the new number.
        clients.numConnections++;
        events.fire('clients.connected', {});
      },
      disconnected() {
        clients.numConnections--;
        events.fire('clients.disconnected', {});
      },
    });
  },
};
