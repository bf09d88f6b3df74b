import { useEffect } from 'react';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { runAfterInteractions } from '@/platform/app/background';

/** Draws nothing: after an update, brings paid leave to where it is kept now, with whoever may. The next start tries again. */
export function EarlierLeaveHost() {
  const { businessId } = useVerifiedKorvelSession() ?? {};
  // A till needs none of what this brings along.
  const mayChange = useCan('payroll.edit');
  useEffect(() => {
    if (!businessId || !mayChange) return;
    return runAfterInteractions(() =>
      import('@/apps/korvel/services/attendance/earlierLeave')
        .then(({ keepEarlierLeave }) => keepEarlierLeave(businessId))
        .catch(() => undefined),
    );
  }, [businessId, mayChange]);
  return null;
}
