import { useEffect, useEffectEvent } from 'react';
import { type EndedStanding, watchMembership } from '@/apps/korvel/services/session/membershipWatch';
import { notify } from '@/platform/dialogs';
import { useKorvelAccess } from './KorvelAccessProvider';

const titles: Readonly<Record<EndedStanding, string>> = {
  suspended: 'Account suspended.',
  terminated: 'Account terminated.',
};

/** Draws nothing: keeps the sign-in in step with what the business says of it. Mounted once, inside the gate. */
export function MembershipHost() {
  const access = useKorvelAccess();
  const session = access?.session;
  const { userId, businessId, role } = session ?? {};
  const leave = useEffectEvent((standing: EndedStanding) => {
    access?.refreshAccess();
    // A login page in the middle of a sale would look like a fault.
    void notify(titles[standing], 'Contact the owner or administrator to restore access.');
  });
  const watch = useEffectEvent(() => (session ? watchMembership(session, leave) : undefined));

  useEffect(() => {
    if (userId && businessId && role) return watch();
  }, [userId, businessId, role]);

  return null;
}
