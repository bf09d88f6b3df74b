import { loadTillWork } from '@/apps/korvel/components/pos/loadTillWork';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { type CompletedSale, paidWith } from '@/apps/korvel/screens/pos/useCounterSale';
import { isMoneyAhead, orderRefOf } from '@/apps/korvel/services/orders/changeOrder';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { loadProfile } from '@/apps/korvel/services/printing/printContext';

/** Tells the kitchen what to make of the sales that were just paid. Undefined where nobody cooks. */
export function useKitchenSlip(completed: CompletedSale | undefined): (() => Promise<unknown>) | undefined {
  const { businessId, branchId, businessName, vertical } = useBusinessWorkspace();
  if (!completed || !vertical.food) return undefined;
  return async () => {
    const { kitchenOrderOf, printKitchenOrderSlip } = await loadTillWork();
    const { cashierName } = await loadProfile({ businessId, branchId });
    for (const sale of paidWith(completed)) {
      const sold = kitchenOrderOf(sale, cashierName);
      // The receipt knows the table as a note alone. Where it is for money, the order says what is cooked for it.
      const ref = orderRefOf(sale);
      const order = ref.orderId ? await verticalPosService.getOrder(ref) : undefined;
      const { tableLabel, guestCount, note } = order ?? sold;
      const { lines } = order && isMoneyAhead(sale) ? order : sold;
      await printKitchenOrderSlip({ ...sold, tableLabel, guestCount, note, lines }, businessName);
    }
  };
}
