import { useEffect } from 'react';
import type { PrintScope } from '@/apps/korvel/services/printing/printerSettings';
import { warmPrinterForCheckout } from '@/apps/korvel/services/printing/receiptPrinting';

/** Has the printer connected by the time the first sale is paid. */
export function useWarmPrinter({ businessId, branchId, businessVertical }: PrintScope): void {
  useEffect(() => {
    warmPrinterForCheckout({ businessId, branchId, businessVertical }).catch(() => undefined);
  }, [businessId, branchId, businessVertical]);
}
