import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { approveMeal } from '@/apps/korvel/services/settings/approveByPin';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';

// A meal on somebody's pay is their money: they say so with their PIN, or a manager does.

/** A consent holds as long as it takes to ring up what they have chosen. */
const HOLDS_MS = 15 * 60_000;

interface Consent {
  at: number;
  /** Whose PIN it was: the employee's, or the branch's. */
  holder: string;
  /** The key of the meal for which it was given: the next one needs another. */
  settlementKey?: string;
}
const consents = new Map<string, Consent>();

export const noteMealConsent = (employeeId: string, holder: string): unknown =>
  consents.set(employeeId, { at: Date.now(), holder });

/** Whether somebody does the payroll: they need nobody's leave. */
export const doesPayroll = (): Promise<boolean> =>
  requireRight('payroll.manage').then(
    () => true,
    () => false,
  );

/** Refuses to charge somebody who has not agreed. The cloud hears of the PIN too. */
export async function requireMealConsent(
  branch: Pick<BranchScope, 'branchId'>,
  { id: employeeId, fullName: name }: { id: string; fullName: string },
  settlementKey: string,
): Promise<void> {
  const consent = consents.get(employeeId);
  if (consent && Date.now() - consent.at < HOLDS_MS) {
    consent.settlementKey ??= settlementKey;
    if (consent.settlementKey === settlementKey) {
      void approveMeal(branch, { employeeId, settlementKey, holder: consent.holder });
      return;
    }
  }
  if (await doesPayroll()) return;
  throw new UserActionError(
    fillText('Ask {name} for their PIN first: the meal goes on their pay.', { name }),
  );
}
