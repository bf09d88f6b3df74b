import { useEffect } from 'react';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { runAfterInteractions } from '@/platform/app/background';

/** Draws nothing: after an update, brings paid leave to where it is kept now, with whoever may. The next start tries again. */
export function EarlierLeaveHost() {
  const { role, businessId, branchId } = useVerifiedKorvelSession() ?? {};
  useEffect(() => {
    if (!businessId || !branchId || !role) return;
    return runAfterInteractions(() =>
      import('@/apps/korvel/services/attendance/earlierLeave')
        .then(({ keepEarlierLeave }) => keepEarlierLeave(businessId))
        .catch(() => undefined),
    );
  }, [role, businessId, branchId]);
  return null;
}
