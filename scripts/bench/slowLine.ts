import { type AddressInfo, connect, createServer, type Socket } from 'node:net';

/** A cheap phone's line in the province: bytes a second, and how long each question is on its way. */
const RATE = 200_000;
const LATENCY_MS = 150;
const PIECE = 4096;

/**
 * Stands before a server, and lets all connections share one slow line. The browser's own slowing counts for each page
 * alone: what its workers fetch, the database's engine above all, would cost nothing.
 */
export async function openSlowLine(address: string) {
  const line = { isSlow: false, bytes: 0 };
  /** When everything that was sent before has arrived. */
  let free = 0;

  async function pass(piece: Buffer, to: Socket) {
    line.bytes += piece.length;
    if (line.isSlow) {
      free = Math.max(free, performance.now()) + (piece.length / RATE) * 1000;
      await new Promise((resolve) => setTimeout(resolve, free - performance.now()));
    }
    if (!to.destroyed) to.write(piece);
  }

  const server = createServer((browser) => {
    const far = connect(Number(new URL(address).port), '127.0.0.1');
    for (const [one, other] of [
      [browser, far],
      [far, browser],
    ] as const) {
      one.setNoDelay(true);
      one.on('error', () => other.destroy());
      one.on('close', () => other.destroy());
    }
    browser.on('data', (question) => {
      setTimeout(() => !far.destroyed && far.write(question), line.isSlow ? LATENCY_MS : 0);
    });
    far.on('data', async (answer: Buffer) => {
      far.pause();
      for (let at = 0; at < answer.length; at += PIECE) await pass(answer.subarray(at, at + PIECE), browser);
      far.resume();
    });
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {
    line,
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    close: () => server.close(),
  };
}
