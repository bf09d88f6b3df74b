import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';

// A meal on somebody's pay is their money: they say so with their PIN, or a manager does.

/** As long as it takes to ring up what they have chosen. */
const HOLDS_MS = 15 * 60_000;
const agreedAt = new Map<string, number>();

export const noteMealConsent = (employeeId: string): unknown => agreedAt.set(employeeId, Date.now());

/** Whoever does the payroll needs nobody's leave. */
export const doesPayroll = (): Promise<boolean> =>
  requireRight('payroll.manage').then(
    () => true,
    () => false,
  );

/** Refuses to charge somebody who has not agreed. */
export async function requireMealConsent(employeeId: string, name: string): Promise<void> {
  if (Date.now() - (agreedAt.get(employeeId) ?? Number.NEGATIVE_INFINITY) < HOLDS_MS) return;
  if (await doesPayroll()) return;
  throw new UserActionError(
    fillText('Ask {name} for their PIN first: the meal goes on their pay.', { name }),
  );
}
