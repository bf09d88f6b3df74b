import { cashShifts, takeOverWaiting } from '@/apps/korvel/offline/cash/cashLedger';
import { type CashKind, cashLeftByKind } from '@/apps/korvel/offline/cash/drawerCashRecords';
import { type CashShift, NEXT_TILL } from '@/apps/korvel/offline/cash/types';
import { unitOfDevice } from '@/apps/korvel/offline/devices/posUnit';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { newUuid } from '@/platform/values/newUuid';

export type Opener = Pick<
  CashShift,
  'businessId' | 'branchId' | 'posUnitId' | 'cashierName' | 'userId' | 'deviceId' | 'isPurse'
>;

export const shiftAudit = ({ id, businessId, branchId, posUnitId, userId, cashierName }: CashShift) => ({
  businessId,
  branchId,
  module: 'Cash',
  entityType: 'cashbox_session',
  entityId: id,
  relatedRoute: '/korvel/cash',
  relatedIds: { posUnitId },
  actor: { id: userId, name: cashierName },
  source: 'local_offline' as const,
});

export async function findOpenShift(
  { businessId, branchId, posUnitId }: Pick<Opener, 'businessId' | 'branchId' | 'posUnitId'>,
  together?: Together,
): Promise<CashShift | undefined> {
  const query = {
    where: "unit IS ? AND status = 'open'",
    params: [posUnitId || null],
    order: 'opened_at DESC',
    limit: 1,
  };
  return (await cashShifts.find({ businessId, branchId }, query, together))[0];
}

/** Finds the last shift that a till has opened itself, and not taken over. */
export const lastShiftOf = (posUnitId: string) => ({
  where: "unit = ? AND json_extract(value, '$.meantFor') IS NULL",
  params: [posUnitId],
  order: 'opened_at DESC',
  limit: 1,
});

/** Who has worked a till since then still does. */
export const aWeekAgo = () => new Date(Date.now() - 7 * 24 * 60 * 60 * 1000).toISOString();

/** A new counter, or an agent's phone in the field: what they take is theirs to hand over, also before they have sold anything. */
export const handsOverOwnCash = async (): Promise<boolean> =>
  (await whoMay('remittance.submit')) !== undefined && (await whoMay('remittance.approve')) === undefined;

/** Whether a drawer stands at this device. An owner's phone that has only taken utang on the way is a purse. */
export async function isTill(
  { businessId, branchId }: BranchScope,
  ownUnit: string,
  together?: Together,
): Promise<boolean> {
  if (await handsOverOwnCash()) return true;
  const branch = { businessId, branchId };
  const cash = await cashLeftByKind({ ...branch, posUnitId: ownUnit }, undefined, together);
  const has = (wanted: CashKind) => cash.some(({ unit, kind }) => unit === ownUnit && kind === wanted);
  if (has('sale')) return true;
  // The float of a till lies in its drawer until it is handed over, however long nobody buys anything.
  const open = has('float') && (await findOpenShift({ ...branch, posUnitId: ownUnit }, together));
  if (open && !open.isPurse) return true;
  const params = [ownUnit, aWeekAgo()];
  const lately = { where: "unit = ? AND (status = 'open' OR opened_at > ?)", params };
  if ((await cashShifts.count(branch, lately, together)) === 0) return false;
  const isSale = "(counts = 1 OR status = 'voided')";
  const sold = {
    where: `unit = ? AND created_at > ? AND ${isSale}`,
    params,
    order: 'created_at DESC',
    limit: 1,
  };
  return (await salesLedger.find(branch, sold, together)).length > 0;
}

/** Whose drawers are open, the one that waits for the next till among them. The purse of somebody else is none. */
async function openUnits(
  { businessId, branchId }: BranchScope,
  ownUnit: string,
  together?: Together,
): Promise<{ open: ReadonlySet<string>; others: readonly string[] }> {
  const query = {
    where: "status = 'open' AND (unit = ? OR json_extract(value, '$.isPurse') IS NULL)",
    params: [ownUnit],
    order: 'opened_at DESC',
    limit: 100,
  };
  const shifts = await cashShifts.find({ businessId, branchId }, query, together);
  const open = new Set(shifts.flatMap(({ posUnitId }) => posUnitId || []));
  return { open, others: [...open].filter((unit) => unit !== ownUnit && unit !== NEXT_TILL) };
}

/**
 * Out of which drawer cash goes that somebody pays at this device: the one beside it, else the only other one that is open.
 * A customer is paid back at the counter also before it has sold anything again; the business pays out of no drawer that was handed
 * over while another is open, and before any is, out of what waits for the next. Undefined: only people know.
 */
