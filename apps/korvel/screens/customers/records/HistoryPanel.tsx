import { type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { AccountRow } from '@/apps/korvel/components/lists/AccountRow';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { PaperPreview } from '@/apps/korvel/components/quotations/PaperPreview';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { Outcome } from '@/apps/korvel/components/settings/SettingRows';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import { QuotationLifecycleModal } from '@/apps/korvel/screens/quotations/lifecycle/QuotationLifecycleModal';
import { paperIdentity } from '@/apps/korvel/services/quotations/paperIdentity';
import { HISTORY_COLUMNS, type HistoryColumnKey } from '@/apps/korvel/services/quotations/papers/historyHtml';
import { plenboHistoryOutputService } from '@/apps/korvel/services/quotations/papers/plenboHistoryOutputService';
import {
  loadPlenboHistoryPresets,
  savePlenboHistoryPreset,
} from '@/apps/korvel/services/quotations/quotationPresets';
import type {
  HistoryQuery,
  PlenboHistoryRow,
} from '@/apps/korvel/services/quotations/receivables/customerHistory';
import { customerHistory } from '@/apps/korvel/services/quotations/receivables/customerHistory';
import { dayText } from '@/platform/values/businessDate';
import { fillText, joinSentences } from '@/platform/values/filledText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { Printer } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { wordsOf } from './recordWords';

const TYPES = ['quotation', 'job_order', 'receivable', 'payment', 'sales_receipt', 'statement'];
const STATES = [
  ...['generated', 'sent', 'accepted', 'converted', 'rejected', 'expired', 'replaced'],
  ...['unpaid', 'partially_paid', 'overdue', 'paid', 'completed', 'cancelled'],
];
const START = {
  search: '',
  type: 'all',
  status: 'all',
  from: '',
  until: '',
  equipmentModel: '',
  serialNumber: '',
  repairDate: '',
};
const USUAL: readonly HistoryColumnKey[] = ['documentNumber', 'documentType', 'date', 'amount', 'status'];
const OPTIONS = Object.entries(HISTORY_COLUMNS).map(([key, { header }]) => ({ key, label: header }));

const COLUMNS: ReadonlyArray<RecordColumn<PlenboHistoryRow>> = Object.entries(HISTORY_COLUMNS).map(
  ([key, { header, value }]) => ({ title: header, value, isNumber: key === 'amount' }),
);

const inkOf = (status: string) =>
  status === 'cancelled' || status === 'overdue'
    ? '#B91C1C'
    : status === 'paid'
      ? '#0B7A43'
      : colors.textMuted;

export interface HistoryPanelProps {
  branch: BranchScope;
  customer: Customer;
  header: ReactNode;
  /** Lists only these: quotations, job orders or payments. */
  documentType?: string;
}

/** All that a customer has had with the branch, newest first. */
export function HistoryPanel({ branch, customer, header, documentType }: HistoryPanelProps) {
  const say = useVisibleText();
  const mayExport = useCan('reports.view');
  const [filters, setFilters] = useState(START);
  const [isExporting, setExporting] = useState(false);
  const isOfQuotations = documentType === 'quotation' || documentType === 'job_order';
  const [openId, setOpenId] = useState<string>();
  const { search, type, status, from, until, equipmentModel, serialNumber, repairDate } = filters;
  const query: HistoryQuery = {
    ...branch,
    customerId: customer.id,
    search,
    equipmentModel,
    serialNumber,
    documentType: documentType ?? (type === 'all' ? undefined : type),
    status: status === 'all' ? undefined : status,
    dateFrom: from || undefined,
    dateTo: until || undefined,
    repairDate: repairDate || undefined,
  };
  const found = useRecordPages<PlenboHistoryRow>({
    of: [branch, customer.id, documentType],
    by: filters,
    domains: ['operations', 'documents'],
    page: (after, limit) => customerHistory(query, { after, limit }),
  });
  return (
    <>
      <RecordList
        found={found}
        columns={COLUMNS}
        isNeverTable
        card={(row) => (
          <AccountRow
            name={row.documentNumber}
            detail={[
              say(wordsOf(row.documentType)),
              dayText(row.effectiveDate),
              row.equipmentModel,
              row.serialNumber,
            ]
              .filter(Boolean)
              .join(' · ')}
            amount={row.amount}
            state={{ label: wordsOf(row.status), color: inkOf(row.status) }}
          />
        )}
        onOpen={isOfQuotations ? ({ sourceId }) => setOpenId(sourceId) : undefined}
        empty={{ title: 'No finalized records', subtitle: 'Drafts are intentionally excluded.' }}
        header={header}
        tools={
          mayExport ? (
            <KitIconButton
              aria-label="Print or save the history"
              icon={<Printer size={20} color={colors.brandDark} />}
              onPress={() => setExporting(true)}
            />
          ) : undefined
        }
        filters={{
          fields: [
            { name: 'search', label: 'Document number', kind: 'text' },
            ...(documentType
              ? []
              : [
                  {
                    name: 'type' as const,
                    label: 'Type',
                    kind: 'choice' as const,
                    options: [
                      { key: 'all', label: 'All records' },
                      ...TYPES.map((key) => ({ key, label: wordsOf(key) })),
                    ],
                  },
                ]),
            {
              name: 'status',
              label: 'Status',
              kind: 'choice',
              options: [
                { key: 'all', label: 'All statuses' },
                ...STATES.map((key) => ({ key, label: wordsOf(key) })),
              ],
            },
            { name: 'from', until: 'until', label: 'Period', kind: 'period' },
            { name: 'equipmentModel', label: 'Equipment model', kind: 'text' },
            { name: 'serialNumber', label: 'Serial number', kind: 'text' },
            { name: 'repairDate', label: 'Repair date', kind: 'date' },
          ],
          values: filters,
          onChange: setFilters,
        }}
      />
      {openId ? (
        <QuotationLifecycleModal branch={branch} quotationId={openId} onClose={() => setOpenId(undefined)} />
      ) : null}
      {isExporting ? (
        <HistoryExport query={query} customer={customer} onClose={() => setExporting(false)} />
      ) : null}
    </>
  );
}

function HistoryExport({
  query,
  customer,
  onClose,
}: {
  query: HistoryQuery;
  customer: Customer;
  onClose: () => void;
}) {
  const { branchId } = query;
  const maySave = useCan('reports.view');
  const { value: presets = [], again } = useLoaded({
    of: branchId,
    domains: ['settings'],
    load: () => loadPlenboHistoryPresets(branchId),
  });
  const [chosen, setChosen] = useState<readonly HistoryColumnKey[]>();
  const [name, setName] = useState('');
  const [paper, setPaper] = useState<string>();
  const [said, setSaid] = useState('');
  const { action, act } = useAction<'pdf' | 'xlsx' | 'preset'>(sayFailure('Report generation failed.'));
  // Saved again under its name, a preset takes the place of the earlier one.
  const named = new Map([...presets].reverse().map((preset) => [preset.name, preset]));
  const columns = chosen ?? presets.find(({ isDefault }) => isDefault)?.columns ?? USUAL;
  const request = async () => ({
    query,
    columns,
    customerName: customer.customerName,
    identity: await paperIdentity(),
  });
  if (paper) return <PaperPreview businessId={query.businessId} id={paper} onClose={onClose} />;
  return (
    <KeyboardSafeFormModal
      visible
      title="Transaction History"
      subtitle={customer.customerName}
      asTyped="subtitle"
      onClose={onClose}
      maxWidth={520}
      preferredHeight="content"
      footer={
        <>
          <KitButton
            tone="secondary"
            label="Download Excel"
            busy={action === 'xlsx'}
            onPress={() =>
              act('xlsx', async () => {
                const { count, total } = await plenboHistoryOutputService.downloadXlsx(await request());
                const made = fillText(
                  'Client Account Excel file generated with {count} filtered transaction rows.',
                  { count: count.toLocaleString() },
                );
                setSaid(
                  joinSentences([
                    made,
                    count < total
                      ? 'This has the newest records. Narrow the dates for earlier ones.'
                      : undefined,
                  ]),
                );
              })
            }
            style={atoms.grow}
          />
          <KitButton
            label="Print or PDF"
            busy={action === 'pdf'}
            onPress={() =>
              act('pdf', async () => {
                const { id } = await plenboHistoryOutputService.generate(await request());
                setPaper(id);
              })
            }
            style={atoms.grow}
          />
        </>
      }
    >
      <View style={atoms.gapMd}>
        <Outcome text={said} isGood />
        {named.size > 1 ? (
          <AdaptiveOptionSelector
            label="Saved presets"
            placeholder="Choose a preset"
            options={[...named.keys()].map((key) => ({ key, label: key }))}
            selectedKey={
              [...named.values()].find((preset) => sameRecord(preset.columns, columns))?.name ?? ''
            }
            onSelect={(key) => setChosen(named.get(key)?.columns)}
          />
        ) : null}
        <AdaptiveOptionSelector
          label="Columns included when generated"
          placeholder="Choose report columns"
          accessibilityLabel="Choose transaction history columns"
          options={OPTIONS}
          selectedKeys={columns}
          onSelectionChange={(keys) =>
            // The columns stand in their own order, however they were chosen.
            setChosen(OPTIONS.flatMap(({ key }) => (keys.includes(key) ? [key as HistoryColumnKey] : [])))
          }
        />
        {maySave ? (
          <View style={atoms.gapSm}>
            <TextField label="Preset name" value={name} onChangeText={setName} />
            <KitButton
              compact
              tone="secondary"
              label="Save preset"
              disabled={!name.trim() || columns.length === 0}
              busy={action === 'preset'}
              onPress={() =>
                act('preset', async () => {
                  await savePlenboHistoryPreset(branchId, { name, columns, isDefault: true });
                  again();
                  setName('');
                  setSaid('Default column preset saved.');
                })
              }
            />
          </View>
        ) : null}
      </View>
    </KeyboardSafeFormModal>
  );
}
