import { isDeviceOnline } from '@/apps/korvel/services/sync/connectivity';
import { webPage } from '@/platform/webPage';

/**
 * A browser fetches the code of a screen when it is first opened. Where that has failed, only a new page asks for it
 * again. Answers whether one is on its way.
 */
export async function reloadForMissingCode(thrown: unknown): Promise<boolean> {
  const isMissingCode = thrown instanceof Error && thrown.name === 'AsyncRequireError';
  if (!isMissingCode || !webPage || !(await isDeviceOnline({ force: true }))) return false;
  webPage.reload();
  return true;
}
