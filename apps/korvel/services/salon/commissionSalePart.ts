import { declareSalePart, nothing } from '@/apps/korvel/offline/sales/salePart';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { commissionReturns, salonCommissions } from '@/apps/korvel/offline/salon/commissionRecords';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { namedUuid } from '@/platform/values/namedUuid';
import { commissionIdOf, commissionsOf, ratesOf } from './earnedCommission';

const isDone = ({ items }: SaleTransaction) =>
  items.some(
    ({ itemKind, technicianAssignments }) => itemKind === 'service' && technicianAssignments?.length,
  );

/** The commission itself may be on another device: what is told is only how much of it was given back. */
function giveBack(
  sale: SaleTransaction,
  cause: string,
  shareOf: (itemId: string, quantity: number) => number,
  together: Together,
) {
  const { businessId, branchId } = sale;
  const at = new Date().toISOString();
  const returned = sale.items
    .filter(({ itemKind }) => itemKind === 'service')
    .flatMap(({ id, qty, technicianAssignments = [] }) =>
      technicianAssignments.map(({ employeeId }) => {
        const commissionId = commissionIdOf(sale.id, id, employeeId);
        const share = shareOf(id, qty);
        return {
          id: namedUuid('returned commission', cause, commissionId),
          businessId,
          branchId,
          updatedAt: '',
          commissionId,
          employeeId,
          share,
          at,
        };
      }),
    )
    .filter(({ share }) => share > 0);
  return commissionReturns.save(returned, together);
}

/** Pays people for a service as long as its sale stands, also where the money has gone out by then. */
export const commissionSalePart = declareSalePart({
  async sold(sale, together) {
    if (!isDone(sale)) return;
    const earned = commissionsOf(sale, await ratesOf(sale, together));
    const ids = earned.map(({ id }) => id);
    const known = new Set((await salonCommissions.getMany(sale, ids, together)).map(({ id }) => id));
    await salonCommissions.save(
      earned.filter(({ id }) => !known.has(id)),
      together,
    );
  },
  voided: (sale, together) => (isDone(sale) ? giveBack(sale, sale.id, () => 1, together) : nothing()),
  returned({ id, lineAllocations }, sale, together) {
    if (!isDone(sale)) return;
    const share = (itemId: string, sold: number) => {
      const back = lineAllocations.find(({ transactionItemId }) => transactionItemId === itemId);
      return back && sold > 0 ? Math.min(1, back.quantity / sold) : 0;
    };
    return giveBack(sale, id, share, together);
  },
});
