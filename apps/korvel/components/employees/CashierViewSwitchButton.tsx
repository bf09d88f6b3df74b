// Stand-in: the owner switches the device to Cashier View and back here.
export function CashierViewSwitchButton(_props: { compact?: boolean }) {
  return null;
}
