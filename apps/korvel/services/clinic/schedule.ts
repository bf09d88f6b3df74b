/*
 * Keeps a branch's opening hours, blocked times, rooms and visit requests, each in a store of its
 * own. Where the input itself is checked, that comes before the right is asked for and before
 * anything is stored. Requests carry no status: listing them looks up the orders that name them
 * and works it out anew. That list also passes through the filter on a user's own patients, so two
 * users may get different rows.
 */
import {
  blockedTimes,
  clinicHours,
  clinicResources,
  visitRequests,
} from '@/apps/korvel/offline/clinic/clinicRecords';
import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import type {
  BlockedTime,
  ClinicHours,
  ClinicResource,
  VisitRequest,
} from '@/apps/korvel/offline/clinic/types';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import { isCalledOff } from '@/apps/korvel/offline/orders/visitStages';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { newUuid } from '@/platform/values/newUuid';
import { ownAmong } from './patients';

// Everything of the schedule that is no visit: when the clinic is open, when nobody is booked, its rooms, and who waits for a time.

type New<R> = Omit<R, 'id' | 'createdAt' | 'updatedAt' | 'sittingId'> & BranchScope;

const DAY = /^\d{4}-\d{2}-\d{2}$/;
/**
 * With both parts at two digits, text order is time order: "09:30" sorts before "10:00", while
 * "9:30" would sort behind it.
 */
const CLOCK_TIME = /^\d{2}:\d{2}$/;

/**
 * The record is spread after the new id and before the dates: an id in it would win, dates in it
 * would not.
 */
const dated = <R extends object>(record: R) => {
  const now = new Date().toISOString();
  return { id: newUuid(), ...record, createdAt: now, updatedAt: now };
};

export type Hours = Pick<
  ClinicHours,
  'opensAt' | 'closesAt' | 'slotMinutes' | 'bufferMinutes' | 'allowWalkIns'
>;

const USUAL: Hours = {
  opensAt: '08:00',
  closesAt: '17:00',
  slotMinutes: 30,
  bufferMinutes: 0,
  allowWalkIns: true,
};

export async function readHours(branch: BranchScope): Promise<Hours> {
  // Hours are filed under the branch id. When there are none, the spread adds nothing and the
  // usual ones stand.
  return { ...USUAL, ...(await clinicHours.get(branch, branch.branchId)) };
}

export async function saveHours(
  { businessId, branchId }: BranchScope,
  { opensAt, closesAt, slotMinutes, bufferMinutes, allowWalkIns }: Hours,
): Promise<void> {
  if (closesAt <= opensAt) throw new UserActionError('Closing time must be after opening time.');
  await requireRight(clinicRights.setHours);
  // Rounds to whole minutes and holds them within 0 to 120: 12.6 becomes 13, 200 becomes 120, and
  // NaN falls to 0 through `|| 0`.
  const buffer = Math.min(120, Math.max(0, Math.round(bufferMinutes) || 0));
  const hours = { opensAt, closesAt, slotMinutes, bufferMinutes: buffer, allowWalkIns };
  // The branch id serves as the record's id, where `readHours` looks, so a branch has one set of
  // hours.
  await clinicHours.save([{ ...hours, id: branchId, businessId, branchId, updatedAt: '' }]);
}

/** Visits that stand there already stay, in red. */
export async function blockTime(input: New<BlockedTime>): Promise<BlockedTime> {
  const { date, startTime, endTime } = input;
  // Equal times are refused too, and so is a range past midnight such as 22:00 to 02:00: a block
  // ends on the day it starts.
  if (!DAY.test(date) || !CLOCK_TIME.test(startTime) || !CLOCK_TIME.test(endTime) || endTime <= startTime) {
    throw new UserActionError('Choose a valid blocked date and time range.');
  }
  await requireRight(clinicRights.setHours);
  const record = dated({ ...input, reason: input.reason?.trim() || undefined });
  return (await blockedTimes.save([record]))[0] ?? record;
}

export async function unblockTime({ businessId }: BranchScope, id: string): Promise<void> {
  await requireRight(clinicRights.setHours);
  await blockedTimes.remove({ businessId }, [id]);
}

/**
 * Numeric order puts "Room 2" before "Room 10"; plain text order would turn them round.
 */
export const listResources = async (branch: BranchScope): Promise<ClinicResource[]> =>
  (await clinicResources.find(branch)).sort((a, b) =>
    a.name.localeCompare(b.name, undefined, { numeric: true }),
  );

