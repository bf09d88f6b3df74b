import { useEffect, useEffectEvent } from 'react';
import { watchMembership } from '@/apps/korvel/services/session/membershipWatch';
import { useKorvelAccess } from './KorvelAccessProvider';

/** Draws nothing: keeps the sign-in in step with what the business says of it. Mounted once, inside the gate. */
export function MembershipHost() {
  const access = useKorvelAccess();
  const session = access?.session;
  const { userId, businessId, role } = session ?? {};
  const leave = useEffectEvent(() => access?.refreshAccess());
  const watch = useEffectEvent(() => (session ? watchMembership(session, leave) : undefined));

  useEffect(() => {
    if (userId && businessId && role) return watch();
  }, [userId, businessId, role]);

  return null;
}
