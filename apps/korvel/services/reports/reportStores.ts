import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';

/** The outcome of the last report. Whoever sends writes it, and the settings never touch it. */
export interface LastSend {
  periodEnd?: string;
  sentAt?: string;
  error?: string;
}

/** The last reports of a business without a cloud. */
export const ownSends = createJsonStoreFamily<LastSend>({
  prefix: 'korvel.weekly-report.sent.v1:',
  keyOf: (businessId, branchId) => `korvel.weekly-report.sent.v1:${businessId}:${branchId}`,
  defaults: () => ({}),
});
