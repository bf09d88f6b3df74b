import { useEffect, useEffectEvent } from 'react';
import { type EndedStanding, watchMembership } from '@/apps/korvel/services/session/accounts/membershipWatch';
import { notify } from '@/platform/device/dialogs';
import { useKorvelAccess } from './KorvelAccessProvider';

const restore = 'Contact the owner or administrator to restore access.';
const notices: Readonly<Record<EndedStanding, readonly [title: string, message: string]>> = {
  suspended: ['Account suspended.', restore],
  terminated: ['Account terminated.', restore],
  old_pin: ['This PIN was changed.', 'Enter the new one, or ask the owner for it.'],
};

async function forgetWages(businessId: string) {
  const { closeDataset } = await import('@/apps/korvel/services/sync/moduleSyncEngine');
  await closeDataset(businessId, 'wages');
}

/** Draws nothing: keeps the sign-in in step with what the business says of it. Mounted once, inside the gate. */
export function MembershipHost() {
  const access = useKorvelAccess();
  const session = access?.session;
  const { userId, businessId, branchId, role } = session ?? {};
  const leave = useEffectEvent((standing: EndedStanding) => {
    // What everybody earns does not go home with somebody who was let go.
    if (businessId) void forgetWages(businessId).catch(() => undefined);
    access?.refreshAccess();
    // A login page in the middle of a sale would look like a fault.
    void notify(...notices[standing]);
  });
  const watch = useEffectEvent(() => (session ? watchMembership(session, leave) : undefined));

  useEffect(() => {
    if (userId && businessId && branchId && role) return watch();
  }, [userId, businessId, branchId, role]);

  return null;
}
