import { getLocalProductsByIds } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { toPosProductShell } from '@/apps/korvel/services/pos/posCatalog';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';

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
