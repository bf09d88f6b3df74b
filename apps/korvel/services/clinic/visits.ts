import { blockedTimes, clinicResources } from '@/apps/korvel/offline/clinic/clinicRecords';
import type { BlockedTime, Day } from '@/apps/korvel/offline/clinic/types';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order } from '@/apps/korvel/offline/orders/types';
import type { VisitStatus } from '@/apps/korvel/offline/orders/visitStages';
import { isCalledOff } from '@/apps/korvel/offline/orders/visitStages';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { findOrder, type OrderRef } from '@/apps/korvel/services/orders/changeOrder';
import { searchForm } from '@/platform/values/searchForm';
import { type Clash, clashesOf, type RestedTimes, type TakenTimes } from './clashes';
import { longestRest, servicesById } from './clinicServices';
import { listProviders, onlyPatientsOf } from './providers';
import { type Visit, visitOf } from './visit';

const IS_VISIT = "kind = 'clinic'";

/** Narrows a search to a doctor's own patients: the tablet may know the whole branch. */
async function ownAlone(branch: BranchScope) {
  const provider = await onlyPatientsOf(branch);
  return provider
    ? { where: ' AND instr(providers, ?) > 0', params: [`|${provider}|`] }
    : { where: '', params: [] };
}

async function findVisits(branch: BranchScope, where: string, params: readonly string[]): Promise<Order[]> {
  const own = await ownAlone(branch);
  return orders.find(branch, {
    where: `${IS_VISIT} AND ${where}${own.where}`,
    params: [...params, ...own.params],
    order: 'due_at',
    limit: 2000,
  });
}

/** Whom and what it takes up. Called off, it takes up nobody. */
export const takenBy = (order: Order): TakenTimes => {
  const { details } = readOrder(order);
  return {
    id: order.id,
    branchId: order.branchId,
    times: isCalledOff(details.stage) ? [] : (details.times ?? []),
  };
};

export const blockedOn = (
  branch: BranchScope,
  from: Day,
  until: Day,
  together?: Together,
): Promise<BlockedTime[]> =>
  blockedTimes.find(
    branch,
    { where: 'date >= ? AND date <= ?', params: [from, until], order: 'date' },
    together,
  );

const ordersOn = (branch: BranchScope, from: Day, until: Day, together?: Together): Promise<Order[]> =>
  orders.find(
    branch,
    { where: `${IS_VISIT} AND due_at >= ? AND due_at <= ?`, params: [from, `${until}T99`] },
    together,
  );

/** All visits of those days, whoever sees them: an hour is taken also for a doctor who may not know by whom. */
export const takenOn = async (
  branch: BranchScope,
  from: Day,
  until: Day,
  together?: Together,
): Promise<TakenTimes[]> => (await ordersOn(branch, from, until, together)).map(takenBy);

export interface ClinicDays {
  /** The visits in the order of their hours, with those that were called off. */
  visits: readonly Visit[];
  blocked: readonly BlockedTime[];
  /** By visit, what it meets: to be shown in red, and counted, until one of the two is moved. */
  clashes: ReadonlyMap<string, readonly Clash[]>;
}

/** Reads what the desk and the schedule show of some days, both included. */
export async function readDays(branch: BranchScope, from: Day, until: Day = from): Promise<ClinicDays> {
  const [found, taken, blocked, rooms] = await Promise.all([
    findVisits(branch, 'due_at >= ? AND due_at <= ?', [from, `${until}T99`]),
    takenOn(branch, from, until),
    blockedOn(branch, from, until),
    clinicResources.find(branch),
  ]);
  // A room may have been renamed since somebody was booked into it.
  const names = new Map(rooms.map(({ id, name }) => [id, name]));
  const visits = found.map(visitOf).map((visit) => ({
    ...visit,
    resources: visit.resources.map(({ id, name }) => ({ id, name: names.get(id) ?? name })),
  }));
  const clashes = new Map<string, readonly Clash[]>();
  for (const order of found) {
    const met = clashesOf(takenBy(order), taken, blocked);
    if (met.length > 0) clashes.set(order.id, met);
  }
  return { visits, blocked, clashes };
}

/** Reads what a day's form needs for the free times: `suggestedSlots` finds them in it. */
export async function readTaken(branch: BranchScope, date: Day) {
  const [found, blocked, providers] = await Promise.all([
    ordersOn(branch, date, date),
    blockedOn(branch, date, date),
    listProviders(branch, { active: true }),
  ]);
  const servicesOf = (order: Order) => visitOf(order).lines.map(({ serviceId }) => serviceId);
  const known = await servicesById(branch, [...new Set(found.flatMap(servicesOf))]);
  const visits = found.map(
    (order): RestedTimes => ({
      ...takenBy(order),
      restMinutes: longestRest(servicesOf(order).map((id) => known.get(id))),
    }),
  );
  return { visits, blocked, providers };
}

/** How many there are each day of a month "2026-03"; those that were called off are none. */
export async function countByDay(branch: BranchScope, month: string): Promise<ReadonlyMap<Day, number>> {
  const own = await ownAlone(branch);
  const rows = await orders.select<{ day: Day; count: number }>(
    'substr(due_at, 1, 10) AS day, count(*) AS count',
    branch,
    {
      where: `${IS_VISIT} AND due_at >= ? AND due_at <= ? AND order_status <> 'voided'${own.where}`,
      params: [`${month}-01`, `${month}-99`, ...own.params],
      group: 'substr(due_at, 1, 10)',
    },
  );
  return new Map(rows.map(({ day, count }) => [day, count]));
}

export async function getVisit(ref: OrderRef): Promise<Visit | undefined> {
  const order = await findOrder(ref);
  return order?.kind === 'clinic' ? visitOf(order) : undefined;
}

export interface VisitFilter extends BranchScope {
  patientId?: string;
  /** The first day, and the last one. */
  from?: Day;
  until?: Day;
  status?: VisitStatus;
  /** Looks for a patient's name or number, a service or a provider. */
  search?: string;
}

/** A page of all that there ever were, the latest day first. */
export async function pageOfVisits(
  { patientId, from, until, status, search, ...branch }: VisitFilter,
  page: { after?: string | null; limit?: number } = {},
): Promise<RecordPage<Visit>> {
  const own = await ownAlone(branch);
  const conditions: Array<readonly [string, string]> = [];
  if (patientId) conditions.push(['customer_id = ?', patientId]);
  if (from) conditions.push(['due_at >= ?', from]);
  if (until) conditions.push(['due_at <= ?', `${until}T99`]);
  if (status) conditions.push(['visit_stage = ?', status]);
  const { records, next } = await orders.page(branch, {
    where: [IS_VISIT, ...conditions.map(([where]) => where)].join(' AND ') + own.where,
    params: [...conditions.map(([, value]) => value), ...own.params],
    search: searchForm(search),
    by: 'due_at',
    descending: true,
    ...page,
  });
  return { records: records.map(visitOf), next };
}
