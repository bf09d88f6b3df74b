import { unitOfDevice } from '@/apps/korvel/offline/devices/posUnit';
import { declareSalePart, nothing } from '@/apps/korvel/offline/sales/salePart';
import { moveVoidedCash, settleHandedOver } from './cashMovements';

/** Sales and refunds name the drawer that they are counted in. A void may be paid out of another one. */
export const drawerSalePart = declareSalePart({
  sold: (sale, together, { insteadOf }) =>
    insteadOf ? settleHandedOver(insteadOf, sale, together) : nothing(),
  voided: async (sale, together) => moveVoidedCash(sale, await unitOfDevice(sale.branchId), together),
  returned: nothing,
});
