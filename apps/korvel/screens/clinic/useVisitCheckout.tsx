import { useState } from 'react';
import { OrderPaymentDialog } from '@/apps/korvel/components/orders/OrderPaymentDialog';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type OperationalOrder, owesMoneyAlone } from '@/apps/korvel/services/orders/operationalOrder';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';

/** Takes the money for a visit: at the till, or here where nothing but money is owed. */
export function useVisitCheckout(branch: BranchScope) {
  const [owing, setOwing] = useState<{ order: OperationalOrder; deposit?: number }>();
  return {
    /** Takes money ahead of the visit. */
    async takeDeposit(visitId: string, deposit: number) {
      const order = await verticalPosService.getOrder({ ...branch, orderId: visitId });
      if (order) setOwing({ order, deposit });
    },
    async charge(visitId: string) {
      const order = await verticalPosService.getOrder({ ...branch, orderId: visitId });
      if (order && owesMoneyAlone(order)) setOwing({ order });
      else await pushRoute(`/korvel/pos?appointmentId=${encodeURIComponent(visitId)}`);
    },
    dialog: owing ? (
      <OrderPaymentDialog
        title={owing.order.customerName ?? owing.order.orderNumber}
        order={owing.order}
        amount={owing.deposit}
        onClose={() => setOwing(undefined)}
      />
    ) : null,
  };
}
