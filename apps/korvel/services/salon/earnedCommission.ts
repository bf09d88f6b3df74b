import type { TechnicianAssignment } from '@/apps/korvel/offline/pos/types';
import type { SaleTransaction, TransactionItem } from '@/apps/korvel/offline/sales/types';
import { commissionRates, type SalonCommission } from '@/apps/korvel/offline/salon/commissionRecords';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { roundMoney } from '@/platform/values/money';
import { namedUuid } from '@/platform/values/namedUuid';

export type Rate = Pick<
  NonNullable<Awaited<ReturnType<typeof commissionRates.get>>>,
  'serviceId' | 'employeeId' | 'mode' | 'value'
>;

/** The rate until a salon has said what it pays. */
const USUAL_RATE: Rate = { serviceId: '', employeeId: '', mode: 'percentage', value: 10 };

/** Their own for the service, else the service's, else the branch's. Of two devices that set one apart, the later holds. */
export function rateFor(rates: readonly Rate[], serviceId: string, employeeId: string): Rate {
  const of = (service: string, employee: string) =>
    rates.findLast((rate) => rate.serviceId === service && rate.employeeId === employee);
  return of(serviceId, employeeId) ?? of(serviceId, '') ?? of('', '') ?? USUAL_RATE;
}

export const ratesOf = (
  { businessId, branchId }: BranchScope,
  together?: Together,
): Promise<readonly Rate[]> =>
  commissionRates.find({ businessId, branchId }, { order: 'updated_at' }, together);

export const commissionIdOf = (saleId: string, itemId: string, employeeId: string): string =>
  namedUuid('commission', saleId, itemId, employeeId);

type Amounts = Pick<SalonCommission, 'commissionMode' | 'commissionRate' | 'calculatedAmount'>;

/**
 * Answers how much each of those who did a service earns by it: of its own price, whatever was taken off the
 * whole sale.
 */
function amountsOf(
  { price, qty }: Pick<TransactionItem, 'price' | 'qty'>,
  { splitMode, commissionAmount }: TechnicianAssignment,
  { mode, value }: Rate,
): Amounts {
  if (splitMode === 'custom' && Number.isFinite(commissionAmount)) {
    return { commissionMode: 'fixed', calculatedAmount: roundMoney(Math.max(0, commissionAmount ?? 0)) };
  }
  const calculatedAmount = roundMoney(mode === 'fixed' ? value * qty : (price * qty * value) / 100);
  return { commissionMode: mode, commissionRate: value, calculatedAmount };
}

/**
 * The commissions of a sale. Their ids are made of the sale's line and of whoever did it: settled again, a
 * sale earns nobody anything more.
 */
export const commissionsOf = (sale: SaleTransaction, rates: readonly Rate[]): SalonCommission[] =>
  sale.items
    .filter(({ itemKind }) => itemKind === 'service')
    .flatMap((item) => {
      const { technicianAssignments: doers = [], productId: serviceId, name: serviceName } = item;
      return doers.map((doer) => ({
        id: commissionIdOf(sale.id, item.id, doer.employeeId),
        businessId: sale.businessId,
        branchId: sale.branchId,
        transactionId: sale.id,
        transactionNumber: sale.transactionNumber,
        customerName: sale.customerName,
        serviceId,
        serviceName,
        servicePrice: item.price,
        quantity: item.qty,
        employeeId: doer.employeeId,
        employeeName: doer.employeeName,
        assignmentRole: doer.role === 'assistant' ? ('assistant' as const) : ('main' as const),
        ...amountsOf(item, doer, rateFor(rates, serviceId, doer.employeeId)),
        earnedAt: sale.createdAt,
        updatedAt: '',
      }));
    });
