import { useState } from 'react';
import { View } from 'react-native';
import { Outcome } from '@/apps/korvel/components/settings/SettingRows';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { readableGoogleConnectionError } from '@/apps/korvel/services/printing/google/googleAccount';
import { isGDriveConfigured } from '@/apps/korvel/services/printing/google/googleAuthorization';
import { plenboGoogleDriveAuth } from '@/apps/korvel/services/quotations/drive/plenboGoogleDriveAuth';
import { uploadWaitingPapers } from '@/apps/korvel/services/quotations/drive/uploadWaitingPapers';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useAction } from '@/ui/useAction';

/** Which account gets the copies of the papers. */
export function DriveCard() {
  const [failure, setFailure] = useState('');
  const { value, again } = useLoaded({
    of: 'drive',
    load: async () => ({
      isConnected: await plenboGoogleDriveAuth.connected(),
      email: await plenboGoogleDriveAuth.connectedEmail(),
    }),
  });
  const { action, act } = useAction<'connect' | 'leave'>((error) =>
    setFailure(readableGoogleConnectionError(error)),
  );
  const isConfigured = isGDriveConfigured();
  const connect = () =>
    act('connect', async () => {
      setFailure('');
      await plenboGoogleDriveAuth.begin('/korvel/settings?tab=Papers');
      again();
      uploadWaitingPapers().catch(() => undefined);
    });
  const leave = () =>
    act('leave', async () => {
      setFailure('');
      await plenboGoogleDriveAuth.disconnect();
      again();
    });
  return (
    <KitSectionCard
      title="Google Drive"
      subtitle="Each PDF is copied to the folder “Plenbo Documents”. Without an account of their own, papers go where your backups go."
    >
      <View style={atoms.gapMd}>
        <AppText>
          {!isConfigured
            ? 'Google Drive is not configured for this build.'
            : !value?.isConnected
              ? 'Not connected. Your PDFs stay on the devices that made them.'
              : value.email
                ? fillText('Connected: {email}', { email: value.email })
                : 'Connected'}
        </AppText>
        {isConfigured ? (
          <View style={atoms.wrap}>
            <KitButton
              compact
              tone="secondary"
              label={value?.isConnected ? 'Choose another account' : 'Connect Google Drive'}
              busy={action === 'connect'}
              onPress={connect}
            />
            {value?.isConnected ? (
              <KitButton compact tone="quiet" label="Disconnect" busy={action === 'leave'} onPress={leave} />
            ) : null}
          </View>
        ) : null}
        <Outcome text={failure} isGood={false} />
      </View>
    </KitSectionCard>
  );
}
