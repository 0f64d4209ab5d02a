/** What the embedding page and the viewer send each other, as JSON text. */
export interface CallMessage {
  call: string;
  params?: unknown;
  /** Left out where the caller wants no answer. */
  id?: number;
  once?: boolean;
}

export type ClientMessage = { action: 'connect' } | CallMessage;

export type ViewerMessage =
  | { message: 'connected' }
  | { message: 'status'; status: 'ready' }
  | { error: unknown }
  /** One value, by the id of its call. */
  | { results: Record<string, unknown> };

/** The record that a window message carries, if it carries one. */
export function readMessage(data: unknown): Record<string, any> | undefined {
  if (typeof data !== 'string') return undefined;
  try {
    const record = JSON.parse(data);
    return record && typeof record === 'object' ? record : undefined;
  } catch {
    return undefined;
  }
}
