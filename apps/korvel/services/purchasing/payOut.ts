import { drawerDeductions } from '@/apps/korvel/offline/cash/cashLedger';
import { unitOfDevice } from '@/apps/korvel/offline/devices/posUnit';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import type { CashSource } from '@/apps/korvel/offline/purchasing/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { recordDeduction } from '@/apps/korvel/services/cash/cashMovements';
import { tillAtHand } from '@/apps/korvel/services/cash/openShift';
import { paymentSettingsService } from '@/apps/korvel/services/pos/payments/paymentSettingsService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { namedUuid } from '@/platform/values/namedUuid';

export interface PaidOut extends BranchScope {
  context: 'expense' | 'bill';
  /** The expense or bill. */
  sourceId: string;
  /** For what is paid for more than once: which of its payments it is. */
  partId?: string;
  label: string;
  amount: number;
  paymentMethod?: PaymentMethodKey;
  cashSource?: CashSource;
  /** Whose drawer it comes out of, where somebody has said so. */
  posUnitId?: string;
  notes?: string;
  createdBy?: string;
}

const REFUSED = {
  expense: '{method} cannot be used to settle a business expense.',
  bill: '{method} cannot be used to settle a business bill.',
};

/** Whether the next hand-over has to know of it: the drawer's own cash, and what is paid through the till's accounts. */
export const postsToRemittance = (method: PaymentMethodKey, cashSource: CashSource | undefined): boolean =>
  method === 'cash' ? cashSource === 'cash_drawer' : method !== 'others';

/**
 * Answers where the money came from. Two devices that are apart tell of one payment where both say the same
 * of it; money out of a drawer and money out of another place, or out of two drawers, have both left.
 */
export async function wayOfPayment(
  branch: BranchScope,
  {
    paymentMethod = 'cash',
    cashSource = 'external_cash',
    posUnitId,
  }: Pick<PaidOut, 'paymentMethod' | 'cashSource' | 'posUnitId'>,
  together: Together,
): Promise<string> {
  if (paymentMethod !== 'cash') return paymentMethod;
  if (cashSource !== 'cash_drawer') return cashSource;
  const till =
    posUnitId ?? (await tillAtHand(branch, await unitOfDevice(branch.branchId), 'business', together));
  return [cashSource, till].join(' ');
}

const deductionIdOf = ({ context, sourceId, partId }: Pick<PaidOut, 'context' | 'sourceId' | 'partId'>) =>
  namedUuid('paid out', context, sourceId, ...(partId ? [partId] : []));

/** Takes a payment back: it is in its drawer again, unless a hand-over has counted it already. */
export const takeBackPaidOut = (
  { businessId, ...paid }: Pick<PaidOut, 'businessId' | 'context' | 'sourceId' | 'partId'>,
  together: Together,
): Promise<void> => drawerDeductions.remove({ businessId }, [deductionIdOf(paid)], together);

/** Pays for something of the business. Answers how, as its record keeps it. */
export async function payOut(
  {
    context,
    sourceId,
    partId,
    paymentMethod = 'cash',
    cashSource: given = 'external_cash',
    ...paid
  }: PaidOut,
  together: Together,
): Promise<{ paymentMethod: PaymentMethodKey; cashSource?: CashSource; remittanceDeductionId?: string }> {
  if (!paymentSettingsService.isAllowed(context, paymentMethod)) {
    const method = paymentMethodLabel(paymentMethod);
    throw new UserActionError(fillText(REFUSED[context], { method }));
  }
  const cashSource = paymentMethod === 'cash' ? given : undefined;
  if (!postsToRemittance(paymentMethod, cashSource)) return { paymentMethod, cashSource };
  const { businessId, branchId, label, amount, posUnitId, notes, createdBy } = paid;
  const deduction = await recordDeduction(
    {
      id: deductionIdOf({ context, sourceId, partId }),
      businessId,
      branchId,
      sourceType: context,
      sourceId,
      label,
      paymentMethod,
      amount,
      posUnitId: paymentMethod === 'cash' ? posUnitId : undefined,
      notes,
      createdBy,
      affectsCashDrawer: cashSource === 'cash_drawer',
    },
    together,
  );
  return { paymentMethod, cashSource, remittanceDeductionId: deduction.id };
}
