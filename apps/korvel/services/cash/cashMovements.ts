import { drawerCollections, drawerDeductions } from '@/apps/korvel/offline/cash/cashLedger';
import { cashOfSale, deductionAffectsCashDrawer } from '@/apps/korvel/offline/cash/cashRules';
import { type Drawer, isHandedOver, movementsLeft } from '@/apps/korvel/offline/cash/drawerCashRecords';
import {
  type CashDrawer,
  type DrawerCollection,
  type DrawerDeduction,
  NEXT_TILL,
} from '@/apps/korvel/offline/cash/types';
import { employeesOf } from '@/apps/korvel/offline/employees/employeeCache';
import { isChargedAgain } from '@/apps/korvel/offline/sales/chargedAgain';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import { carryOut } from '@/apps/korvel/services/session/rights/carryOut';
import { UserActionError, WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
import { roundMoney } from '@/platform/values/money';
import { namedUuid } from '@/platform/values/namedUuid';
import { newUuid } from '@/platform/values/newUuid';
import { readDrawer } from './cashDrawerService';
import { findOpenShift, type Opener, openDrawerOf, openOwn, openShiftOf, tillAtHand } from './openShift';
import { tillOfDevice } from './tillOfDevice';

/**
 * A movement to store. One that two devices may each pay for while they are apart has an id of its own: it is
 * paid once.
 */
type Given<M> = Omit<M, 'id' | 'createdAt' | 'updatedAt' | 'shiftId'> & { id?: string };

async function complete<M extends DrawerCollection | DrawerDeduction>(
  movement: Given<M>,
  till: Opener,
  together: Together,
) {
  const { businessId, branchId, posUnitId } = movement;
  // What waits for the next till to open goes with its shift.
  const shift =
    posUnitId === NEXT_TILL
      ? await openShiftOf({ ...till, posUnitId }, together)
      : posUnitId && (await findOpenShift({ businessId, branchId, posUnitId }, together));
  const createdAt = new Date().toISOString();
  return {
    ...movement,
    id: movement.id ?? newUuid(),
    posUnitId: shift && posUnitId === NEXT_TILL ? shift.id : posUnitId,
    shiftId: shift ? shift.id : undefined,
    amount: roundMoney(movement.amount),
    createdAt,
    updatedAt: createdAt,
  } as unknown as M;
}

/** Money that was paid out. What belongs to it, such as the expense itself, may be stored in the same transaction. */
export async function recordDeduction(
  given: Given<DrawerDeduction>,
  whole?: Together,
): Promise<DrawerDeduction> {
  const till = await tillOfDevice(given.businessId, given.branchId);
  return within(whole, async (together) => {
    const posUnitId = given.posUnitId ?? (await tillAtHand(given, till.posUnitId, 'business', together));
    if (!posUnitId && deductionAffectsCashDrawer(given)) {
      throw new UserActionError('Choose whose drawer it comes out of.');
    }
    const deduction = await complete<DrawerDeduction>({ ...given, posUnitId }, till, together);
    return (await drawerDeductions.save([deduction], together))[0] ?? deduction;
  });
}

/**
 * Money that came in without a sale: it is with whoever was handed it, unless somebody says otherwise. Cash that is the first in
 * this device's drawer opens it, as a sale does.
 */
export async function recordCollection(
  given: Given<DrawerCollection>,
  whole?: Together,
): Promise<DrawerCollection> {
  const till = await tillOfDevice(given.businessId, given.branchId);
  const { posUnitId = till.posUnitId } = given;
  return within(whole, async (together) => {
    if (given.paymentMethod === 'cash' && posUnitId === till.posUnitId) {
      await openOwn(till, together);
    }
    const collection = await complete<DrawerCollection>({ ...given, posUnitId }, till, together);
    return (await drawerCollections.save([collection], together))[0] ?? collection;
  });
}

const voidedCash = ({ businessId, branchId, id }: SaleTransaction) =>
  ({
    businessId,
    branchId,
    sourceType: 'other',
    sourceId: `void:${id}`,
    paymentMethod: 'cash',
  }) as const;

/** Gives the drawer that had sold back what a void takes out of it. Another till that does so writes the very same record. */
async function giveBack(voided: SaleTransaction, amount: number, together: Together): Promise<void> {
  const { id, posUnitId, receiptNumber, createdAt, updatedAt } = voided;
  const back: DrawerCollection = {
    ...voidedCash(voided),
    id: namedUuid('voided cash', id, amount > 0 ? 'Cash in' : 'paid by its till'),
    posUnitId,
    label: `Cash in · Void ${receiptNumber}`,
    amount,
    createdAt,
    updatedAt,
  };
  await drawerCollections.save([back], together);
}

/**
 * A void takes its cash out of the drawer that had sold. Where another one has paid it back, the money goes from that to the
 * first: no cashier is short for it. Several tills that are apart may void the same sale. Each payout counts, and the first
 * drawer gets the money back once; not at all if it has paid as well, which a record of nothing says.
 */
export async function moveVoidedCash(
  sale: SaleTransaction,
  ownUnit: string,
  together: Together,
): Promise<void> {
  const { businessId, branchId, posUnitId: sold, receiptNumber } = sale;
  const amount = cashOfSale({ ...sale, status: 'completed' });
  if (!sold || amount <= 0) return;
  // What is charged again comes out of no drawer.
  const isPaidBack = !isChargedAgain(sale, sale.voidReason);
  // How it was paid in truth, its next sale says.
  if (!isPaidBack && (await isHandedOver(sale, together))) return;
  const paying = (isPaidBack && (await tillAtHand(sale, ownUnit, 'customer', together))) || sold;
  const hasPaid = paying === sold;
  await giveBack(sale, hasPaid ? 0 : amount, together);
  if (hasPaid) return;
  const label = `Cash out · Void ${receiptNumber}`;
  const given = { ...voidedCash(sale), posUnitId: paying, label, amount, createdBy: sale.voidedBy };
  const paid = await complete<DrawerDeduction>(given, await tillOfDevice(businessId, branchId), together);
  const id = namedUuid('voided cash', sale.id, paying, 'Cash out');
  await drawerDeductions.save([{ ...paid, id }], together);
}

const paidWithoutCash = (sale: SaleTransaction) =>
  roundMoney(sale.total - cashOfSale({ ...sale, status: 'completed' }));

/**
 * What a hand-over lacked, as it was no cash, is not missing once more in the next drawer: `sale` says now how the voided one was paid.
 */
export async function settleHandedOver(
  voidedId: string,
  sale: SaleTransaction,
  together: Together,
): Promise<void> {
  const voided = await salesLedger.get(sale, voidedId, together);
  if (!voided || !(await isHandedOver(voided, together))) return;
  const amount = roundMoney(paidWithoutCash(sale) - paidWithoutCash(voided));
  if (amount > 0) await giveBack(voided, amount, together);
}

/** The cash that tills which were apart have paid back once more for the same void. */
export async function voidPaidAgain(sale: SaleTransaction): Promise<number> {
  const { businessId } = sale;
  const params = [`other:void:${sale.id}`];
  const payouts =
    (await drawerDeductions.count({ businessId }, { where: 'source = ?', params })) +
    // Paid by the till that had sold.
    (await drawerCollections.count({ businessId }, { where: 'source = ? AND cash = 0', params }));
  return Math.max(0, payouts - 1) * cashOfSale({ ...sale, status: 'completed' });
}

/** Takes back what an expense or bill took out, unless a hand-over has counted it already. */
export async function deleteDeductionsForSource(
  businessId: string,
  sourceType: DrawerDeduction['sourceType'],
  sourceId: string,
  together?: Together,
): Promise<void> {
  const query = { where: 'source = ?', params: [`${sourceType}:${sourceId}`] };
  const found = await drawerDeductions.find({ businessId }, query, together);
  await drawerDeductions.remove(
    { businessId },
    found.map(({ id }) => id),
    together,
  );
}

const MOST_LISTED = 50;

/** A movement with the name of whoever made it, where they are known here. */
export type ListedMovement = (DrawerCollection | DrawerDeduction) & { madeBy?: string };

/** Lists what makes up the sums of a drawer that nobody has handed over yet: whoever counts it can tell what is wrong. */
export async function listMovements(
  drawer: Drawer,
): Promise<{ ins: ListedMovement[]; outs: ListedMovement[] }> {
  const { businessId, branchId } = drawer;
  const branch = { businessId, branchId };
  const left = await movementsLeft(drawer, MOST_LISTED);
  const idsOf = (kind: 'in' | 'out') => left.flatMap((one) => (one.kind === kind ? one.entry : []));
  const [ins, outs, staff] = await Promise.all([
    drawerCollections.getMany(branch, idsOf('in')),
    drawerDeductions.getMany(branch, idsOf('out')),
    employeesOf(businessId, branchId),
  ]);
  const named = (movements: ReadonlyArray<DrawerCollection | DrawerDeduction>): ListedMovement[] =>
    movements
      .map((movement) => {
        const { createdBy, sentBy } = movement;
        const own = staff.find(
          ({ id, userAccountId }) => createdBy && [id, userAccountId].includes(createdBy),
        );
        return { ...movement, madeBy: own?.fullName ?? sentBy?.name };
      })
      .sort((a, b) => b.createdAt.localeCompare(a.createdAt));
  return { ins: named(ins), outs: named(outs) };
}

export interface CashMovementInput {
  amount: number;
  remarks: string;
}

/** Cash that somebody puts into the drawer that they name, or takes out of it, and why. */
export async function recordCashMovement(
  { businessId, branchId, posUnitId = NEXT_TILL }: Drawer,
  kind: 'in' | 'out',
  { amount: given, remarks }: CashMovementInput,
): Promise<CashDrawer> {
  const amount = roundMoney(given);
  const notes = remarks.trim();
  const title = kind === 'in' ? 'Cash in' : 'Cash out';
  const scope = { businessId, branchId, posUnitId };
  const till = await tillOfDevice(businessId, branchId);
  const { drawer } = await carryOut({
    right: 'cash.manage',
    async work({ userId, role, firstName, email }, together) {
      if (!(amount > 0)) throw new UserActionError('Enter an amount above zero.');
      if (!notes) throw new UserActionError('Say what the cash was for.');
      const opener = { ...till, userId, cashierName: firstName ?? email, posUnitId };
      await openDrawerOf(opener, till.posUnitId, together);
      const { expectedCash } = await readDrawer(scope, undefined, together);
      if (kind === 'out' && amount > expectedCash) {
        throw new WrongFields<CashMovementInput>({
          amount: 'Enter an amount that is available in the current drawer.',
        });
      }
      const movement = {
        ...scope,
        sourceType: 'other' as const,
        label: `${title} · ${notes}`,
        paymentMethod: 'cash' as const,
        amount,
        notes,
        createdBy: userId ?? role,
      };
      const record = await complete<DrawerCollection & DrawerDeduction>(movement, opener, together);
      await (kind === 'in' ? drawerCollections : drawerDeductions).save([record], together);
      return { id: record.id, drawer: await readDrawer(scope, undefined, together) };
    },
    event: ({ id }) => ({
      businessId,
      branchId,
      eventType: `cashbox.cash_${kind}`,
      module: 'Cash',
      action: title,
      summary: title,
      about: notes,
      amount,
      entityType: 'cash_movement',
      entityId: id,
      relatedRoute: '/korvel/cash',
    }),
  });
  return drawer;
}
