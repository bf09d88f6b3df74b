import { advanceOrderOf } from '@/apps/korvel/services/orders/advanceOrder';
import { cateringBookingOf } from '@/apps/korvel/services/orders/cateringBooking';
import type { RowOfOrder } from '@/apps/korvel/services/orders/rows/orderRow';
import { getPrinterSettings } from '@/apps/korvel/services/printing/printerSettings';
import { columnsOf } from '@/apps/korvel/services/printing/thermal/thermalText';
import { printAdvanceOrderThermal } from './advanceOrderPapers';
import { printCateringBillingThermal } from './cateringStatement';

/**
 * Prints a slip for whoever ordered ahead: what was agreed and what is left to pay, on the paper that the
 * branch's printer has.
 */
export async function printBookedSlip({
  raw: order,
  source,
}: Pick<RowOfOrder, 'raw' | 'source'>): Promise<void> {
  const { receiptWidth } = await getPrinterSettings(order);
  const columns = columnsOf(receiptWidth);
  if (source === 'catering') await printCateringBillingThermal(cateringBookingOf(order), columns);
  else await printAdvanceOrderThermal(advanceOrderOf(order), columns);
}
