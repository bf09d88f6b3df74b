import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export interface LocalCloud {
  port: number;
  anonKey: string;
  stop(): void;
}

function freePort(): Promise<number> {
  const probe = createServer();
  return new Promise((resolve) => {
    probe.listen(0, () => {
      const address = probe.address();
      probe.close(() => resolve(typeof address === 'object' && address ? address.port : 0));
    });
  });
}

/** Starts an empty cloud as a process of its own: its database does not load inside a test. */
export async function startLocalCloud(): Promise<LocalCloud> {
  const port = await freePort();
  const root = process.cwd();
  const folder = mkdtempSync(join(tmpdir(), 'korvel-cloud-'));
  const announcement = join(folder, 'cloud.json');
  const output: string[] = [];
  const child: ChildProcess = spawn(
    process.execPath,
    [
      join(root, 'node_modules/tsx/dist/cli.mjs'),
      join(root, 'cloud/main.ts'),
      ...['--port', String(port), '--data', 'memory', '--announce', announcement],
    ],
    { cwd: root, stdio: ['ignore', 'pipe', 'pipe'] },
  );
  for (const stream of [child.stdout, child.stderr]) stream?.on('data', (text) => output.push(String(text)));
  const stop = () => {
    child.kill();
    rmSync(folder, { recursive: true, force: true });
  };
  for (let waited = 0; waited < 60_000; waited += 50) {
    if (existsSync(announcement)) {
      return { port, anonKey: JSON.parse(readFileSync(announcement, 'utf8')).anonKey, stop };
    }
    if (child.exitCode !== null) break;
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  stop();
  throw new Error(`The local cloud did not start:\n${output.join('')}`);
}
