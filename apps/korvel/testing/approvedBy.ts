import type { Approval } from '@/apps/korvel/services/sales/rules/whoMayVoid';

/** As if `whoMayVoid` had been asked. */
export const approvedBy = (by: string) => ({ by }) as Approval;
