import CloudUpload from 'lucide-react-native/icons/cloud-upload';
import Eraser from 'lucide-react-native/icons/eraser';
import FileDown from 'lucide-react-native/icons/file-down';
import History from 'lucide-react-native/icons/history';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { countedKinds } from '@/apps/korvel/components/settings/backup/RecordCounts';
import { Outcome } from '@/apps/korvel/components/settings/SettingRows';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { sizeText, timeText } from '@/apps/korvel/screens/files/fileTexts';
import { readableSyncError } from '@/apps/korvel/services/backup/backupNow';
import type { BackupRegistryRecord } from '@/apps/korvel/services/backup/backupRegistry';
import { clearTemporaryStorage } from '@/apps/korvel/services/backup/clearTemporaryStorage';
import {
  type BackupProgress,
  createBackup,
  retryAllFailedSyncs,
  saveBackupFile,
} from '@/apps/korvel/services/backup/createBackup';
import { connectGoogleDrive, revokeGDriveAccess } from '@/apps/korvel/services/printing/google/googleAccount';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { confirm, notify } from '@/platform/device/dialogs';
import { fillText, joined } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip, type KitStatusTone } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { ActionRow, RowCard } from './backup/ActionRow';
import { RestoreFlow } from './backup/RestoreFlow';
import { StatusCard } from './backup/StatusCard';
import { Steps } from './backup/Steps';
import { type BackupAct, safetyOf } from './backup/safety';
import { type KnownBackups, useBackups } from './backup/useBackups';
import { SettingsPage } from './SettingsPage';

const HERE = '/korvel/settings?tab=Backup%20%26%20Restore';
const SHOWN = 5;
type Look = readonly [label: string, tone: KitStatusTone];
const SAVED: Look = ['Saved as a file', 'success'];
const HERE_ALONE: Look = ['On this device', 'neutral'];

type Act = BackupAct | 'retry' | 'disconnect' | 'clear';

export function BackupTab() {
  const { businessId } = useBusinessWorkspace();
  const { value: known, again } = useBackups(businessId);
  const [isRestoring, setRestoring] = useState(false);
  if (!known) {
    return (
      <SettingsPage>
        <LoadingSpinner />
      </SettingsPage>
    );
  }
  const close = () => {
    setRestoring(false);
    again();
  };
  return (
    <SettingsPage>
      <View style={styles.column}>
        {isRestoring ? (
          <RestoreFlow known={known} onClose={close} />
        ) : (
          <Overview known={known} onChanged={again} onRestore={() => setRestoring(true)} />
        )}
      </View>
    </SettingsPage>
  );
}

interface OverviewProps {
  known: KnownBackups;
  onChanged: () => void;
  onRestore: () => void;
}

