import { InstallCard } from '@/apps/korvel/components/shell/banners/InstallCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { isTillGone } from '@/apps/korvel/services/session/till/tillSignIn';
import { AppText } from '@/ui/AppText';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';

/**
 * Asks to connect the phone anew. No answer may mean no network, or that the cloud knows this phone no more:
 * only then is there anything to do.
 */
export function ReconnectNotice({ session, isCutOff }: { session: KorvelSession; isCutOff: boolean }) {
  const { businessId, branchId, userId } = session;
  const { value: isGone } = useLoaded({
    of: isCutOff ? { businessId, branchId, userId } : undefined,
    load: () => isTillGone(session),
  });
  if (!isCutOff || !isGone) return null;
  return (
    <KitSectionCard title="Reconnect this monitoring phone once">
      <AppText role="status">
        Create a new Monitor Phone QR on the owner device, then scan and approve it. The updated connection
        will securely retain every branch and reopen live data from the Home Screen.
      </AppText>
    </KitSectionCard>
  );
}

/**
 * Offers to install the page: in a browser's tab it is soon lost among others, from the home screen it opens
 * like an app.
 */
export const InstallMonitor = () => (
  <InstallCard
    title="Save Owner Monitor to Home Screen"
    appName="Korvel Owner Monitor"
    installed={
      <KitSectionCard title="Owner Monitor is installed">
        <AppText muted>
          Open Korvel Owner Monitor from the Home Screen to return directly to this read-only live dashboard.
        </AppText>
      </KitSectionCard>
    }
  />
);
