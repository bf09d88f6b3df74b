import { remittances } from '@/apps/korvel/offline/cash/cashLedger';
import type { Drawer } from '@/apps/korvel/offline/cash/drawerCashRecords';
import type { Remittance, RemittanceRecipient } from '@/apps/korvel/offline/cash/types';
import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { readDrawer } from '@/apps/korvel/services/cash/cashDrawerService';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { roundMoney } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';

// A draft keeps a cashier's count until the cash is handed over: at closing time they are called away, or the
// phone goes off. It takes nothing out of the drawer.

/** Finds the draft of this cashier and drawer, unless something was handed over since. */
export async function findDraft(drawer: Drawer, userId?: string): Promise<Remittance | undefined> {
  const { businessId, branchId, posUnitId = null } = drawer;
  const [latest] = await remittances.find(
    { businessId, branchId },
    { where: 'unit IS ? OR unit IS NULL', params: [posUnitId], order: 'created_at DESC', limit: 1 },
  );
  const isOwn = latest?.status === 'draft' && latest.createdBy === userId;
  return isOwn && latest.shift.posUnitId === drawer.posUnitId ? latest : undefined;
}

export async function createDraft(drawer: Drawer & { branchName?: string }): Promise<Remittance> {
  const { userId, firstName, email, role } = await requireRight('remittance.submit');
  const { businessId, branchId, posUnitId, branchName } = drawer;
  const countedOn = await getOrCreateDeviceId();
  return writeTogether(async (together) => {
    const counted = await readDrawer({ businessId, branchId, posUnitId }, undefined, together);
    const { expectedCash, openingBalance, cashSales, cashIns, cashOuts, openedAt, shiftId } = counted;
    const createdAt = new Date().toISOString();
    const cashierName = firstName ?? email;
    const draft: Remittance = {
      id: newUuid(),
      businessId,
      branchId,
      businessDate: philippineBusinessDate(openedAt ?? createdAt),
      shift: {
        shiftId,
        branchName,
        posUnitId,
        cashierId: userId,
        cashierName,
        startedAt: openedAt,
        transactionCount: counted.transactionCount,
        paidBack: counted.cashRefunds,
      },
      paymentBreakdown: [
        { method: 'cash', expectedAmount: expectedCash, submittedAmount: 0, difference: -expectedCash },
      ],
      coveredTransactions: [],
      coveredTransactionCashTotal: cashSales,
      deductions: [],
      openingFloat: openingBalance,
      verifiedCashIns: cashIns,
      verifiedCashOuts: cashOuts,
      expectedCash,
      difference: -expectedCash,
      status: 'draft',
      varianceItems: [],
      createdAt,
      createdBy: userId,
      createdByName: cashierName,
      countedOn,
      submitterRole: role,
      version: 1,
      updatedAt: createdAt,
    };
    const [saved = draft] = await remittances.save([draft], together);
    return saved;
  });
}

export async function updateCountedCash(
  businessId: string,
  id: string,
  {
    countedCash: given,
    notes,
    isFirst,
    recipient,
  }: { countedCash: number; notes?: string; isFirst?: boolean; recipient?: RemittanceRecipient },
): Promise<Remittance> {
  await requireRight('remittance.submit');
  const countedCash = roundMoney(given);
  return writeTogether(async (together) => {
    const draft = await remittances.get({ businessId }, id, together);
    if (!draft) throw new UserActionError('Remittance was not found.');
    if (draft.status !== 'draft') throw new UserActionError('Only draft remittances can be edited.');
    const difference = roundMoney(countedCash - draft.expectedCash);
    const changed = {
      ...draft,
      countedCash,
      firstCounted: draft.firstCounted ?? (isFirst ? countedCash : undefined),
      actualRemittance: countedCash,
      difference,
      notes,
      recipient,
      paymentBreakdown: draft.paymentBreakdown.map((line) =>
        line.method === 'cash' ? { ...line, submittedAmount: countedCash, difference } : line,
      ),
    };
    const [saved = changed] = await remittances.save([changed], together);
    return saved;
  });
}
