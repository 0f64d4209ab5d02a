const CALLS = ['initialize', 'identify', 'updateOptions', 'pageLoad', 'track'] as const;

export type PendoAgent = Record<(typeof CALLS)[number], (...values: unknown[]) => void> & {
  /** Calls that wait for the agent. */
  _q?: unknown[][];
};

declare global {
  interface Window {
    pendo?: PendoAgent;
  }
}

/** Fetches the vendor's agent. Until it arrives its page global keeps what it is told. */
export function loadPendoAgent(apiKey: string): void {
  const agent = (window.pendo ??= {} as PendoAgent);
  const queue = (agent._q ??= []);
  for (const name of CALLS) {
    agent[name] ??= (...values) => {
      const call = [name, ...values];
      if (name === 'initialize') queue.unshift(call);
      else queue.push(call);
    };
  }
  const script = document.createElement('script');
  script.async = true;
  script.src = `https://cdn.pendo.io/agent/static/${encodeURIComponent(apiKey)}/pendo.js`;
  document.body.append(script);
}
