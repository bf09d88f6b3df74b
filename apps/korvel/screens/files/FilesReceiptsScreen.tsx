import { useEffect, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useCashierViewMode } from '@/apps/korvel/components/employees/useCashierViewMode';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { FileOwnerType } from '@/apps/korvel/offline/printing/fileRecords';
import { fileService } from '@/apps/korvel/services/files/fileService';
import { queueExpiredProofs } from '@/apps/korvel/services/printing/receiptProof';
import { receiptService } from '@/apps/korvel/services/printing/receiptService';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatGrid } from '@/ui/kit/KitStatGrid';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { colors, spacing } from '@/ui/tokens';
import { DeleteFiles } from './DeleteFiles';
import { FileDetails, type SelectedRecord } from './FileDetails';
import { CleanupList, FileList, ReceiptList } from './FileLists';
import { fileTypes } from './fileTexts';

const SIDE_BY_SIDE = 980;

const search = { name: 'text', label: 'Search receipt, file, owner, status...', kind: 'text' } as const;
const type = { name: 'type', label: 'Filter files by type', kind: 'choice', options: fileTypes } as const;

/** Lists what this device holds of receipts and files. */
export function FilesReceiptsScreen() {
  const role = useKorvelRole();
  const { businessId, branchId } = useBusinessWorkspace();
  const { width } = useWindowDimensions();
  const isWide = width >= SIDE_BY_SIDE;
  const [chosen, setList] = useState<'receipts' | 'files' | 'cleanups'>('receipts');
  const [filters, setFilters] = useState({ text: '', type: 'all' });
  const [selected, setSelected] = useState<SelectedRecord>();
  const { active: isCounter } = useCashierViewMode();
  // A cashier sees the photos of receipts, and nobody's papers; in Cashier View neither.
  const only: FileOwnerType | undefined = role === 'cashier' || isCounter ? 'receipt' : undefined;
  const ownerType = only ?? (filters.type === 'all' ? undefined : (filters.type as FileOwnerType));

  const { value: counts, state } = useLoaded({
    of: [businessId, branchId, only],
    domains: ['receipts', 'files'],
    load: async () => ({
      receipts: await receiptService.countReceipts(businessId, branchId),
      ...(await fileService.countFiles(businessId, only)),
    }),
  });
  const list = counts?.[chosen] ? chosen : 'receipts';
  useEffect(() => {
    // Nobody waits for it: what it finds comes into the list by itself.
    void queueExpiredProofs(businessId).catch(() => undefined);
  }, [businessId]);
  /** A figure leads to what it counts. */
  const stat = (label: string, sub: string, count = 0, leadsTo?: typeof list) => ({
    count,
    label,
    sub,
    value: count.toLocaleString('en-PH'),
    color: colors.brandDark,
    soft: leadsTo === list ? colors.accentSoft : colors.surface,
    onPress: leadsTo && (() => setList(leadsTo)),
  });

  const stats = [
    stat('Receipts', 'Cached receipt metadata', counts?.receipts, 'receipts'),
    stat('Files', 'Metadata only, no upload', counts?.files, 'files'),
    stat('Pending sync', 'Will sync later', counts?.pending),
    stat('Cleanup queue', 'Review before deletion', counts?.cleanups, 'cleanups'),
  ].filter(({ count, label }) => count > 0 || label === 'Receipts');

  const common = {
    place: { businessId, branchId },
    search: filters.text,
    // The receipts alone are counted by their list.
    header: stats.length > 1 ? <KitStatGrid stats={stats} /> : null,
    filters: {
      fields: list === 'files' && !only ? [search, type] : [search],
      values: filters,
      onChange: setFilters,
    },
  };

  return (
    <KorvelShell subtitle="View cached receipt and file metadata offline.">
      <View style={styles.row}>
        <View style={styles.list}>
          {/* The figures stand above the list, and would push its "Print" away from the finger. */}
          {state === 'loading' ? (
            <LoadingSpinner />
          ) : list === 'files' ? (
            <FileList
              {...common}
              ownerType={ownerType}
              onOpen={(record) => setSelected({ kind: 'files', record })}
            />
          ) : list === 'cleanups' ? (
            <CleanupList
              {...common}
              header={
                <View style={styles.cleanup}>
                  {common.header}
                  {counts?.cleanups ? <DeleteFiles businessId={businessId} count={counts.cleanups} /> : null}
                </View>
              }
              onOpen={(record) => setSelected({ kind: 'cleanup', record })}
            />
          ) : (
            <ReceiptList {...common} onOpen={(record) => setSelected({ kind: 'receipts', record })} />
          )}
        </View>
        {isWide && (selected || counts?.[list]) ? (
          <View style={styles.details}>
            <KitSectionCard>
              {selected ? (
                <FileDetails key={selected.record.id} selected={selected} />
              ) : (
                <KitEmptyState
                  title="Select an item"
                  subtitle="Details, proof metadata, and retention notes will show here."
                />
              )}
            </KitSectionCard>
          </View>
        ) : (
          <KeyboardSafeFormModal
            visible={selected !== undefined}
            title="Details"
            preferredHeight="content"
            onClose={() => setSelected(undefined)}
          >
            {selected ? <FileDetails selected={selected} /> : null}
          </KeyboardSafeFormModal>
        )}
      </View>
    </KorvelShell>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: spacing.lg },
  list: { flex: 7, minWidth: 0 },
  cleanup: { gap: spacing.md },
  details: { flex: 3, minWidth: 300 },
});
