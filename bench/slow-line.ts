import { connect, createServer, type AddressInfo, type Socket } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';

/** A phone's mobile network on an ordinary day: 1.6 Mbit/s. */
const BYTES_PER_MS = 200;
/** There and back, in milliseconds. */
const ROUND_TRIP = 150;
/** Small enough that connections share the line fairly. */
const PIECE = 4096;
/** What a timer that fires late may make up for, in milliseconds. */
const LATENESS = 20;

/** Leads to a server on this machine, as slowly as from afar. Unlike the browser's own brake it also holds sockets. */
export class SlowLine {
  private readonly server = createServer((client) => void this.serve(client));
  private freeFrom = 0;

  private constructor(private readonly port: number) {}

  static async open(address: string): Promise<SlowLine> {
    const line = new SlowLine(Number(new URL(address).port));
    await new Promise<void>((resolve) => line.server.listen(0, '127.0.0.1', resolve));
    return line;
  }

  get address(): string {
    return `http://localhost:${(this.server.address() as AddressInfo).port}`;
  }

  close(): void {
    this.server.close();
  }

  private async serve(client: Socket): Promise<void> {
    const server = connect(this.port, '127.0.0.1');
    client.on('error', () => server.destroy());
    server.on('error', () => client.destroy());
    const answers = this.carry(server, client, true);
    // The two greet before anything else.
    await sleep(ROUND_TRIP);
    await Promise.allSettled([answers, this.carry(client, server, false)]);
  }

  private async carry(from: Socket, to: Socket, isLimited: boolean): Promise<void> {
    for await (const bytes of from as AsyncIterable<Buffer>) {
      for (let at = 0; at < bytes.length; at += PIECE) {
        const piece = bytes.subarray(at, at + PIECE);
        if (isLimited) await this.wait(piece.length);
        setTimeout(() => to.write(piece), ROUND_TRIP / 2);
      }
    }
    setTimeout(() => to.end(), ROUND_TRIP / 2);
  }

  /** Until the line has carried so many bytes, after those of all others. */
  private async wait(size: number): Promise<void> {
    const now = performance.now();
    this.freeFrom = Math.max(this.freeFrom, now - LATENESS) + size / BYTES_PER_MS;
    await sleep(this.freeFrom - now);
  }
}
