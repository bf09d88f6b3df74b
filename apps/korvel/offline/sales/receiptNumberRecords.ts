import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { fnv1a } from '@/platform/values/fnv1a';
import { salesLedger } from './salesLedger';

interface ReceiptCounter extends BusinessRecord {
  last: number;
}

/** The last number of each day, by day and device code. Its owner is the device: its businesses share the numbers. */
const counters = declareRecords<ReceiptCounter>({
  name: 'receipt_counters',
  domains: [],
  survivesReset: true,
});
const device = { businessId: 'device' };

/** Six letters and digits that are the same as long as the installation lasts. */
const deviceCodeOf = (deviceId: string): string =>
  fnv1a(deviceId).toString(36).toUpperCase().padStart(6, '0').slice(-6);

/**
 * Sales for practice take no number of a real receipt: each would be missing there, as if somebody had hidden
 * a sale.
 */
export const PRACTICE_CODE = 'SAMPLE';

/** Answers the day by the calendar on the counter's wall. */
function localDay(now = new Date()): string {
  const [year, month, day] = [now.getFullYear(), now.getMonth() + 1, now.getDate()];
  return `${year}${String(month).padStart(2, '0')}${String(day).padStart(2, '0')}`;
}

/** The letters before each receipt number, as they stand on paper. */
export const normalizeReceiptPrefix = (prefix: string | undefined): string =>
  (prefix ?? '')
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, 12) || 'RCP';

export interface SaleNumbers {
  transactionNumber: string;
  receiptNumber: string;
}

/** The next numbers of this device today, stored with whatever the transaction stores: none is given twice. */
export async function takeSaleNumbers(
  prefix: string | undefined,
  businessId: string,
  together: Together,
): Promise<SaleNumbers> {
  const isSample = isPractice(businessId);
  const owner = isSample ? { businessId } : device;
  const series = `${localDay()}-${isSample ? PRACTICE_CODE : deviceCodeOf(await getOrCreateDeviceId())}`;
  const counter = await counters.get(owner, series, together);
  // A restored device may remember less than what stands on its sales.
  const [sold] = await salesLedger.select<{ last: number | null }>(
    'max(place) AS last',
    { businessId },
    { where: 'series = ?', params: [series] },
    together,
  );
  const last = Math.max(counter?.last ?? 0, sold?.last ?? 0) + 1;
  await counters.save([{ ...owner, id: series, updatedAt: '', last }], together);
  const number = `${series}-${String(last).padStart(4, '0')}`;
  return { transactionNumber: `TX-${number}`, receiptNumber: `${normalizeReceiptPrefix(prefix)}-${number}` };
}
