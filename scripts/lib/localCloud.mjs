import { readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { startChild } from './children.mjs';
import { bin, cacheFolder, PlainError } from './machine.mjs';

/** A busy machine takes more than a minute for the first, whose database is made. One that ends is told of at once. */
const START_MS = 3 * 60_000;

/** Starts the local cloud, on any free port unless one is named, and answers its address and public key once it takes requests. */
export async function startCloud({
  port = 0,
  data = 'memory',
  announcement = join(cacheFolder, 'cloud.json'),
  quiet = true,
}) {
  // An announcement that is there may be that of a cloud which still runs, and then keeps this one from starting.
  const written = () => statSync(announcement, { throwIfNoEntry: false })?.mtimeMs;
  const before = written();
  const args = [
    bin('tsx/dist/cli.mjs'),
    'cloud/main.ts',
    '--port',
    String(port),
    '--data',
    data,
    '--announce',
    announcement,
    '--attached',
  ];
  const cloud = startChild('The local cloud', args, { quiet });
  const ready = (async () => {
    const until = Date.now() + START_MS;
    while (Date.now() < until) {
      if (written() !== before) return JSON.parse(readFileSync(announcement, 'utf8'));
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    throw new PlainError('The local cloud did not start within three minutes.');
  })();
  const address = await Promise.race([
    ready,
    cloud.exited.then((code) => {
      throw new PlainError(`The local cloud ended while starting (code ${code}):\n${cloud.output()}`);
    }),
  ]);
  return { ...address, process: cloud };
}
