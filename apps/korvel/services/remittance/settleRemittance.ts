import type { Remittance } from '@/apps/korvel/offline/cash/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { canBeDecided, refuseOwnDifference, reviewRemittance } from './reviewRemittance';
import { type RemittanceSubmission, submitRemittance } from './submitRemittance';

/**
 * Hands over cash for somebody who decides about hand-overs: they have decided with their own count, and what
 * cannot be approved is not handed over either. If something is missing from their own drawer, the owner
 * hears first, unless it is the owner's.
 */
export const settleRemittance = async (submission: RemittanceSubmission): Promise<Remittance> => {
  const session = await requireRight('remittance.approve');
  return writeTogether(async (together) => {
    const submitted = await submitRemittance(submission, together);
    if (!canBeDecided(submitted) || (await refuseOwnDifference(session, submitted, together)))
      return submitted;
    const decision = 'approve_no_deduction' as const;
    return reviewRemittance(submission.businessId, submitted.id, { decision }, together);
  });
};
