import { useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { PictureButtons } from '@/apps/korvel/components/forms/PictureButtons';
import { usePicture } from '@/apps/korvel/components/forms/usePicture';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { FileCleanupEntry, StoredFileRecord } from '@/apps/korvel/offline/printing/fileRecords';
import type { ReceiptMetadata } from '@/apps/korvel/offline/printing/receiptRecords';
import { keepReceiptProof } from '@/apps/korvel/services/printing/receiptProof';
import { receiptService } from '@/apps/korvel/services/printing/receiptService';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { DeleteFiles } from './DeleteFiles';
import { fileStatuses, sizeText, timeText, titleText, uploadStatuses } from './fileTexts';
import { printAgain } from './printAgain';

export type SelectedRecord =
  | { kind: 'receipts'; record: ReceiptMetadata }
  | { kind: 'files'; record: StoredFileRecord }
  | { kind: 'cleanup'; record: FileCleanupEntry };

type Fact = readonly [label: string, value: string];

function Section({ title, facts }: { title: string; facts: readonly Fact[] }) {
  return (
    <View style={atoms.gapSm}>
      <AppText role="heading" style={atoms.bold}>
        {title}
      </AppText>
      {facts.map(([label, value]) => (
        <View key={label} style={styles.fact}>
          <AppText muted variant="caption">
            {label}
          </AppText>
          <AppText selectable>{value}</AppText>
        </View>
      ))}
    </View>
  );
}

function Head({ title, subtitle }: { title: string; subtitle: string }) {
  return (
    <View>
      <AppText translate={false} variant="heading">
        {title}
      </AppText>
      <AppText muted variant="caption">
        {subtitle}
      </AppText>
    </View>
  );
}

function ReceiptDetail({ receipt: opened }: { receipt: ReceiptMetadata }) {
  const { businessId, id } = opened;
  const { value } = useLoaded({
    of: [businessId, id],
    domains: ['receipts'],
    load: () => receiptService.getReceipt({ businessId }, id),
  });
  const receipt = value ?? opened;
  const say = useVisibleText();
  const { action, act } = useAction<'print'>();
  const [outcome, setOutcome] = useState('');
  const { generationMetadata, proofMetadata, reprintMetadata } = receipt;
  const proof = proofMetadata.file?.localUri;
  const mayAdd = useCan('pos.use');
  const { busy, take } = usePicture('document', (uri) => keepReceiptProof(receipt, uri));
  const print = () => act('print', async () => setOutcome((await printAgain(receipt)).message));
  return (
    <>
      <Head title={receipt.receiptNumber} subtitle="Receipt preview from metadata" />
      <KitButton compact label="Print again" busy={action === 'print'} onPress={print} />
      {outcome ? (
        <AppText aria-live="polite" variant="caption">
          {outcome}
        </AppText>
      ) : null}
      <Section
        title="Receipt"
        facts={[
          ['Source', 'Transaction data'],
          ['Template', generationMetadata.templateVersion],
          ['Generated', timeText(generationMetadata.generatedAt)],
          ['Regenerable', generationMetadata.canRegenerateFromTransaction ? 'Yes' : 'No'],
        ]}
      />
      <Section
        title="Proof metadata"
        facts={[
          [
            'Proof file',
            proofMetadata.file?.originalFileName || proofMetadata.file?.fileName || 'No proof uploaded',
          ],
          ['Captured', timeText(proofMetadata.capturedAt)],
          ['Expires', timeText(proofMetadata.expiresAt)],
          ['Retention', fillText('{count} days', { count: proofMetadata.retentionDays })],
        ]}
      />
      {proof ? (
        <Image
          source={{ uri: proof }}
          resizeMode="contain"
          aria-label={say('Photo of the signed receipt')}
          style={styles.proof}
        />
      ) : null}
      {mayAdd ? <PictureButtons onTake={take} busy={busy} /> : null}
      {reprintMetadata.length > 0 ? (
        <Section
          title="Reprint metadata"
          facts={reprintMetadata.map(({ reprintedAt, reason }) => [
            timeText(reprintedAt),
            reason || 'No reason noted',
          ])}
        />
      ) : (
        <AppText muted>No reprints recorded yet.</AppText>
      )}
    </>
  );
}

function FileDetail({ file }: { file: StoredFileRecord }) {
  return (
    <>
      <Head
        title={file.originalFileName || file.fileName}
        subtitle={fillText('{type} metadata', { type: titleText(file.ownerType) })}
      />
      <Section
        title="File details"
        facts={[
          ['File name', file.fileName],
          ['Folder', file.folderPath],
          ['MIME type', file.mimeType || 'Unknown'],
          ['Size', sizeText(file.fileSize)],
          ['Upload', uploadStatuses[file.uploadStatus]?.label ?? 'Needs review'],
          ['Status', fileStatuses[file.status]],
        ]}
      />
      <Section
        title="Ownership"
        facts={[
          ['Owner type', titleText(file.ownerType)],
          ['Owner ID', file.ownerId || 'Not linked'],
          ['Branch', file.branchId || 'All branches'],
        ]}
      />
      <Section
        title="Retention"
        facts={[
          ['Created', timeText(file.createdAt)],
          ['Updated', timeText(file.updatedAt)],
          ['Expires', timeText(file.retentionExpiresAt)],
        ]}
      />
      <AppText muted variant="caption">
        Cleanup stays queued until explicitly confirmed.
      </AppText>
    </>
  );
}

function CleanupDetail({ entry }: { entry: FileCleanupEntry }) {
  return (
    <>
      <Head title={titleText(entry.reason)} subtitle="Review before deletion" />
      <Section
        title="Queue item"
        facts={[
          ['Status', titleText(entry.status)],
          ['Cleanup after', timeText(entry.cleanupAfter)],
          ['File ID', entry.fileId || 'Manual review item'],
          ['Branch', entry.branchId || 'All branches'],
        ]}
      />
      {entry.status === 'queued' ? <DeleteFiles businessId={entry.businessId} entryId={entry.id} /> : null}
    </>
  );
}

/** Shows what is known of the selected receipt or file. */
export function FileDetails({ selected }: { selected: SelectedRecord }) {
  return (
    <View style={atoms.gapLg}>
      {selected.kind === 'receipts' ? (
        <ReceiptDetail receipt={selected.record} />
      ) : selected.kind === 'files' ? (
        <FileDetail file={selected.record} />
      ) : (
        <CleanupDetail entry={selected.record} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  proof: { width: '100%', height: 280, borderRadius: radii.sm },
  fact: { gap: 2, paddingBottom: spacing.sm, borderBottomWidth: 1, borderBottomColor: colors.border },
});
