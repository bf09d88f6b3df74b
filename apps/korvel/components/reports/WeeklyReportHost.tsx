import { useEffect } from 'react';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { ownsBusiness } from '@/apps/korvel/offline/session/roles';
import { appState } from '@/platform/app/appState';
import { runAfterInteractions } from '@/platform/app/background';

const EVERY_MS = 10 * 60_000;

/** Brings the mail and its account: the first screens open without them. */
const loadMail = () => import('@/apps/korvel/services/reports/weeklyReportEmailService');

/** Draws nothing: sends the weekly report by the mail account of an owner who works here, once its hour has come. */
export function WeeklyReportHost() {
  const { role, businessId, branchId } = useVerifiedKorvelSession() ?? {};
  useEffect(() => {
    if (!businessId || !branchId || !ownsBusiness(role)) return;
    const look = () =>
      runAfterInteractions(() =>
        loadMail()
          .then(({ weeklyReportEmailService }) =>
            weeklyReportEmailService.sendIfDue({ businessId, branchId }),
          )
          // A report that was not sent is due again at the next look.
          .catch(() => undefined),
      );
    let cancel = look();
    const again = () => {
      cancel();
      cancel = look();
    };
    const repeating = setInterval(again, EVERY_MS);
    const stopListening = appState.subscribe((state) => {
      if (state === 'active') again();
    });
    return () => {
      cancel();
      clearInterval(repeating);
      stopListening();
    };
  }, [role, businessId, branchId]);
  return null;
}