export async function tillAtHand(
  branch: BranchScope,
  ownUnit: string,
  paid: 'customer' | 'business',
  together?: Together,
): Promise<string | undefined> {
  const { open, others } = await openUnits(branch, ownUnit, together);
  const isOwnTill = await isTill(branch, ownUnit, together);
  const isAlone = others.length === 0;
  if (open.has(ownUnit) ? isOwnTill || isAlone : isOwnTill && paid === 'customer') return ownUnit;
  // Whoever is about to open this till has the cash that waits for it before them.
  if (paid === 'business' && (isAlone || (isOwnTill && open.has(NEXT_TILL)))) {
    return isOwnTill && !open.has(NEXT_TILL) ? ownUnit : NEXT_TILL;
  }
  return others.length === 1 ? others[0] : undefined;
}

/**
 * The hand-offs noted in this run: the trail keeps the first event of an id anyway, and a sale has better
 * things to do than to look.
 */
const handedOver = new Set<string>();

/** Somebody else works the same drawer now. */
async function noteHandoff(shift: CashShift, { userId, cashierName }: Opener, together: Together) {
  const id = `cashbox:${shift.id}:handed:${userId}`;
  if (!userId || userId === shift.userId || handedOver.has(id)) return;
  await mutationAuditService.record(
    {
      ...shiftAudit(shift),
      actor: { id: userId, name: cashierName },
      id,
      eventType: 'cashbox.cashier_handoff',
      action: 'Cashier handoff',
      summary: `Cashbox handed to ${cashierName ?? 'another cashier'}`,
    },
    together,
  );
  together.afterwards.add(() => handedOver.add(id));
}

/** Whoever knows of an open till and still names the next one means none of these. The purse of an owner is no till. */
async function meantFor(branch: BranchScope, together: Together): Promise<CashShift['meantFor']> {
  const own = await unitOfDevice(branch.branchId);
  const { open, others } = await openUnits(branch, own, together);
  return others.length > 0 || (open.has(own) && (await isTill(branch, own, together))) ? 'later' : 'next';
}

/** The shift of this till's drawer. The first cash of a drawer opens it, and it lasts until the cash is handed over. */
export async function openShiftOf(
  opener: Opener,
  together: Together,
  openedAt = new Date().toISOString(),
  openedBy: Pick<Opener, 'userId' | 'cashierName'> = opener,
): Promise<CashShift> {
  const open = await findOpenShift(opener, together);
  if (open) {
    await noteHandoff(open, opener, together);
    return open;
  }
  const { businessId, branchId, posUnitId, cashierName, userId, deviceId, isPurse } = opener;
  const shift: CashShift = {
    id: newUuid(),
    businessId,
    branchId,
    posUnitId,
    cashierName,
    userId,
    deviceId,
    date: philippineBusinessDate(openedAt),
    openingBalance: 0,
    openedAt,
    status: 'open',
    isPurse,
    meantFor: posUnitId === NEXT_TILL ? await meantFor(opener, together) : undefined,
    updatedAt: openedAt,
  };
  await cashShifts.save([shift], together);
  await mutationAuditService.record(
    {
      ...shiftAudit(shift),
      actor: { id: openedBy.userId, name: openedBy.cashierName },
      id: `cashbox:${shift.id}:opened`,
      eventType: 'cashbox.session_opened',
      action: 'Cashbox opened',
      summary: 'Cashbox session opened',
    },
    together,
  );
  return shift;
}

/** The shift of the drawer that somebody counts or fills. In that of another till they don't work: whoever did last still does. */
export async function openDrawerOf(opener: Opener, ownUnit: string, together: Together): Promise<CashShift> {
  const { businessId, branchId, posUnitId } = opener;
  if (posUnitId === ownUnit) return openOwn(opener, together);
  if (posUnitId === NEXT_TILL) return openShiftOf(opener, together);
  const [last] = await cashShifts.find({ businessId, branchId }, lastShiftOf(posUnitId), together);
  const { userId, cashierName, deviceId } = last ?? {};
  const cashier = { businessId, branchId, posUnitId, userId, cashierName, deviceId };
  return openShiftOf(cashier, together, undefined, opener);
}

/** The shift of a till that takes cash from customers. With its first it has what waited for the next till to open. */
export async function openTill(
  opener: Opener,
  together: Together,
  openedAt = new Date().toISOString(),
): Promise<CashShift> {
  const shift = await openShiftOf(opener, together, openedAt);
  const isFirst = shift.openedAt === openedAt || shift.isPurse;
  return takeOverWaiting(shift, isFirst ? '9999' : shift.openedAt, together);
}

/** The shift of the drawer at this device, which cash opens there. An owner's phone that nobody sells at has a purse. */
export const openOwn = async (opener: Opener, together: Together): Promise<CashShift> =>
  (await isTill(opener, opener.posUnitId, together))
    ? openTill(opener, together)
    : openShiftOf({ ...opener, isPurse: true }, together);
