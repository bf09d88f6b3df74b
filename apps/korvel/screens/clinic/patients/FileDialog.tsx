import { Image, StyleSheet } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { DetailsDialog } from '@/apps/korvel/components/lists/DetailsDialog';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { PatientFile } from '@/apps/korvel/offline/clinic/types';
import { notePatientEvent, openFile, uploadStatusOf } from '@/apps/korvel/services/clinic/medicalRecords';
import { sharePatientFile } from '@/apps/korvel/services/clinic/papers/handOut';
import type { Patient } from '@/apps/korvel/services/clinic/patients';
import { readBytes } from '@/platform/storage/files';
import { dayText } from '@/platform/values/businessDate';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { colors } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const CHUNK = 0x8000;

/**
 * Reads a picture into memory alone: no picture of a patient's paper lies where the browser keeps its own.
 */
async function pictureOf(file: PatientFile): Promise<string | undefined> {
  const address = await openFile(file);
  if (!/\.(jpe?g|png)$/i.test(file.fileName)) return undefined;
  const bytes = await readBytes(address);
  let binary = '';
  for (let at = 0; at < bytes.length; at += CHUNK) {
    binary += String.fromCharCode(...bytes.subarray(at, at + CHUNK));
  }
  return `data:image/${/png$/i.test(file.fileName) ? 'png' : 'jpeg'};base64,${btoa(binary)}`;
}

interface FileDialogProps {
  patient: Patient;
  file: PatientFile;
  onClose: () => void;
}

/** A file of a patient: pictures show here, the others in an app that reads them. */
export function FileDialog({ patient, file, onClose }: FileDialogProps) {
  const { businessId, branchId, id: patientId } = patient;
  const picture = useLoaded({ of: file.id, load: () => pictureOf(file) });
  const { action, act } = useAction<'send'>(sayFailure('File not shared'));
  const send = () =>
    act('send', async () => {
      await sharePatientFile(file);
      await notePatientEvent(
        { businessId, branchId, patientId },
        { action: 'document_shared', referenceId: file.id, detail: 'attached file' },
      );
    });
  const status = uploadStatusOf(file) === 'uploaded' ? undefined : 'Waits for the internet';
  return (
    <DetailsDialog title={file.fileName} asTyped="title" subtitle={status} onClose={onClose}>
      <AppText muted>
        {[patient.displayName, dayText(file.createdAt), file.note].filter(Boolean).join(' · ')}
      </AppText>
      {picture.state === 'loading' ? <LoadingSpinner /> : null}
      {picture.state === 'failed' ? (
        <AppText style={{ color: colors.danger }}>
          This file is not on this device yet. Connect to the internet, then open it again.
        </AppText>
      ) : null}
      {picture.value ? (
        <Image source={{ uri: picture.value }} resizeMode="contain" style={styles.picture} />
      ) : null}
      <KitButton
        label="Open or send"
        disabled={picture.state !== 'ready'}
        busy={action !== null}
        onPress={() => void send()}
      />
    </DetailsDialog>
  );
}

const styles = StyleSheet.create({ picture: { width: '100%', height: 420 } });
