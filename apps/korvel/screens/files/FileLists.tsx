import type { ReactNode } from 'react';
import type { FilterFieldsProps } from '@/apps/korvel/components/lists/FilterFields';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { shortNumber } from '@/apps/korvel/components/sales/soldText';
import type {
  FileCleanupEntry,
  FileOwnerType,
  StoredFileRecord,
} from '@/apps/korvel/offline/printing/fileRecords';
import type { ReceiptMetadata } from '@/apps/korvel/offline/printing/receiptRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { fileService } from '@/apps/korvel/services/files/fileService';
import { receiptService } from '@/apps/korvel/services/printing/receiptService';
import { joinSentences } from '@/platform/values/filledText';
import { nearTimeText } from '@/platform/values/timeTexts';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { DEFAULT_TABLE_PAGE_SIZE } from '@/ui/lists/TablePagination';
import { fileStatuses, sizeText, timeText, titleText, uploadStatuses } from './fileTexts';

interface ListProps<R> {
  place: BranchScope;
  search: string;
  onOpen: (record: R) => void;
  header: ReactNode;
  filters: FilterFieldsProps<{ text: string; type: string }>;
}

export function ReceiptList({ place, search, onOpen, header, filters }: ListProps<ReceiptMetadata>) {
  const say = useVisibleText();
  const { businessId, branchId } = place;
  const found = useRecordPages({
    of: place,
    by: search,
    domains: ['receipts', 'transactions'],
    page: (after, limit) => receiptService.listReceipts(businessId, branchId, { search, after, limit }),
  });
  return (
    <RecordList
      found={found}
      pageSize={DEFAULT_TABLE_PAGE_SIZE}
      header={header}
      filters={filters}
      onOpen={onOpen}
      empty={{
        title: 'No receipts yet',
        subtitle: joinSentences([
          'Receipt metadata will appear here after POS transactions create receipts.',
          // Receipts stay on the device that sold.
          'All sales are under Transactions.',
        ]),
      }}
      columns={[
        {
          title: 'Receipt',
          value: ({ receiptNumber }) => receiptNumber,
          text: ({ receiptNumber }) => `#${shortNumber(receiptNumber)}`,
        },
        {
          title: 'Generated',
          value: ({ generationMetadata }) => generationMetadata.generatedAt,
          text: ({ generationMetadata }) => nearTimeText(generationMetadata.generatedAt),
        },
        {
          title: 'Proof',
          value: ({ proofMetadata }) => say(proofMetadata.file ? 'Proof saved' : 'No proof'),
        },
        {
          title: 'Reprints',
          value: ({ reprintMetadata }) => reprintMetadata.length,
          text: ({ reprintMetadata }) => `${reprintMetadata.length} ${say('reprints')}`,
        },
        {
          title: 'Status',
          inCard: 'chip',
          value: ({ status }) => status,
          draw: ({ status }) =>
            status === 'metadata_ready' ? (
              <KitStatusChip tone="success" label="Ready" />
            ) : (
              <KitStatusChip tone="danger" label="Voided" />
            ),
        },
      ]}
    />
  );
}

export function FileList({
  place: { businessId },
  search,
  ownerType,
  onOpen,
  header,
  filters,
}: ListProps<StoredFileRecord> & { ownerType?: FileOwnerType }) {
  const say = useVisibleText();
  const found = useRecordPages({
    of: businessId,
    by: [search, ownerType],
    domains: ['files'],
    page: (after, limit) => fileService.listFiles(businessId, { search, ownerType, after, limit }),
  });
  return (
    <RecordList
      found={found}
      pageSize={DEFAULT_TABLE_PAGE_SIZE}
      header={header}
      filters={filters}
      onOpen={onOpen}
      empty={{
        title: 'No files found',
        subtitle: 'Photo, logo, proof, and attachment metadata will appear here.',
      }}
      columns={[
        { title: 'File', share: 2, value: ({ originalFileName, fileName }) => originalFileName || fileName },
        { title: 'Owner type', value: ({ ownerType: type }) => say(titleText(type)) },
        { title: 'Status', value: ({ status }) => say(fileStatuses[status]) },
        {
          title: 'Size',
          isNumber: true,
          value: ({ fileSize }) => fileSize,
          text: ({ fileSize }) => say(sizeText(fileSize)),
        },
        {
          title: 'Upload',
          inCard: 'chip',
          value: ({ uploadStatus }) => uploadStatus,
          draw: ({ uploadStatus }) => (
            <KitStatusChip {...(uploadStatuses[uploadStatus] ?? uploadStatuses.failed)} />
          ),
        },
      ]}
    />
  );
}

const cleanupTones = { queued: 'warning', failed: 'danger', done: 'success' } as const;

export function CleanupList({
  place: { businessId },
  search,
  onOpen,
  header,
  filters,
}: ListProps<FileCleanupEntry>) {
  const say = useVisibleText();
  const found = useRecordPages({
    of: businessId,
    by: search,
    domains: ['files'],
    page: (after, limit) => fileService.listCleanupQueue(businessId, { search, after, limit }),
  });
  return (
    <RecordList
      found={found}
      pageSize={DEFAULT_TABLE_PAGE_SIZE}
      header={header}
      filters={filters}
      onOpen={onOpen}
      empty={{
        title: 'Cleanup queue is clear',
        subtitle: 'Replaced or expired files will appear here for review.',
      }}
      columns={[
        { title: 'Reason', value: ({ reason }) => say(titleText(reason)) },
        {
          title: 'Cleanup after',
          value: ({ cleanupAfter }) => cleanupAfter,
          text: ({ cleanupAfter }) => timeText(cleanupAfter),
        },
        { title: 'File ID', value: ({ fileId }) => fileId || say('Manual review item') },
        {
          title: 'Status',
          inCard: 'chip',
          value: ({ status }) => status,
          draw: ({ status }) => (
            <KitStatusChip tone={cleanupTones[status] ?? 'success'} label={titleText(status)} />
          ),
        },
      ]}
    />
  );
}
