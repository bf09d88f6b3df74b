import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import type { useDiscountGate } from '@/apps/korvel/screens/pos/useDiscountGate';
import type { OperationalOrder } from '@/apps/korvel/services/orders/operationalOrder';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { confirm } from '@/platform/device/dialogs';
import { HeldSalesPanel, type WaitingSale } from './HeldSalesPanel';
import type { OpenBills } from './useOpenBills';

const STATES: Partial<Record<OperationalOrder['servingStatus'], string>> = {
  preparing: 'Being prepared',
  ready: 'Ready to serve',
  served: 'Served',
};

function statusOf({ lines, servingStatus }: OperationalOrder): string {
  if (lines.some(({ paidBy }) => paidBy)) return 'Added after the bill was paid';
  return lines.some(({ status }) => status === 'draft')
    ? 'Not sent yet'
    : (STATES[servingStatus] ?? 'In the kitchen');
}

const ofBill = (bill: OperationalOrder, isKitchen: boolean): WaitingSale => ({
  ...bill,
  total: bill.balanceDue,
  names: bill.lines.flatMap(({ name, status, paidBy }) => (status === 'cancelled' || paidBy ? [] : name)),
  status: isKitchen ? statusOf(bill) : undefined,
});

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
  /** The sale is in the cart again. */
  onTaken: (next: 'cart' | 'payment') => void;
  onClose: () => void;
}

export function ParkedSales({ cart, bills, gate, onTaken, onClose }: ParkedSalesProps) {
  const { cart: lines, activeOperationalOrderId } = usePosLocalState(cart);
  const open = bills.bills.filter(({ id }) => id !== activeOperationalOrderId);
  const billOf = ({ id }: WaitingSale) => open.find((bill) => bill.id === id);
  async function resume(sale: WaitingSale, next: 'cart' | 'payment') {
    if (lines.length > 0 && !((await confirm(PARK_FIRST)) && (await bills.putAside()))) return;
    const bill = billOf(sale);
    if (!bill) return;
    cart.resumeOperationalOrder(bill);
    onTaken(next);
  }
  return (
    <HeldSalesPanel
      {...(bills.flow && { title: 'Open bills', emptyTitle: 'No open bills' })}
      sales={open.map((bill) => ofBill(bill, bills.flow !== undefined))}
      onResume={(sale) => resume(sale, 'cart')}
      onPay={(sale) => resume(sale, 'payment')}
      onVoid={async (sale, reason) => {
        if (!(await gate.requireOwnerPin('voids', { detail: sale.orderNumber }))) return;
        const bill = billOf(sale);
        if (bill) await bills.cancelBill(bill, reason);
      }}
      onClose={onClose}
    />
  );
}
