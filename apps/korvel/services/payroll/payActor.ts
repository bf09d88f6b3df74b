import { asOnFile } from '@/apps/korvel/offline/employees/employeeCache';
import { mayBeSelf } from '@/apps/korvel/offline/employees/employeeRules';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { OwnAccountNeeded, requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';

/** Answers the session of whoever acts, if they hold one of these rights. `refusal` is the sentence that they read without. */
export async function requirePayRight(refusal: string, ...rights: PermissionKey[]): Promise<KorvelSession> {
  try {
    return await asOnFile(await requireRight(...rights, 'payroll.manage'));
  } catch (error) {
    const isOfRole = error instanceof UserActionError && !(error instanceof OwnAccountNeeded);
    throw isOfRole ? new UserActionError(refusal) : error;
  }
}

export const OWN_PAY = 'Somebody else has to change your own pay.';

/**
 * Answers whether this is the caller's own pay, which somebody above them decides about. Only an owner has
 * nobody above them.
 */
export const isOwnPay = (session: KorvelSession, employee: Employee | undefined): boolean =>
  session.role !== 'owner' && employee !== undefined && mayBeSelf(session, employee);

export function refuseOwnPay(session: KorvelSession, employee: Employee | undefined): void {
  if (isOwnPay(session, employee)) throw new UserActionError(OWN_PAY);
}
