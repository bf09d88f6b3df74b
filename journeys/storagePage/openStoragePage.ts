import { join } from 'node:path';
import { bin, cacheFolder, freePort, PlainError, root, run } from '../../scripts/lib/machine.mjs';
import { serveWeb } from '../../scripts/lib/webServer.mjs';

async function build(): Promise<string> {
  const folder = join(cacheFolder, 'storage-page');
  const code = await run(
    process.execPath,
    [bin('expo/bin/cli'), 'export', '--platform', 'web', '--output-dir', folder],
    {
      cwd: join(root, 'journeys', 'storagePage'),
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, CI: '1', EXPO_NO_TELEMETRY: '1', NODE_ENV: 'production' },
    },
  );
  if (code !== 0) throw new PlainError('The storage page could not be built; the lines above say why.');
  return folder;
}

let building: Promise<string> | undefined;

/** Serves a page that holds the app's stores and nothing else, built with the app's own bundler. */
export async function openStoragePage(): Promise<{ url: string; close(): void }> {
  building ??= build();
  const folder = await building;
  const port = await freePort();
  const server = await serveWeb({ folder, port, host: '127.0.0.1' });
  return {
    url: `http://localhost:${port}/`,
    close() {
      server.closeAllConnections();
      server.close();
    },
  };
}
