import Cloud from 'lucide-react-native/icons/cloud';
import FileUp from 'lucide-react-native/icons/file-up';
import History from 'lucide-react-native/icons/history';
import { useState } from 'react';
import { View } from 'react-native';
import { useKorvelAccess } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { BackupProgressPanel } from '@/apps/korvel/components/settings/backup/BackupProgressPanel';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { sizeText, timeText } from '@/apps/korvel/screens/files/fileTexts';
import {
  applyRestore,
  type OpenedBackup,
  openBackupOfDrive,
  openBackupOfFile,
  openDeviceBackup,
  type RestoreChoice,
  whatStaysNewer,
} from '@/apps/korvel/services/backup/applyRestore';
import { isOnDevice } from '@/apps/korvel/services/backup/backupRegistry';
import { type DriveBackupFile, listDriveBackups } from '@/apps/korvel/services/backup/driveStore';
import { restoreFailure } from '@/apps/korvel/services/backup/restoreFailure';
import { clearBusinessProfileCache } from '@/apps/korvel/services/workspace/businessProfile';
import { notify } from '@/platform/device/dialogs';
import { pickLargeFile } from '@/platform/storage/largeFiles';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useAction } from '@/ui/useAction';
import { ActionRow, RowCard } from './ActionRow';
import { RestorePreview } from './RestorePreview';
import type { KnownBackups } from './useBackups';

type Step =
  | { name: 'choose'; files?: readonly DriveBackupFile[] }
  | { name: 'preview'; backup: OpenedBackup; staysNewer: Awaited<ReturnType<typeof whatStaysNewer>> }
  | { name: 'restoring'; percent: number }
  | { name: 'failed'; reason: string };

const NO_LIST = 'Could not retrieve backup files from Google Drive. Check your connection.';

export interface RestoreFlowProps {
  known: KnownBackups;
  onClose: () => void;
}

/** Leads from the choice of a backup to the business as it was. Nothing changes before the last question. */
export function RestoreFlow({ known, onClose }: RestoreFlowProps) {
  const [step, setStep] = useState<Step>({ name: 'choose' });
  const { refreshWorkspace } = useBusinessWorkspace();
  const access = useKorvelAccess();
  const fail = (error: unknown) => setStep({ name: 'failed', reason: restoreFailure(error) });
  const { action, act } = useAction<string>(fail);

  const open = (name: string, find: () => Promise<OpenedBackup | null>) =>
    act(name, async () => {
      const backup = await find();
      if (backup) setStep({ name: 'preview', backup, staysNewer: await whatStaysNewer(backup) });
    });

  const pick = () =>
    open('file', async () => {
      // Many phones know no type for what was saved elsewhere.
      const file = await pickLargeFile(['*/*']);
      return file && openBackupOfFile(file);
    });

  const restore = (backup: OpenedBackup, choice: RestoreChoice, isOnline: boolean) =>
    act('restore', async () => {
      setStep({ name: 'restoring', percent: 0 });
      await applyRestore(backup, {
        ...choice,
        onProgress: (completed, total) =>
          setStep({ name: 'restoring', percent: Math.min(99, Math.round((100 * completed) / total)) }),
      });
      clearBusinessProfileCache();
      // Every screen reads anew, this one among them.
      await replaceRoute('/korvel/dashboard');
      refreshWorkspace();
      access?.refreshAccess();
      await notify(
        'Restore Complete',
        isOnline
          ? 'The records of the backup are on this device again. What was changed since then comes from your online account.'
          : 'Look around: everything is as it was in the backup.',
      );
    });

  if (step.name === 'preview') {
    const { backup, staysNewer } = step;
    return (
      <RestorePreview
        backup={backup}
        staysNewer={staysNewer}
        onCancel={onClose}
        onRestore={(choice) => void restore(backup, choice, staysNewer !== undefined)}
      />
    );
  }
  if (step.name === 'restoring') {
    return (
      <KitSectionCard title="Restoring data…">
        <View style={atoms.gapMd}>
          <BackupProgressPanel message="Putting your records back" percent={step.percent} />
          <AppText muted>
            If the app closes before the end, everything stays as it is now. Then start again.
          </AppText>
        </View>
      </KitSectionCard>
    );
  }
  if (step.name === 'failed') {
    return (
      <KitSectionCard title="Restore Failed">
        <View style={atoms.gapMd}>
          <AppText role="alert">{step.reason}</AppText>
          <KitButton tone="secondary" label="← Back" onPress={() => setStep({ name: 'choose' })} />
        </View>
      </KitSectionCard>
    );
  }
  const busy = action !== null;
  const kept = known.records.filter(isOnDevice);
  return (
    <>
      <AppText muted>Choose a backup to restore. You will see a full preview before confirming.</AppText>
      <RowCard>
        <ActionRow
          icon={FileUp}
          title="From a backup file"
          text={action === 'file' ? 'Opening…' : 'One that you have saved from this or another device'}
          disabled={busy}
          onPress={() => void pick()}
        />
        {known.drive === 'connected' ? (
          <ActionRow
            icon={Cloud}
            title="Restore from Google Drive"
            text={
              action === 'drive' ? 'Looking up backups on Google Drive…' : 'Also what other devices have sent'
            }
            disabled={busy}
            onPress={() =>
              void act('drive', async () => {
                const files = await listDriveBackups().catch(() => null);
                if (files) setStep({ name: 'choose', files });
                else setStep({ name: 'failed', reason: NO_LIST });
              })
            }
          />
        ) : null}
      </RowCard>
      {step.files?.length === 0 ? (
        <AppText muted>No backup files found in Google Drive. Back up your data first.</AppText>
      ) : null}
      {step.files?.length ? (
        <Backups
          title="Google Drive Backups"
          backups={step.files.map((file) => ({ id: file.id, at: file.createdTime, text: file.name, file }))}
          opening={action}
          onOpen={({ id, file }) => void open(id, () => openBackupOfDrive(file))}
        />
      ) : null}
      {kept.length > 0 ? (
        <Backups
          title="On this device"
          backups={kept.map((record) => ({
            id: record.backupId,
            at: record.createdAt,
            text: sizeText(record.size),
            name: record.filename,
          }))}
          opening={action}
          onOpen={({ id, name }) => void open(id, () => openDeviceBackup(id, name))}
        />
      ) : null}
      <KitButton tone="secondary" label="← Back" onPress={onClose} />
    </>
  );
}

interface Backup {
  id: string;
  at: string;
  text: string;
}

interface BackupsProps<One extends Backup> {
  title: string;
  backups: readonly One[];
  opening: string | null;
  onOpen: (backup: One) => void;
}

const SHOWN = 6;

function Backups<One extends Backup>({ title, backups, opening, onOpen }: BackupsProps<One>) {
  const [showsAll, setShowsAll] = useState(false);
  return (
    <View style={atoms.gapSm}>
      <AppText muted style={atoms.semibold}>
        {title}
      </AppText>
      <RowCard>
        {backups.slice(0, showsAll ? undefined : SHOWN).map((backup) => (
          <ActionRow
            key={backup.id}
            icon={History}
            translate={false}
            title={timeText(backup.at)}
            text={opening === backup.id ? '…' : backup.text}
            disabled={opening !== null}
            onPress={() => onOpen(backup)}
          />
        ))}
      </RowCard>
      {backups.length > SHOWN && !showsAll ? (
        <KitButton compact tone="quiet" label="Show all" onPress={() => setShowsAll(true)} />
      ) : null}
    </View>
  );
}
