import { getLocalProductsByIds } from '@/apps/korvel/offline/catalog/catalogSearch';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { isService } from '@/apps/korvel/offline/orders/visitStages';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type OperationalOrder, operationalOrderOf } from '@/apps/korvel/services/orders/operationalOrder';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { toPosProductShell } from '@/apps/korvel/services/pos/posCatalog';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/values/businessDate';

export interface ClinicCheckout {
  /** The visit that is paid. */
  appointmentId?: string;
  /** Without a visit: whom the services are for. */
  patientId?: string;
  patientName?: string;
  serviceIds?: readonly string[];
}

/** Brings to the till what a patient has to pay: their visit with what it costs, or services that nobody has booked. */
export async function takeToTill(
  cart: PosCart,
  branch: BranchScope,
  { appointmentId, patientId, patientName = '', serviceIds = [] }: ClinicCheckout,
): Promise<void> {
  if (appointmentId) {
    const visit = await verticalPosService.getOrder({ ...branch, orderId: appointmentId });
    if (!visit?.isOpen) throw new UserActionError('This visit is no longer open.');
    if (visit.lines.every(({ status, paidBy }) => status === 'cancelled' || paidBy)) {
      throw new UserActionError('This visit is paid already.');
    }
    cart.resumeOperationalOrder(visit);
    return;
  }
  const items = await getLocalProductsByIds(branch, serviceIds);
  for (const id of serviceIds) {
    const item = items.find((each) => each.id === id);
    if (item) cart.addProduct(toPosProductShell(item, undefined));
  }
  if (patientId) cart.setCustomer({ id: patientId, customerName: patientName });
}

/** The visit of today for which a patient has yet to pay what is in the cart. */
export async function unpaidVisitWith(
  { patientId, ...branch }: BranchScope & { patientId: string },
  cart: readonly CartLine[],
): Promise<OperationalOrder | undefined> {
  const today = philippineBusinessDate();
  const visits = await orders.find(branch, {
    where: "customer_id = ? AND kind = 'clinic' AND balance > 0 AND due_at >= ? AND due_at <= ?",
    params: [patientId, today, `${today}T99`],
    order: 'due_at',
  });
  const services = new Set(cart.filter(isService).map(({ productId }) => productId));
  return visits
    .map(operationalOrderOf)
    .find(({ lines }) =>
      lines.some(
        ({ status, paidBy, productId }) => status !== 'cancelled' && !paidBy && services.has(productId),
      ),
    );
}

/** Charges a visit in place of the same services by themselves. What else is in the cart is bought with it. */
export function chargeVisit(cart: PosCart, visit: OperationalOrder): void {
  const { cart: lines, discount } = cart.view();
  const booked = new Set(visit.lines.map(({ productId }) => productId));
  cart.resumeOperationalOrder(
    visit,
    lines.filter(({ productId }) => !booked.has(productId)),
  );
  if (discount) cart.setDiscount(discount);
}
