import { Suspense } from 'react';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { orderToCharge } from '@/apps/korvel/services/orders/bills/openBills';
import { isMoneyAhead } from '@/apps/korvel/services/orders/changeOrder';
import { laterPart } from '@/platform/page/laterCode';

/** Few sales need this code. */
const payment = laterPart(async () => (await import('./BillPayment')).BillPayment);
export const loadChargeAgain = payment.load;

interface ChargeAgainProps {
  /** What one customer has paid at once. */
  voided: readonly SaleTransaction[];
  onClose: () => void;
}

/** Asks for the money of voided sales anew, wherever that was done. Left unpaid, they wait among the open bills. */
export function ChargeAgain({ voided, onClose }: ChargeAgainProps) {
  const [sale, ...others] = voided;
  return (
    <Suspense>
      <payment.Part
        orderIds={[...new Set(voided.map(orderToCharge))]}
        part={sale && others.length === 0 && isMoneyAhead(sale) ? sale.total : undefined}
        before={voided}
        onClose={onClose}
      />
    </Suspense>
  );
}
