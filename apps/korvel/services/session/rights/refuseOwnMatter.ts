import { asOnFile } from '@/apps/korvel/offline/employees/employeeCache';
import { mayBeSelf } from '@/apps/korvel/offline/employees/employeeRules';
import { getAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import { ownsBusiness } from '@/apps/korvel/offline/session/roles';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { isOwnerHere } from './isOwnerHere';

type File = Parameters<typeof mayBeSelf>[1];

/**
 * Answers why somebody else has to decide about this employee: `ownMatter` where it may be whoever stands here. Only an owner has nobody
 * above them. In Cashier View the session is the owner's, and the till knows who stands there once they have proved it.
 */
export async function refuseOwnMatter(
  session: KorvelSession,
  employee: File,
  ownMatter: string,
  together?: Together,
): Promise<string | undefined> {
  const { role } = session;
  if (role === 'owner' && isOwnerHere(role)) return undefined;
  if (isOwnerHere(role) || !ownsBusiness(role)) {
    return mayBeSelf(await asOnFile(session, together), employee) ? ownMatter : undefined;
  }
  const cashier = await getAssignedPosCashier();
  if (!cashier) return 'Choose your name at the till first: nobody decides about themselves.';
  return cashier.employeeId === employee.id ? ownMatter : undefined;
}
