import { isDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { webPage } from '@/platform/page/webPage';

/** A browser fetches the code of a screen when it is first opened, and the network may be gone by then. */
export function isMissingCode(thrown: unknown): boolean {
  return thrown instanceof Error && thrown.name === 'AsyncRequireError';
}

const TRIED = 'korvel.reloadedForCode';
const TRY_AGAIN_MS = 60_000;

/**
 * An update was published while the page was open, and the server has its old files no more. The page may load itself anew, once: what is
 * still missing then is somebody else's fault, and it would go on for ever.
 */
export function mayReloadByItself(thrown: unknown): boolean {
  if (!webPage || !isMissingCode(thrown)) return false;
  return Math.abs(Date.now() - Number(webPage.readTabStorage(TRIED) ?? 0)) > TRY_AGAIN_MS;
}

/**
 * Loads the page anew: only a new one asks again for code that did not arrive. Answers whether one is on its
 * way.
 */
export async function reloadForMissingCode(): Promise<boolean> {
  if (!webPage || !(await isDeviceOnline({ force: true }))) return false;
  webPage.writeTabStorage(TRIED, String(Date.now()));
  webPage.reload();
  return true;
}
