import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import type { FilterFieldsProps } from '@/apps/korvel/components/lists/FilterFields';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { goodsText, shortNumber } from '@/apps/korvel/components/sales/soldText';
import { usePageName } from '@/apps/korvel/components/shell/usePageName';
import type {
  FileCleanupEntry,
  FileOwnerType,
  StoredFileRecord,
} from '@/apps/korvel/offline/printing/fileRecords';
import type { ReceiptMetadata } from '@/apps/korvel/offline/printing/receiptRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { EntryRow, entryAmount } from '@/apps/korvel/screens/sales/EntryRow';
import { StandingChip, wayOfEntry } from '@/apps/korvel/screens/sales/entryLook';
import { fileService } from '@/apps/korvel/services/files/fileService';
import { receiptService } from '@/apps/korvel/services/printing/receiptService';
import type { TransactionLedgerEntry } from '@/apps/korvel/services/sales/rules/transactionLedger';
import { entriesOfSales } from '@/apps/korvel/services/sales/salesHistory';
import { notify } from '@/platform/device/dialogs';
import { fillText, joinSentences } from '@/platform/values/filledText';
import { nearTimeText } from '@/platform/values/timeTexts';
import { Printer } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { DEFAULT_TABLE_PAGE_SIZE } from '@/ui/lists/TablePagination';
import { colors, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { fileStatuses, sizeText, timeText, titleText, uploadStatuses } from './fileTexts';
import { printAgain } from './printAgain';

/** Below it, buttons have no words. */
const PHONE_WIDTH = 600;

const NOTHING_FITS = { title: 'Nothing matches your search.' };

interface ListProps<R> {
  place: BranchScope;
  search: string;
  onOpen: (record: R) => void;
  header: ReactNode;
  filters: FilterFieldsProps<{ text: string; type: string }>;
}

/** Absent: the sale is not on this device. */
type ListedReceipt = ReceiptMetadata & { sale?: TransactionLedgerEntry };

const numberText = ({ receiptNumber }: ReceiptMetadata) => `#${shortNumber(receiptNumber)}`;

/** A receipt is known by what was sold, as a sale is. Only what went wrong has a chip. */
const receiptColumns: ReadonlyArray<RecordColumn<ListedReceipt>> = [
  { title: 'Goods', value: ({ sale }) => sale && goodsText(sale.items), share: 3.4 },
  {
    title: 'Total',
    value: ({ sale }) => sale?.total,
    text: ({ sale }) => (sale ? entryAmount(sale) : ''),
    isNumber: true,
    share: 1.5,
  },
  {
    title: 'Time',
    value: ({ createdAt }) => createdAt,
    text: ({ createdAt }) => nearTimeText(createdAt),
    share: 1.8,
  },
  { title: 'Payment', value: ({ sale }) => sale && wayOfEntry(sale), isWord: true, share: 1.3 },
  { title: 'Number', value: ({ receiptNumber }) => receiptNumber, text: numberText, minWidth: 72 },
  {
    title: 'Status',
    value: ({ status }) => status,
    draw: ({ sale }) => (sale ? <StandingChip entry={sale} /> : null),
  },
];

export function ReceiptList({ place, search, onOpen, header, filters }: ListProps<ReceiptMetadata>) {
  const { businessId, branchId } = place;
  const nameOf = usePageName();
  const isPhone = useWindowDimensions().width < PHONE_WIDTH;
  const { action, act } = useAction<string>();
  const found = useRecordPages<ListedReceipt>({
    of: place,
    by: search,
    domains: ['receipts', 'transactions'],
    async page(after, limit) {
      const page = await receiptService.listReceipts(businessId, branchId, { search, after, limit });
      const sales = await entriesOfSales(
        place,
        page.records.map(({ transactionId }) => transactionId),
      );
      return {
        ...page,
        records: page.records.map((receipt) => ({ ...receipt, sale: sales.get(receipt.transactionId) })),
      };
    },
  });
  const print = (receipt: ReceiptMetadata) =>
    act(receipt.id, async () => {
      const { printed, message } = await printAgain(receipt);
      // Paper says that it worked. A line above the list would push it away from the finger.
      if (!printed) await notify('Print', message);
    });
  return (
    <RecordList
      found={found}
      pageSize={DEFAULT_TABLE_PAGE_SIZE}
      header={header}
      filters={filters}
      onOpen={onOpen}
      empty={
        search
          ? NOTHING_FITS
          : {
              title: 'No receipts yet',
              subtitle: joinSentences([
                'Receipt metadata will appear here after POS transactions create receipts.',
                // Receipts stay on the device that sold.
                fillText('All sales are under {page}.', { page: nameOf('/korvel/transactions') }),
              ]),
            }
      }
      columns={receiptColumns}
      card={({ sale, ...receipt }) =>
        sale ? (
          <EntryRow entry={sale} number={numberText(receipt)} />
        ) : (
          <KitListRow last translate={false} title={numberText(receipt)} />
        )
      }
      aside={(receipt) => (
        <View style={styles.aside}>
          {isPhone ? (
            <KitIconButton
              aria-label="Print"
              aria-busy={action === receipt.id}
              icon={<Printer size={20} color={colors.brandDark} />}
              onPress={() => print(receipt)}
            />
          ) : (
            <KitButton
              compact
              tone="secondary"
              label="Print"
              busy={action === receipt.id}
              onPress={() => print(receipt)}
            />
          )}
        </View>
      )}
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
      empty={
        search
          ? NOTHING_FITS
          : {
              title: 'No files found',
              subtitle: 'Photo, logo, proof, and attachment metadata will appear here.',
            }
      }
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
      empty={
        search
          ? NOTHING_FITS
          : {
              title: 'Cleanup queue is clear',
              subtitle: 'Replaced or expired files will appear here for review.',
            }
      }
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

const styles = StyleSheet.create({ aside: { justifyContent: 'center', paddingRight: spacing.sm } });
