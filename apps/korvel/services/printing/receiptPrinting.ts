import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import type { PrintScope } from './printerSettings';

export interface PrintResult {
  printed: boolean;
  drawerOpened: boolean;
  mode: 'android_native' | 'browser';
  /** Why not, for the person at the counter. */
  message?: string;
}

/**
 * Prints the receipt of a sale once more. The drawer stays shut.
 *
 * Stand-in: no printer can be paired yet.
 */
export const reprintReceiptAsync = async (
  _sale: SaleTransaction,
  _scope?: PrintScope,
): Promise<PrintResult> => ({
  printed: false,
  drawerOpened: false,
  mode: 'android_native',
  message: 'Printing is not available yet.',
});
