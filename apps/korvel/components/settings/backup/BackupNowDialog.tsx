/*
 * Runs a backup from a dialog and shows how it goes. A press starts a run through `useAction`; the
 * run feeds `progress` while it works and leaves an `outcome` when it ends. Those two states
 * decide both the body and the footer: progress comes first, then the outcome, and with neither
 * the dialog shows what is waiting. An offline outcome swaps the main button for a backup on this
 * device, and a successful one turns it into a button that closes.
 */
import { useState, useSyncExternalStore } from 'react';
import { View } from 'react-native';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useIsAlone } from '@/apps/korvel/components/sync/useIsAlone';
import { backUpNow, readableSyncError, type SyncPillOutcome } from '@/apps/korvel/services/backup/backupNow';
import { type BackupProgress, createBackup } from '@/apps/korvel/services/backup/createBackup';
import { isCloudKorvelSession } from '@/apps/korvel/services/cloud/cloudSession';
import { operationalSyncCoordinator } from '@/apps/korvel/services/sync/operationalSyncCoordinator';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';
import { BackupProgressPanel } from './BackupProgressPanel';
import { RecordCounts } from './RecordCounts';

/**
 * The tab name is percent-encoded: a bare `&` in it would end the `tab` value after 'Backup '.
 */
const BACKUPS = '/korvel/settings?tab=Backup%20%26%20Restore';

/** Shows what waits for the cloud, and backs up everything in one press, from wherever somebody works. */
export default function BackupNowDialog({ onClose }: { onClose: () => void }) {
  const session = useVerifiedKorvelSession();
  const isAlone = useIsAlone();
  // Also hides the footer while it is set, so no button can be pressed in the middle of a reported
  // run.
  const [progress, setProgress] = useState<BackupProgress>();
  const [outcome, setOutcome] = useState<SyncPillOutcome>();
  // An error becomes an outcome like the others, so it is shown in the body and the main button
  // offers the backup again.
  const { action, act } = useAction<'all' | 'here'>((error) =>
    setOutcome({ kind: 'error', message: readableSyncError(error) }),
  );
  const run = (name: 'all' | 'here', work: () => Promise<SyncPillOutcome>) =>
    act(name, async () => {
      // Takes away the result of the run before, which would otherwise stand there until the first
      // progress arrives.
      setOutcome(undefined);
      // Progress is cleared on failure as well as on success. If it stayed, its panel would cover
      // the outcome and the footer would not come back.
      setOutcome(await work().finally(() => setProgress(undefined)));
    });

  // Does nothing without a session, as `backUpNow` needs one.
  const backUp = () => session && run('all', () => backUpNow(session, setProgress));
  const backUpHere = () =>
    run('here', async () => {
      // `createBackup` gives only the backup itself, so the outcome around it is put together
      // here. Destination 'device' makes the body say where the backup was saved, and
      // `accountSynced: false` leaves out the sentence about the online account.
      const backup = await createBackup({ localOnly: true, onProgress: setProgress });
      return { kind: 'success', backup, destination: 'device', accountSynced: false, warnings: [] };
    });
  const openBackups = () => {
    // The dialog is told to close before the route changes, so that it doesn't stay over the
    // backups screen.
    onClose();
    void pushRoute(BACKUPS);
  };

  return (
    <KeyboardSafeFormModal
      visible
      alwaysFloating
      centered
      maxWidth={480}
      preferredHeight="content"
      title="Sync and backup"
      onClose={onClose}
      footer={
        progress ? undefined : (
          <View style={[atoms.rowMd, atoms.grow]}>
            <KitButton tone="secondary" label="Backups" onPress={openBackups} style={atoms.grow} />
            {outcome?.kind === 'offline' ? (
              <KitButton
                label="Back up on this device"
                busy={action !== null}
                onPress={() => void backUpHere()}
                style={atoms.grow}
              />
            ) : (
              <KitButton
                label={outcome?.kind === 'success' ? 'Done' : 'Back Up Now'}
                busy={action !== null}
                onPress={() => (outcome?.kind === 'success' ? onClose() : void backUp())}
                style={atoms.grow}
              />
            )}
          </View>
        )
      }
    >
      {progress ? (
        <BackupProgressPanel message={progress.message} percent={progress.percent} />
      ) : outcome ? (
        <Outcome outcome={outcome} />
      ) : (
        <Waiting isInCloud={isCloudKorvelSession(session) && !isAlone} />
      )}
    </KeyboardSafeFormModal>
  );
}

function Waiting({ isInCloud }: { isInCloud: boolean }) {
  const { subscribe, getState } = operationalSyncCoordinator;
  // Both functions were taken off the coordinator and are called without it, so they must not rely
  // on `this`. The third argument is the snapshot React uses when it renders on a server.
  const { pending } = useSyncExternalStore(subscribe, getState, getState);
  return (
    <View style={atoms.gapSm}>
      {isInCloud ? (
        <AppText style={atoms.semibold}>
          {pending === 0
            ? 'Nothing waits for the cloud.'
            : fillText('{count} updates wait for the cloud. They are saved on this device.', {
                count: pending,
              })}
        </AppText>
      ) : null}
      <AppText muted>A backup keeps everything of your business as it is now.</AppText>
    </View>
  );
}

function Outcome({ outcome }: { outcome: SyncPillOutcome }) {
  if (outcome.kind === 'offline') {
    return (
      <View style={atoms.gapSm}>
        <AppText style={atoms.semibold}>This device is offline.</AppText>
        <AppText muted>You can back up on this device now, and send it once you are connected.</AppText>
      </View>
    );
  }
  if (outcome.kind === 'error') return <AppText role="alert">{outcome.message}</AppText>;
  // Offline and error have returned by now, so only a success is left, and only that kind carries
  // a backup. For destination 'device' the backup's own `offlineMessage` is shown, or the general
  // sentence where it has none.
  const { backup, destination, accountSynced, warnings } = outcome;
  return (
    <View style={atoms.gapMd}>
      <AppText aria-live="polite" style={atoms.semibold}>
        {destination === 'drive'
          ? 'Backup complete and verified in Google Drive.'
          : (backup.offlineMessage ?? 'Backup saved on this device.')}
      </AppText>
      {accountSynced ? <AppText muted>Your business is in your online account now.</AppText> : null}
      {warnings.map((warning) => (
        <AppText key={warning} style={{ color: '#9A5200' }}>
          {warning}
        </AppText>
      ))}
      <RecordCounts counts={backup.recordCounts} />
    </View>
  );
}
