import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { philippineBusinessDate } from '@/platform/values/businessDate';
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
const PRACTICE_CODE = 'SAMPLE';

/** The numbers of one device on one business day, as sums and reports know that day: "20260814-4F7K2Q". */
const seriesOf = (deviceCode: string, soldAt?: string): string =>
  `${philippineBusinessDate(soldAt).replaceAll('-', '')}-${deviceCode}`;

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

function numbersIn(series: string, place: number, prefix?: string): SaleNumbers {
  const number = `${series}-${String(place).padStart(4, '0')}`;
  return { transactionNumber: `TX-${number}`, receiptNumber: `${normalizeReceiptPrefix(prefix)}-${number}` };
}

/** The numbers of a sale that a practice shop begins with, made at that time. */
export const practiceNumbers = (soldAt: string, place: number): SaleNumbers =>
  numbersIn(seriesOf(PRACTICE_CODE, soldAt), place);

/** The next numbers of this device today, stored with whatever the transaction stores: none is given twice. */
export async function takeSaleNumbers(
  prefix: string | undefined,
  businessId: string,
  together: Together,
): Promise<SaleNumbers> {
  const isSample = isPractice(businessId);
  const owner = isSample ? { businessId } : device;
  const series = seriesOf(isSample ? PRACTICE_CODE : deviceCodeOf(await getOrCreateDeviceId()));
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
  return numbersIn(series, last, prefix);
}
