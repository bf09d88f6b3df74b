import { freePort } from '../../scripts/lib/machine.mjs';
import { serveWeb } from '../../scripts/lib/webServer.mjs';
import { buildPage } from '../buildPage';

/** Serves a page that holds the app's stores and nothing else. */
export async function openStoragePage(): Promise<{ url: string; close(): void }> {
  const folder = await buildPage('storagePage');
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
