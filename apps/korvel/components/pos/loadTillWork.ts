import type { PrintScope } from '@/apps/korvel/services/printing/printerSettings';
import { laterCode } from '@/platform/page/laterCode';

const load = () => import('./tillWork');

/**
 * Loads code that no till needs before its first payment. It is here when the payment can be seen: see
 * `loadCompletion`.
 */
export const loadTillWork = () => laterCode(load);

/** Has the printer connected by the time the first sale is paid. */
export async function warmPrinter({ businessId, branchId, businessVertical }: PrintScope): Promise<void> {
  const { warmPrinterForCheckout } = await loadTillWork();
  await warmPrinterForCheckout({ businessId, branchId, businessVertical }).catch(() => undefined);
}
