import { cashShifts } from '@/apps/korvel/offline/cash/cashLedger';
import {
  type CashOfUnit,
  cashLeft,
  cashLeftByKind,
  type Drawer,
} from '@/apps/korvel/offline/cash/drawerCashRecords';
import { type CashDrawer, type CashShift, NEXT_TILL } from '@/apps/korvel/offline/cash/types';
import { unitOfDevice } from '@/apps/korvel/offline/devices/posUnit';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { formatPeso, isSameMoney, roundMoney } from '@/platform/values/money';
import {
  aWeekAgo,
  findOpenShift,
  handsOverOwnCash,
  isTill,
  lastShiftOf,
  openDrawerOf,
  shiftAudit,
  tillAtHand,
} from './openShift';
import { tillOfDevice } from './tillOfDevice';

function drawerFrom(
  scope: Drawer,
  cash: readonly CashOfUnit[],
  shift: Partial<CashShift> | undefined,
): CashDrawer {
  const pesosOf = (...kinds: Array<CashOfUnit['kind']>) =>
    cash.reduce((sum, { kind, amount }) => (kinds.includes(kind) ? sum + amount : sum), 0) / 100;
  return {
    businessId: scope.businessId,
    branchId: scope.branchId,
    posUnitId: scope.posUnitId,
    shiftId: shift?.id,
    // Whoever entered what waits for the next till doesn't work there.
    cashierName: scope.posUnitId === NEXT_TILL ? undefined : shift?.cashierName,
    openedAt: shift?.openedAt,
    openingBalance: pesosOf('float'),
    cashSales: pesosOf('sale', 'refund'),
    cashRefunds: Math.abs(pesosOf('refund')),
    cashIns: pesosOf('in'),
    cashOuts: Math.abs(pesosOf('out')),
    expectedCash: pesosOf('float', 'sale', 'refund', 'in', 'out'),
    transactionCount: cash.reduce((sum, { kind, count }) => (kind === 'sale' ? sum + count : sum), 0),
  };
}

const openShifts = ({ businessId, branchId }: Drawer, together?: Together) =>
  cashShifts.find(
    { businessId, branchId },
    { where: "status = 'open'", order: 'opened_at DESC', limit: 100 },
    together,
  );

/** Answers what a till's drawer has to hold, or those of the whole branch, now or up to a moment. */
export async function readDrawer(scope: Drawer, until?: string, together?: Together): Promise<CashDrawer> {
  const cash = await cashLeftByKind(scope, until, together);
  const shifts = await openShifts(scope, together);
  return drawerFrom(
    scope,
    cash,
    shifts.find(({ posUnitId }) => !scope.posUnitId || posUnitId === scope.posUnitId),
  );
}

/** Every till of the branch that is open or has cash, the one that was opened last first. */
async function listBranchDrawers(businessId: string, branchId: string): Promise<CashDrawer[]> {
  const branch = { businessId, branchId };
  const [cash, shifts] = await Promise.all([cashLeftByKind(branch), openShifts(branch)]);
  const units = new Set([
    ...shifts.flatMap(({ posUnitId }) => posUnitId || []),
    ...cash.flatMap(({ unit }) => unit ?? []),
  ]);
  return [...units].map((posUnitId) =>
    drawerFrom(
      { ...branch, posUnitId },
      cash.filter(({ unit }) => unit === posUnitId),
      shifts.find((shift) => shift.posUnitId === posUnitId),
    ),
  );
}

/** The cash that lay in the drawer before the first sale, or waits for the next till to open. It counts at once. */
async function setOpeningBalance(
  { businessId, branchId, posUnitId = NEXT_TILL }: Drawer,
  amount: number,
): Promise<CashDrawer> {
  if (!(Number.isFinite(amount) && amount >= 0)) {
    throw new UserActionError('Enter an amount of zero or more.');
  }
  const { userId, firstName, email } = await requireRight('cash.manage');
  const scope = { businessId, branchId, posUnitId };
  const till = await tillOfDevice(businessId, branchId);
  const opener = { ...till, userId, cashierName: firstName ?? email, posUnitId };
  return writeTogether(async (together) => {
    const shift = await openDrawerOf(opener, till.posUnitId, together);
    // The till may have taken one over, and a hand-over that was refused has given its float back: they lie in the drawer as well.
    const floats = (await cashLeft(scope, undefined, together)).filter(
      ({ kind, entry }) => kind === 'float' && entry !== shift.id,
    );
    const others = floats.reduce((sum, float) => sum + float.amount, 0) / 100;
    const before = roundMoney(others + shift.openingBalance);
    await cashShifts.save([{ ...shift, openingBalance: roundMoney(amount - others) }], together);
    if (before !== 0 && !isSameMoney(before, amount)) {
      await mutationAuditService.record(
        {
          ...shiftAudit(shift),
          actor: { id: userId, name: opener.cashierName },
          eventType: 'cashbox.opening_balance_changed',
          action: 'Starting cash changed',
          summary: 'Starting cash changed',
          about: `${formatPeso(before)} → ${formatPeso(amount)}`,
          priority: 'critical',
          before: { openingBalance: before },
          after: { openingBalance: amount },
        },
        together,
      );
    }
    return readDrawer(scope, undefined, together);
  });
}

