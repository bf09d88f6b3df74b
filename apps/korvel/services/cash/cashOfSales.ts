import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import type { Together } from '@/apps/korvel/offline/store/businessFile';

export interface OpenShift {
  shiftId?: string;
}

/**
 * The shift of the drawer that is open for this till.
 *
 * Stand-in: there is no drawer before the cash screens are here.
 */
export const openShiftOf = async (
  _scope: { businessId: string; branchId: string; posUnitId: string },
  _together: Together,
): Promise<OpenShift | null> => null;

/**
 * Puts the cash of a sale into the drawer, once a sale.
 *
 * Stand-in: there is no drawer before the cash screens are here.
 */
export const addCashOfSale = async (_sale: SaleTransaction, _together: Together): Promise<void> => undefined;