function Overview({ known, onChanged, onRestore }: OverviewProps) {
  const [progress, setProgress] = useState<BackupProgress>();
  const [outcome, setOutcome] = useState<{ text: string; isGood: boolean }>();
  const { action, act } = useAction<Act>((error) =>
    setOutcome({
      text: error instanceof UserActionError ? error.message : readableSyncError(error),
      isGood: false,
    }),
  );
  const safety = safetyOf(known);
  const waiting = known.readiness.pendingCount;

  const run = (name: Act, work: () => Promise<string | undefined>) => {
    setOutcome(undefined);
    return act(name, async () => {
      try {
        const text = await work();
        if (text) setOutcome({ text, isGood: true });
      } finally {
        setProgress(undefined);
        onChanged();
      }
    });
  };

  const works: Readonly<Record<Act, () => Promise<string | undefined>>> = {
    async backup() {
      const { driveFileName, offlineMessage } = await createBackup({ onProgress: setProgress });
      return driveFileName ? 'Backup complete and verified in Google Drive.' : offlineMessage;
    },
    async file() {
      return (await saveBackupFile(setProgress))
        ? 'Backup file saved. Keep it away from this device.'
        : undefined;
    },
    async login() {
      await pushRoute('/korvel/onboarding?mode=account');
      return undefined;
    },
    async connect() {
      const connection = await connectGoogleDrive({ returnPath: HERE });
      if (!connection.ok) await notify('Could not connect', connection.reason);
      return connection.ok ? 'Google Drive backup is ready.' : undefined;
    },
    async disconnect() {
      const isSure = await confirm({
        title: 'Disconnect Google Drive?',
        message:
          'Your backup files will remain in Google Drive. Offline backup copies will be kept until you reconnect and sync.',
        confirmLabel: 'Disconnect',
        destructive: true,
      });
      if (isSure) await revokeGDriveAccess();
      return undefined;
    },
    async retry() {
      const { synced, failed } = await retryAllFailedSyncs();
      if (failed > 0) {
        throw new UserActionError(
          fillText('{synced} synced, {failed} still failed. Check your connection and try again.', {
            synced,
            failed,
          }),
        );
      }
      return fillText('{count} backups are in Google Drive now.', { count: synced });
    },
    async clear() {
      const count = await clearTemporaryStorage();
      return fillText(
        '{count} rebuildable data items cleared. Sales, inventory, customers, payroll and unsynced work were kept.',
        { count },
      );
    },
  };
  const start = (name: Act) => void run(name, works[name]);
  const busy = action !== null;

  return (
    <>
      <StatusCard
        safety={safety}
        progress={progress && { message: progress.message, percent: progress.percent }}
        busy={busy}
        onAct={start}
      />
      {outcome ? <Outcome {...outcome} /> : null}
      <Steps {...known} />
      <RowCard>
        {safety.act === 'backup' ? null : (
          <ActionRow
            icon={CloudUpload}
            title="Back Up Now"
            text={
              known.drive === 'connected'
                ? 'On this device first, then to Google Drive'
                : known.isOnline
                  ? 'On this device, for when its records break'
                  : 'On this device, for mistakes'
            }
            disabled={busy}
            onPress={() => start('backup')}
          />
        )}
        {safety.act === 'file' ? null : (
          <ActionRow
            icon={FileDown}
            title="Save a backup file"
            text={
              safety.act === 'login' ? 'It opens on this device alone' : 'For a USB stick or another device'
            }
            disabled={busy}
            onPress={() => start('file')}
          />
        )}
        <ActionRow
          icon={History}
          title="Restore"
          text="You see what it holds first"
          disabled={busy}
          onPress={onRestore}
        />
      </RowCard>
      <Records records={known.records} drive={known.drive} />
      {known.drive === 'connected' ? (
        <KitSectionCard title="Google Drive">
          <View style={atoms.gapMd}>
            <AppText style={atoms.semibold}>
              {known.email
                ? fillText('Connected as {email}', { email: known.email })
                : 'Connected to Google Drive'}
            </AppText>
            <AppText muted>
              Backups are saved on this device first, then synced to your Google Drive. Your Google Drive
              storage is used — Korvel does not store or charge for your backups.
            </AppText>
            {waiting > 0 ? (
              <AppText style={{ color: '#9A5200' }}>
                {waiting === 1
                  ? '1 backup pending Drive sync'
                  : fillText('{count} backups pending Drive sync', { count: waiting })}
              </AppText>
            ) : null}
            <View style={atoms.wrap}>
              {waiting > 0 ? (
                <KitButton
                  compact
                  tone="secondary"
                  label="Retry Sync"
                  busy={action === 'retry'}
                  disabled={busy}
                  onPress={() => start('retry')}
                />
              ) : null}
              <KitButton
                compact
                tone="quiet"
                label="Disconnect"
                disabled={busy}
                onPress={() => start('disconnect')}
              />
            </View>
          </View>
        </KitSectionCard>
      ) : null}
      <Restores restores={known.restores} />
      <RowCard>
        <ActionRow
          icon={Eraser}
          title="Clear temporary files"
          text={
            known.freeBytes === null
              ? 'Frees space on this device. No record is removed.'
              : fillText('{size} free on this device. No record is removed.', {
                  size: sizeText(known.freeBytes),
                })
          }
          disabled={busy}
          onPress={() => start('clear')}
        />
      </RowCard>
    </>
  );
}

const STATES: Readonly<Record<BackupRegistryRecord['status'], Look>> = {
  local_pending_drive_sync: ['Pending Drive Sync', 'warning'],
  drive_synced: ['Synced to Drive', 'success'],
  drive_sync_failed: ['Sync Failed', 'danger'],
};

function Records({ records, drive }: Pick<KnownBackups, 'records' | 'drive'>) {
  if (records.length === 0) return null;
  return (
    <KitSectionCard title="Backup History">
      <View style={atoms.gapMd}>
        {records.slice(0, SHOWN).map(({ backupId, createdAt, status, size, savedAt }) => {
          const isSent = status === 'drive_synced';
          const own = savedAt ? SAVED : drive === 'unavailable' ? HERE_ALONE : STATES[status];
          const [label, tone] = isSent ? STATES[status] : own;
          return (
            <View key={backupId} style={atoms.lineMd}>
              <View style={atoms.words}>
                <AppText style={atoms.semibold}>{timeText(createdAt)}</AppText>
                <AppText muted translate={false} variant="caption">
                  {sizeText(size)}
                </AppText>
              </View>
              <KitStatusChip label={label} tone={tone} />
            </View>
          );
        })}
      </View>
    </KitSectionCard>
  );
}

function Restores({ restores }: Pick<KnownBackups, 'restores'>) {
  const say = useVisibleText();
  if (restores.length === 0) return null;
  return (
    <KitSectionCard title="Restore Audit Log">
      <View style={atoms.gapMd}>
        {restores.map(({ id, restoredAt, restoredByEmail, backupFile, appVersion, ...restore }) => (
          <View key={id} style={atoms.lineMd}>
            <View style={atoms.words}>
              <AppText style={atoms.semibold}>{timeText(restoredAt)}</AppText>
              <AppText muted translate={false} numberOfLines={1} variant="caption">
                {joined(restoredByEmail, backupFile, `v${appVersion}`)}
              </AppText>
              <AppText muted translate={false} variant="caption">
                {restore.success
                  ? countedKinds(restore.recordCounts)
                      .map(({ label, count }) => `${say(label)}: ${count}`)
                      .join(' · ') || say('Settings only, no records.')
                  : say(restore.errorMessage ?? 'Restore failed')}
              </AppText>
            </View>
            <KitStatusChip
              label={restore.success ? 'Restored' : 'Failed'}
              tone={restore.success ? 'success' : 'danger'}
            />
          </View>
        ))}
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  column: { gap: spacing.lg, width: '100%', maxWidth: 720, alignSelf: 'center' },
});
