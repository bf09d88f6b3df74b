import { ACTIVITY_CATEGORIES, trailPart } from '@/apps/korvel/offline/audit/activityCategory';
import { auditEvents } from '@/apps/korvel/offline/audit/auditEventRecords';
import type { AuditEvent } from '@/apps/korvel/offline/audit/types';
import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { ActivityEvent } from '@/apps/korvel/services/activity/activityEvent';
import {
  type ActivityPage,
  type ActivitySource,
  findAmong,
  newestOf,
} from '@/apps/korvel/services/activity/activitySource';
import { onlyWatches } from '@/apps/korvel/services/activity/recordsFromAfar';
import { countTrail, pageCloudAuditEvents } from './auditCloud';
import { mutationActivity } from './mutationActivity';

/** The trail also tells of refunds and stock, which have entries of their own. */
const TOLD_ELSEWHERE = `NOT (id BETWEEN 'refund:' AND 'refund:~' OR id BETWEEN 'inventory:' AND 'inventory:~')`;

/** Reads what was done at the branch's other devices: they tell the cloud of it. */
async function trailOfOthers(branch: BranchScope, page: ActivityPage): Promise<ActivityEvent[]> {
  const { businessId, branchId } = branch;
  // A phone that only watches has no sales and no stock of its own, and the trail is all that it knows.
  const holdsLedgers = !(await onlyWatches());
  const ownDevice = await getOrCreateDeviceId();
  return findAmong(page, async (limit, offset) => {
    const events = await pageCloudAuditEvents(businessId, branchId, { ...page, limit, offset });
    // All sales and refunds come to this device, and of the stock's changes only its own are here.
    const isToldElsewhere = ({ id, deviceId }: AuditEvent) =>
      id.startsWith('refund:') || (id.startsWith('inventory:') && deviceId === ownDevice);
    return events.filter((event) => !holdsLedgers || !isToldElsewhere(event)).map(mutationActivity);
  });
}

async function readTrail(branch: BranchScope, page: ActivityPage): Promise<ActivityEvent[]> {
  const { search, toldAs, categories } = page;
  const words = [search, ...toldAs];
  const find = (where: string, params: readonly string[]) =>
    findAmong(page, async (limit, offset) => {
      const wanted = { ...page, limit };
      const isSaid = `AND (${words.map(() => 'instr(search, ?) > 0').join(' OR ')})`;
      const query =
        toldAs.length === 0
          ? { ...newestOf(wanted, where, params), search }
          : newestOf(wanted, `${where} ${isSaid}`, [...params, ...words]);
      return (await auditEvents.find(branch, { ...query, offset })).map(mutationActivity);
    });
  if (!categories) return find(TOLD_ELSEWHERE, []);
  // Each category is read by its own index: of what a busy shop records, few entries may be of one.
  const found = categories.map((category) => find(`category = ? AND ${TOLD_ELSEWHERE}`, [category]));
  return (await Promise.all(found)).flat();
}

export const trailActivities: ActivitySource = {
  sums: Object.fromEntries(ACTIVITY_CATEGORIES.map((category) => [category, [trailPart(category)]])),
  countAll: countTrail,
  read: readTrail,
};

export const trailActivitiesOfOthers: ActivitySource = {
  read: async (branch, page) => (page.hasOthers ? trailOfOthers(branch, page) : []),
};
