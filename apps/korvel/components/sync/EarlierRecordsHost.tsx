import { useEffect, useEffectEvent } from 'react';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { runAfterInteractions } from '@/platform/app/background';

/** Does what an update has left to do in a business or a branch, by its id. What fails is tried again at the next start. */
function useUpkeep(placeId: string | false | undefined, keep: (placeId: string) => Promise<unknown>) {
  const keepThere = useEffectEvent(keep);
  useEffect(
    () => (placeId ? runAfterInteractions(() => keepThere(placeId).catch(() => undefined)) : undefined),
    [placeId],
  );
}

/** Draws nothing: after an update, brings what earlier versions have stored to where it is kept now. */
export function EarlierRecordsHost() {
  const { businessId = '', branchId } = useVerifiedKorvelSession() ?? {};
  const mayChangePay = useCan('payroll.edit');
  const { vertical, loading } = useBusinessWorkspace();
  // A till needs none of what this brings along.
  useUpkeep(mayChangePay && businessId, async () => {
    const { keepEarlierLeave } = await import('@/apps/korvel/services/attendance/earlierLeave');
    await keepEarlierLeave(businessId);
  });
  useUpkeep(!loading && vertical.dailyWork === 'gym' && branchId, async (gymId) => {
    const { keepEarlierPlans } = await import('@/apps/korvel/services/fitness/earlierPlans');
    await keepEarlierPlans({ businessId, branchId: gymId });
  });
  return null;
}
