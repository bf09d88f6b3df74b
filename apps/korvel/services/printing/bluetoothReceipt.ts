import type {
  PaperWidth,
  ReceiptFields,
  ReceiptLayout,
} from '@/apps/korvel/offline/printing/receiptTemplate';
import { buildBluetoothReceiptText, type ReceiptPrintProfile, type ReceiptSale } from './receiptText';
import { type BluetoothPrinter, type PrinterJob, printBluetoothText } from './thermal/bluetoothPrinter';

export interface ReceiptPrintOptions {
  /** With the print, ahead of the paper. */
  openDrawer: boolean;
  width: PaperWidth;
  profile: ReceiptPrintProfile;
  fields?: ReceiptFields;
  layout?: ReceiptLayout;
}

/** Prints when the jobs before it are done. */
export async function printBluetoothReceipt(
  sale: ReceiptSale,
  { width, profile, fields, layout, openDrawer, onDrawerOpened }: ReceiptPrintOptions & PrinterJob,
): Promise<BluetoothPrinter> {
  const text = buildBluetoothReceiptText(sale, width, profile, fields, layout);
  return printBluetoothText(text, { opensDrawer: openDrawer, onDrawerOpened });
}
