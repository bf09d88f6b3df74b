import { serveWeb } from '../../scripts/lib/webServer.mjs';
import { buildPage } from '../buildPage';

/** Serves a page that holds the app's stores and nothing else. */
export const openStoragePage = async () => serveWeb({ folder: await buildPage('storagePage') });
