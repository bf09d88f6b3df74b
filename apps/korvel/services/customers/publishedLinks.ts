import { customerPasses, registrationPortals } from '@/apps/korvel/offline/customers/loyaltyLedger';
import { publicLinks } from '@/apps/korvel/offline/printing/paperRecords';
import { type Place, queuedTimes } from '@/apps/korvel/offline/store/waitingRows';

const PATIENCE_MS = 3000;
const STEP_MS = 250;

/** Whether the page behind a new link is there. With a network that takes a moment, without one it may take days. */
async function isPublished({ name }: { name: string }, record: Place): Promise<boolean> {
  const end = Date.now() + PATIENCE_MS;
  while ((await queuedTimes(name, [record])).size > 0) {
    if (Date.now() > end) return false;
    await new Promise((resolve) => setTimeout(resolve, STEP_MS));
  }
  return true;
}

export const isPassPublished = (pass: Place): Promise<boolean> => isPublished(customerPasses, pass);
export const isPortalPublished = (portal: Place): Promise<boolean> =>
  isPublished(registrationPortals, portal);
export const isLinkPublished = (link: Place): Promise<boolean> => isPublished(publicLinks, link);
