// Stand-in: while Cashier View is on, this says so and leads back to the owner's view.
export function CashierViewBanner() {
  return null;
}
