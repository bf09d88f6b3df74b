import { customerPasses, registrationPortals } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { queuedTimes } from '@/apps/korvel/offline/store/waitingRows';

const PATIENCE_MS = 3000;
const STEP_MS = 250;

/** Whether the page behind a new link is there. With a network that takes a moment, without one it may take days. */
async function isPublished({ name }: { name: string }, record: BusinessRecord): Promise<boolean> {
  const end = Date.now() + PATIENCE_MS;
  while ((await queuedTimes(name, [record])).size > 0) {
    if (Date.now() > end) return false;
    await new Promise((resolve) => setTimeout(resolve, STEP_MS));
  }
  return true;
}

export const isPassPublished = (pass: BusinessRecord): Promise<boolean> => isPublished(customerPasses, pass);
export const isPortalPublished = (portal: BusinessRecord): Promise<boolean> =>
  isPublished(registrationPortals, portal);
