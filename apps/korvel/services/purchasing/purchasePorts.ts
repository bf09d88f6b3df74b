import type { PurchaseOrder } from '@/apps/korvel/offline/purchasing/records';
import type { Together } from '@/apps/korvel/offline/store/businessFile';

// What other parts of the business do once an order moves, in its transaction.

// Stand-in: what an agri-vet branch owes for a delivery is booked with its payables, once it keeps them.
export const oweForDelivery = async (_order: PurchaseOrder, _together: Together): Promise<void> => undefined;
