import type { Approval } from '@/apps/korvel/services/sales/rules/whoMayVoid';

/** Makes an approval, as if `whoMayVoid` had been asked. */
export const approvedBy = (by: string) => ({ by }) as Approval;
