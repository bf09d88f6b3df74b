import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { startChild } from './children.mjs';
import { bin, cacheFolder, PlainError } from './machine.mjs';

/** Starts the local cloud and answers its address and public key once it takes requests. */
export async function startCloud({
  port,
  data = 'memory',
  announcement = join(cacheFolder, 'cloud.json'),
  quiet = true,
}) {
  rmSync(announcement, { force: true });
  const args = [
    bin('tsx/dist/cli.mjs'),
    'cloud/main.ts',
    '--port',
    String(port),
    '--data',
    data,
    '--announce',
    announcement,
  ];
  const cloud = startChild('The local cloud', args, { quiet });
  const ready = (async () => {
    const until = Date.now() + 60_000;
    while (Date.now() < until) {
      if (existsSync(announcement)) {
        try {
          return JSON.parse(readFileSync(announcement, 'utf8'));
        } catch {
          // Still being written.
        }
      }
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    throw new PlainError('The local cloud did not start within a minute.');
  })();
  const address = await Promise.race([
    ready,
    cloud.exited.then((code) => {
      throw new PlainError(`The local cloud ended while starting (code ${code}):\n${cloud.output()}`);
    }),
  ]);
  return { ...address, process: cloud };
}