export async function saveResource(
  input: Omit<New<ClinicResource>, 'active'> & { id?: string; active?: boolean },
): Promise<ClinicResource> {
  const name = input.name.trim();
  if (!name) throw new UserActionError('Resource name is required.');
  await requireRight(clinicRights.setHours);
  const known = input.id ? await clinicResources.get(input, input.id) : undefined;
  // Later spreads win: a known resource keeps its `createdAt` over the fresh one, and the input
  // goes over both. Id and name stand last, since the input may carry no id and an untrimmed name.
  const record: ClinicResource = {
    active: true,
    ...dated({}),
    ...known,
    ...input,
    id: input.id ?? newUuid(),
    name,
  };
  return (await clinicResources.save([record]))[0] ?? record;
}

export type RequestStatus = 'waiting' | 'booked' | 'cancelled';

export interface RequestRow extends VisitRequest {
  /** "booked": a visit that still stands names it. */
  status: RequestStatus;
}

const URGENCY = { urgent: 0, priority: 1, normal: 2 } as const;

/** Who waits, the most urgent first; of those who asked for a time, the latest first. Closed ones stand behind. */
export async function listRequests(branch: BranchScope, kind: VisitRequest['kind']): Promise<RequestRow[]> {
  // The limit applies before the filter on own patients and before the sorting, so both work on
  // the newest 500 of this kind.
  const newest = { where: 'kind = ?', params: [kind], order: 'created_at DESC', limit: 500 };
  const found = await visitRequests.find(branch, newest);
  const own = await ownAmong(
    branch,
    found.flatMap(({ patientId }) => patientId ?? []),
  );
  // No set means that all may be seen. With one, a request without a patient id is left out, since
  // nothing ties it to the user's patients.
  const requests = own ? found.filter(({ patientId }) => patientId && own.has(patientId)) : found;
  // The ids travel as one JSON array, so the condition needs a single placeholder however many
  // there are.
  const visits = await orders.find(branch, {
    where: 'request IN (SELECT value FROM json_each(?))',
    params: [JSON.stringify(requests.map(({ id }) => id))],
  });
  // A visit that was called off doesn't count: its request falls back to waiting, or to cancelled
  // if it was closed.
  const booked = new Set(
    visits.flatMap((visit) => {
      const { requestId, stage } = readOrder(visit).details;
      return requestId && !isCalledOff(stage) ? requestId : [];
    }),
  );
  const rows = requests.map((request): RequestRow => {
    // A standing visit wins over `closedAt`: a request that is both closed and booked shows as
    // booked.
    const status = booked.has(request.id) ? 'booked' : request.closedAt ? 'cancelled' : 'waiting';
    return { ...request, status };
  });
  // Waiting counts 0 and the rest 10, and the waitlist adds 0 to 2 for urgency. So a normal entry
  // that waits (2) comes before an urgent one that is closed (10).
  const rankOf = ({ status, priority = 'normal' }: RequestRow) =>
    (status === 'waiting' ? 0 : 10) + (kind === 'waitlist' ? URGENCY[priority] : 0);
  // Waitlist entries of equal rank go by `from`, the earliest first. For the other kind 0 leaves
  // them as found, newest first, because the sort is stable.
  return rows.sort(
    (a, b) => rankOf(a) - rankOf(b) || (kind === 'waitlist' ? a.from.localeCompare(b.from) : 0),
  );
}

/** Stores an entry on the waitlist, or the request of somebody who called and asked for a time. */
export async function saveRequest(input: New<VisitRequest>): Promise<VisitRequest> {
  const isWaiting = input.kind === 'waitlist';
  // A waitlist entry may come without a proper date; a request for a time may not.
  if (!input.patientName.trim() || input.serviceIds.length === 0 || (!isWaiting && !DAY.test(input.from))) {
    throw new UserActionError(
      isWaiting
        ? 'Patient and service are required for the waitlist.'
        : 'Patient, service, and requested date are required.',
    );
  }
  await requireRight(clinicRights.manage);
  const record = dated({ ...input, patientName: input.patientName.trim() });
  return (await visitRequests.save([record]))[0] ?? record;
}

/** "close": off the waitlist, or declined. Confirming one opens the booking form, and the visit names it. */
export async function changeRequest(
  branch: BranchScope,
  id: string,
  what: 'close' | 'reopen' | 'intakeCompleted',
): Promise<void> {
  await requireRight(clinicRights.manage);
  const known = await visitRequests.get(branch, id);
  if (!known) throw new UserActionError('Booking request not found.');
  const now = new Date().toISOString();
  // `closedAt: undefined` is spelled out so that the spread below overwrites the old date; an
  // empty object would leave the request closed.
  const changed = {
    close: { closedAt: now },
    reopen: { closedAt: undefined },
    intakeCompleted: { intakeCompletedAt: now },
  }[what];
  await visitRequests.save([{ ...known, ...changed }]);
}
