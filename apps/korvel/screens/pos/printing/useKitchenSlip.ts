import { loadTillWork } from '@/apps/korvel/components/pos/loadTillWork';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { loadProfile } from '@/apps/korvel/services/printing/printContext';

/** Tells the kitchen of a sale what to make. Undefined where nobody cooks. */
export function useKitchenSlip(sale: SaleTransaction | undefined): (() => Promise<unknown>) | undefined {
  const { businessId, branchId, businessName, vertical } = useBusinessWorkspace();
  if (!sale || !vertical.food) return undefined;
  return async () => {
    const { kitchenOrderOf, printKitchenOrderSlip } = await loadTillWork();
    const { cashierName } = await loadProfile({ businessId, branchId });
    const sold = kitchenOrderOf(sale, cashierName);
    // The receipt knows the table as a note alone.
    const order =
      sale.operationalOrderId &&
      (await verticalPosService.getOrder({ businessId, branchId, orderId: sale.operationalOrderId }));
    const { tableLabel, guestCount, note } = order || sold;
    return printKitchenOrderSlip({ ...sold, tableLabel, guestCount, note }, businessName);
  };
}
