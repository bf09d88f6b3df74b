import { isDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { webPage } from '@/platform/page/webPage';

/** A browser fetches the code of a screen when it is first opened, and the network may be gone by then. */
export function isMissingCode(thrown: unknown): boolean {
  return thrown instanceof Error && thrown.name === 'AsyncRequireError';
}

/** Only a new page asks again for code that did not arrive. Answers whether one is on its way. */
export async function reloadForMissingCode(): Promise<boolean> {
  if (!webPage || !(await isDeviceOnline({ force: true }))) return false;
  webPage.reload();
  return true;
}