/**
 * The drawers into which cash may be put: also those of tills that were open of late, and of the next one to open. A shop with one
 * till has nothing to choose.
 */
async function listDrawersToFill(branch: BranchScope): Promise<CashDrawer[]> {
  const own = await unitOfDevice(branch.branchId);
  const isOwnTill = await isTill(branch, own);
  const drawers = await listBranchDrawers(branch.businessId, branch.branchId);
  const lately = {
    where: `opened_at > ? AND unit NOT IN ('${NEXT_TILL}', ?) AND json_extract(value, '$.meantFor') IS NULL`,
    params: [aWeekAgo(), isOwnTill ? '' : own],
    order: 'opened_at DESC',
    limit: 100,
  };
  const isListed = (till: string) => drawers.some(({ posUnitId }) => posUnitId === till);
  for (const { posUnitId, cashierName } of await cashShifts.find(branch, lately)) {
    if (!isListed(posUnitId)) drawers.push(drawerFrom({ ...branch, posUnitId }, [], { cashierName }));
  }
  const isAlone = isOwnTill && drawers.every(({ posUnitId }) => posUnitId === own);
  if (isAlone || isListed(NEXT_TILL)) return drawers;
  return [...drawers, drawerFrom({ ...branch, posUnitId: NEXT_TILL }, [], undefined)];
}

/** Two tills that open apart both take over the float that waits. Answers who has it in the end, where that is not this one. */
async function whoHasFloat(drawer: BranchScope & { posUnitId: string }): Promise<string | undefined> {
  const own = await findOpenShift(drawer);
  const float = own?.tookOver && (await cashShifts.get(drawer, own.tookOver));
  if (!float || float.posUnitId === drawer.posUnitId) return undefined;
  const { businessId, branchId } = drawer;
  return (await cashShifts.find({ businessId, branchId }, lastShiftOf(float.posUnitId)))[0]?.cashierName;
}

/** Out of which drawer cash is spent that somebody enters here, which may be that of a till elsewhere in the shop. */
export async function readSpendingDrawer(
  { posUnitId: given, ...branch }: BranchScope & { posUnitId?: string },
  together?: Together,
): Promise<CashDrawer & { isOwn: boolean }> {
  const own = await unitOfDevice(branch.branchId);
  const posUnitId = given ?? (await tillAtHand(branch, own, 'business', together));
  const drawer = await readDrawer({ ...branch, posUnitId }, undefined, together);
  return {
    ...drawer,
    // When several are open, nobody knows yet which one it will be.
    cashierName: posUnitId && drawer.cashierName,
    isOwn: posUnitId === own,
  };
}

/**
 * An office has no drawer, and what it buys would be missing at a cashier's. Where nobody else has worked a till of late there is no
 * office, also where the shop's phone took the place of an older one.
 */
async function isOffice(branch: BranchScope): Promise<boolean> {
  const { posUnitId, userId = null } = await tillOfDevice(branch.businessId, branch.branchId);
  const ofOthers = {
    where: `unit NOT IN ('${NEXT_TILL}', ?) AND json_extract(value, '$.userId') IS NOT ?
      AND (status = 'open' OR opened_at > ?)`,
    params: [posUnitId, userId, aWeekAgo()],
    limit: 1,
  };
  return (await cashShifts.find(branch, ofOthers)).length > 0 && !(await isTill(branch, posUnitId));
}

export interface OpenDrawers {
  /** The till that this device works as. */
  own: string;
  /** Its drawer, and those of others, unless its people answer for one alone. */
  drawers: readonly CashDrawer[];
  /** Out of which one is spent here, as long as nobody says otherwise. Absent: cash is from elsewhere. */
  usual?: string;
}

/** The open drawers among which people say where cash is that they enter. */
async function listOpenDrawers(branch: BranchScope): Promise<OpenDrawers> {
  const own = await unitOfDevice(branch.branchId);
  const answersForOne = await handsOverOwnCash();
  const drawers = await listBranchDrawers(branch.businessId, branch.branchId);
  return {
    own,
    drawers: drawers.filter(({ posUnitId, shiftId }) => shiftId && (posUnitId === own || !answersForOne)),
    usual: (await isOffice(branch)) ? undefined : await tillAtHand(branch, own, 'business'),
  };
}

export const cashDrawerService = {
  /** The drawer of the till that this device works as. */
  getCurrentDrawer: async (businessId: string, branchId: string): Promise<CashDrawer> =>
    readDrawer(await tillOfDevice(businessId, branchId)),
  readDrawer,
  readSpendingDrawer,
  listBranchDrawers,
  listDrawersToFill,
  listOpenDrawers,
  whoHasFloat,
  setOpeningBalance,
};
