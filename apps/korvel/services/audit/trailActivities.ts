import {
  ACTIVITY_CATEGORIES,
  type ActivityCategory,
  categoryOfModule,
  trailPart,
} from '@/apps/korvel/offline/audit/activityCategory';
import { auditEvents } from '@/apps/korvel/offline/audit/auditEventRecords';
import type { AuditEvent } from '@/apps/korvel/offline/audit/types';
import type { Period } from '@/apps/korvel/offline/figures/figures';
import { stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import { refundsLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { ActivityEvent } from '@/apps/korvel/services/activity/activityEvent';
import {
  type ActivityCounts,
  type ActivityPage,
  type ActivitySource,
  findAmong,
  newestOf,
} from '@/apps/korvel/services/activity/activitySource';
import { countCloudTrail, pageCloudAuditEvents } from './auditCloud';
import { mutationActivity } from './mutationActivity';

/** The trail also tells of refunds and stock, which have entries of their own. */
const TOLD_ELSEWHERE = `NOT (id BETWEEN 'refund:' AND 'refund:~' OR id BETWEEN 'inventory:' AND 'inventory:~')`;

const OWN_RECORDS = { refund: refundsLedger, inventory: stockMovements };

/**
 * Leaves out the events whose refund or movement this device holds, whoever made it: its own entry tells the same. Of what was done to
 * the stock elsewhere, the trail alone tells here.
 */
async function notHeld<E extends Pick<AuditEvent, 'id'>>(
  { businessId }: BranchScope,
  events: readonly E[],
): Promise<E[]> {
  const named = events.flatMap((event) => {
    const [, kind, id = ''] = /^(refund|inventory):([^:]+)/.exec(event.id) ?? [];
    return kind ? [{ event, kind, id }] : [];
  });
  const isHeld = new Set<E>();
  for (const [kind, records] of Object.entries(OWN_RECORDS)) {
    const ofKind = named.filter((one) => one.kind === kind);
    const ids = ofKind.map(({ id }) => id);
    const held = new Set((await records.getMany({ businessId }, ids)).map(({ id }) => id));
    for (const { event, id } of ofKind) if (held.has(id)) isHeld.add(event);
  }
  return events.filter((event) => !isHeld.has(event));
}

/** Reads what was done at the branch's other devices: they tell the cloud of it. */
const trailOfOthers = (branch: BranchScope, page: ActivityPage): Promise<ActivityEvent[]> =>
  findAmong(
    page,
    async (limit, offset) => {
      const query = { ...page, limit, offset };
      const events = await pageCloudAuditEvents(branch.businessId, branch.branchId, query);
      return events.map(mutationActivity);
    },
    async (events) => (page.isFromAfar ? events : notHeld(branch, events)),
  );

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

/** Counts what the branch's devices have told, but for what is counted here by the records of its own. */
async function countTrail(branch: BranchScope, period: Period): Promise<ActivityCounts | undefined> {
  const told = await countCloudTrail(branch, period);
  if (!told) return undefined;
  const counts: Partial<Record<ActivityCategory, number>> = {};
  const add = (module: string, count: number) => {
    const category = categoryOfModule(module);
    counts[category] = (counts[category] ?? 0) + count;
  };
  for (const [module, count] of Object.entries(told.counts)) add(module, count);
  for (const { module } of await notHeld(branch, told.ofRecords)) add(module, 1);
  return counts;
}

export const trailActivities: ActivitySource = {
  sums: Object.fromEntries(ACTIVITY_CATEGORIES.map((category) => [category, [trailPart(category)]])),
  countAll: countTrail,
  read: readTrail,
};

export const trailActivitiesOfOthers: ActivitySource = {
  read: async (branch, page) => (page.hasOthers ? trailOfOthers(branch, page) : []),
};
