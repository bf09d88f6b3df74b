import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import type { OperationalOrder } from '@/apps/korvel/offline/kitchen/kitchenRecords';
import type { TransactionDraft } from '@/apps/korvel/offline/pos/records';
import { activeLines, billTotalOf } from '@/apps/korvel/services/kitchen/orderRules';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { confirm } from '@/platform/device/dialogs';
import { HeldSalesPanel, type WaitingSale } from './HeldSalesPanel';
import type { useDiscountGate } from './useDiscountGate';
import type { OpenBills } from './useOpenBills';

const ofHeldSale = ({ items, ...sale }: TransactionDraft): WaitingSale => ({
  ...sale,
  status: undefined,
  names: items.map(({ name }) => name),
});

const STATES: Partial<Record<NonNullable<OperationalOrder['status']>, string>> = {
  draft: 'Not sent yet',
  preparing: 'Being prepared',
  ready: 'Ready to serve',
  served: 'Served',
};

function ofBill(bill: OperationalOrder): WaitingSale {
  const lines = activeLines(bill);
  const isWaiting = lines.some(({ status }) => status === 'draft');
  return {
    ...bill,
    total: billTotalOf(bill),
    names: lines.map(({ name }) => name),
    status: bill.restOf
      ? 'Added after the bill was paid'
      : isWaiting
        ? STATES.draft
        : (STATES[bill.status ?? 'sent'] ?? 'In the kitchen'),
  };
}

/** What is in the cart already is somebody's, too. */
export const PARK_FIRST = {
  title: 'There is a sale in the cart',
  message: 'It will be parked, so that you can go on with it later.',
  confirmLabel: 'Park it',
};

interface ParkedSalesProps {
  cart: PosCart;
  bills: OpenBills;
  gate: ReturnType<typeof useDiscountGate>;
  userId?: string;
  /** The sale is in the cart again. */
  onTaken: (next: 'cart' | 'payment') => void;
  onClose: () => void;
}

export function ParkedSales({ cart, bills, gate, userId, onTaken, onClose }: ParkedSalesProps) {
  const { parkedSales, cart: lines, activeOperationalOrderId } = usePosLocalState(cart);
  const open = bills.bills.filter(({ id }) => id !== activeOperationalOrderId);
  const billOf = ({ id }: WaitingSale) => open.find((bill) => bill.id === id);
  async function resume(sale: WaitingSale, next: 'cart' | 'payment') {
    if (lines.length > 0 && !((await confirm(PARK_FIRST)) && (await bills.putAside()))) return;
    const bill = billOf(sale);
    if (bill) cart.resumeOperationalOrder(bill);
    else cart.resumeHeldSale(sale.id);
    onTaken(next);
  }
  return (
    <HeldSalesPanel
      {...(bills.flow && { title: 'Open bills', emptyTitle: 'No open bills' })}
      sales={[...open.map(ofBill), ...parkedSales.map(ofHeldSale)]}
      onResume={(sale) => resume(sale, 'cart')}
      onPay={(sale) => resume(sale, 'payment')}
      onVoid={async (sale, reason) => {
        if (!(await gate.requireOwnerPin('voids', { detail: sale.orderNumber }))) return;
        const bill = billOf(sale);
        if (bill) await bills.cancelBill(bill, reason);
        else cart.voidHeldSale(sale.id, reason, userId);
      }}
      onClose={onClose}
    />
  );
}
