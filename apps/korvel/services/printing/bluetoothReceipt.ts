import {
  normalizeReceiptFields,
  type PaperWidth,
  type ReceiptFields,
  type ReceiptLayout,
} from '@/apps/korvel/offline/printing/receiptTemplate';
import { ownPicture } from '@/platform/cloud/ownPicture';
import { printedLogo } from './printedLogo';
import type { BluetoothPrinter } from './printingStores';
import { buildBluetoothReceiptText, type ReceiptPrintProfile } from './receiptText';
import type { ReceiptSale } from './saleReceipt';
import { type PrinterJob, printBluetoothRaw } from './thermal/bluetoothPrinter';
import { joinBytes } from './thermal/bytes';
import { encodeEscPosText } from './thermal/escPos';

export interface ReceiptPrintOptions {
  /** Opens the drawer with the print, ahead of the paper. */
  openDrawer: boolean;
  width: PaperWidth;
  profile: ReceiptPrintProfile;
  fields?: ReceiptFields;
  layout?: ReceiptLayout;
}

/** The picture on top of the receipt. A name that was drawn as a logo prints as text. */
export function logoOf({ logoUrl }: ReceiptPrintProfile, fields?: ReceiptFields): string | undefined {
  const { headerSection, logo } = normalizeReceiptFields(fields);
  return headerSection && logo && !logoUrl?.startsWith('data:image/svg') ? ownPicture(logoUrl) : undefined;
}

/** Prints when the jobs before it are done, and lets none between these receipts. */
export async function printBluetoothReceipts(
  sales: readonly ReceiptSale[],
  { width, profile, fields, layout, openDrawer, onDrawerOpened }: ReceiptPrintOptions & PrinterJob,
): Promise<BluetoothPrinter> {
  const logo = (await printedLogo(logoOf(profile, fields), width)) ?? [];
  const papers = sales.flatMap((sale) => {
    const text = buildBluetoothReceiptText(sale, width, profile, fields, layout);
    return [logo, encodeEscPosText(text, { cut: true, tailingLine: true })];
  });
  return printBluetoothRaw(joinBytes(papers), { opensDrawer: openDrawer, onDrawerOpened });
}
