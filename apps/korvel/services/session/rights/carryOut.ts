import type { AuditEntry } from '@/apps/korvel/offline/audit/types';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import { actorOf } from '@/apps/korvel/services/audit/auditLog';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';

type Given = 'actor' | 'source';

export interface Deed<T> {
  /** Any one of several is enough. */
  right: PermissionKey | readonly PermissionKey[];
  work(session: KorvelSession, together: Together): Promise<T>;
  /** The entry for the trail. Undefined where nothing has changed. */
  event(done: T, session: KorvelSession): (Omit<AuditEntry, Given> & Partial<AuditEntry>) | undefined;
}

/**
 * Does what somebody has to answer for: their right is asked, and the work is stored with its entry in the trail. A tab that
 * is closed at that moment leaves both, or neither. Given the transaction of a larger deed, it is part of that.
 */
export async function carryOut<T>({ right, work, event }: Deed<T>, whole?: Together): Promise<T> {
  const session = await requireRight(...[right].flat());
  return within(whole, async (together) => {
    const done = await work(session, together);
    const told = event(done, session);
    const entry = { actor: actorOf(session), source: 'local_offline' as const };
    if (told) await mutationAuditService.record({ ...entry, ...told }, together);
    return done;
  });
}
