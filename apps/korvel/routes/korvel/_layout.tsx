import { useEffect } from 'react';
import { Dimensions } from 'react-native';
import { GuidedWalkthroughProvider } from '@/apps/korvel/components/learning/walkthrough/GuidedWalkthroughProvider';
import { DueOrdersHost } from '@/apps/korvel/components/orders/DueOrdersHost';
import { WeeklyReportHost } from '@/apps/korvel/components/reports/WeeklyReportHost';
import { KorvelAccessProvider } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { MembershipHost } from '@/apps/korvel/components/session/MembershipHost';
import { BackupHost } from '@/apps/korvel/components/settings/backup/BackupHost';
import { OwnersDeedHost } from '@/apps/korvel/components/settings/OwnersDeedHost';
import { ApkUpdateCoordinator } from '@/apps/korvel/components/shell/banners/ApkUpdateCoordinator';
import { KorvelRuntimeGuard } from '@/apps/korvel/components/shell/recovery/KorvelRuntimeGuard';
import { KorvelPersistentShellHost } from '@/apps/korvel/components/shell/root/KorvelPersistentShellHost';
import { KorvelRouteScene } from '@/apps/korvel/components/shell/root/KorvelRouteScene';
import { KorvelTileTransitionHost } from '@/apps/korvel/components/shell/root/tileTransition';
import { WebVerticalBranding } from '@/apps/korvel/components/shell/root/WebVerticalBranding';
import { EarlierRecordsHost } from '@/apps/korvel/components/sync/EarlierRecordsHost';
import { SyncHost } from '@/apps/korvel/components/sync/SyncHost';
import { BusinessWorkspaceProvider } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { readForStart } from '@/apps/korvel/services/navigation/startReads';
import { orientationPreferenceService } from '@/apps/korvel/services/shell/orientationPreferenceService';
import { DialogHost } from '@/ui/DialogHost';

readForStart();

/** Phones stay upright. A tablet on a counter's stand turns as it stands: lying, it has the cart beside the shelf. */
function isPhone(): boolean {
  const { width, height } = Dimensions.get('screen');
  return Math.min(width, height) < 600;
}

export default function KorvelLayout() {
  useEffect(() => orientationPreferenceService.request(isPhone() ? 'portrait' : 'free'), []);

  return (
    <KorvelAccessProvider>
      <BusinessWorkspaceProvider>
        <GuidedWalkthroughProvider>
          <WebVerticalBranding />
          <SyncHost />
          <MembershipHost />
          <DueOrdersHost />
          <BackupHost />
          <OwnersDeedHost />
          <WeeklyReportHost />
          <EarlierRecordsHost />
          <ApkUpdateCoordinator />
          <KorvelPersistentShellHost>
            <KorvelRouteScene />
          </KorvelPersistentShellHost>
          <KorvelTileTransitionHost />
          <KorvelRuntimeGuard />
          <DialogHost isInside />
        </GuidedWalkthroughProvider>
      </BusinessWorkspaceProvider>
    </KorvelAccessProvider>
  );
}
