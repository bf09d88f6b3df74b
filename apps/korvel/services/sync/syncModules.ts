export const BUSINESS_SYNC_MODULES = [
  'retail',
  'cafe',
  'resto',
  'hardware',
  'fitness',
  'clinic',
  'laundry',
  'duvozoz',
] as const;

export type SyncModuleKey = (typeof BUSINESS_SYNC_MODULES)[number];
