import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';

/** A receipt that this device has taken back before it had heard of the order that was paid. */
export interface EarlyTakeBack extends BusinessRecord {
  branchId: string;
  saleId: string;
  /** Absent: it was voided. */
  refundId?: string;
}

export const earlyTakeBacks = declareRecords<EarlyTakeBack>({
  name: 'early_take_backs',
  domains: ['operations'],
});
