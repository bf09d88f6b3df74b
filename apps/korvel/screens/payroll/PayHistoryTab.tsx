import FileText from 'lucide-react-native/icons/file-text';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { LedgerFrame, useHasRoomBeside } from '@/apps/korvel/components/lists/LedgerFrame';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { PAYROLL_STATUS_META, PayStatusChip } from '@/apps/korvel/components/payroll/PayStatusChip';
import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { sumOfMoney } from '@/apps/korvel/offline/payroll/payState';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { type PayRunRow, pagePayHistory, payRunService } from '@/apps/korvel/services/payroll/payRun';
import { deductionBuckets } from '@/apps/korvel/services/payroll/payrollRegister';
import { windowText } from '@/apps/korvel/services/payroll/payWindow';
import { priceColumn } from '@/apps/korvel/services/printing/exportTable';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, sizing, spacing } from '@/ui/tokens';
import { PayDetails } from './pay/PayDetails';
import { usePayRegister } from './usePayRegister';

const STATUSES = [
  { key: 'all', label: 'All' },
  { key: 'paid', label: 'Paid' },
  { key: 'revised', label: 'Revised' },
  { key: 'cancelled', label: 'Voided' },
];

const releasedOn = ({ record }: PayRunRow) => dayText(record.steps.at(-1)?.at);
const daysOf = ({ record: { from, to } }: PayRunRow) => windowText({ startsAt: from, endsAt: to });

const loansOf = ({ payslip }: PayRunRow) =>
  sumOfMoney(
    payslip.lines.flatMap(({ type, category, isLeftOut, amount }) =>
      type === 'deduction' && category === 'loan' && !isLeftOut ? [amount] : [],
    ),
  );

const forBooks = (title: string, value: (row: PayRunRow) => string | number): RecordColumn<PayRunRow> => ({
  title,
  value,
  isForPrograms: true,
});

/** The columns that a year's books are made from: dates that sort, and what a pay consists of. */
const bookColumns: ReadonlyArray<RecordColumn<PayRunRow>> = [
  forBooks('From', ({ record }) => record.from),
  forBooks('To', ({ record }) => record.to),
  forBooks('Gross', ({ payslip }) => payslip.earnings),
  forBooks('SSS', (row) => deductionBuckets(row).sss),
  forBooks('PhilHealth', (row) => deductionBuckets(row).philHealth),
  forBooks('Pag-IBIG', (row) => deductionBuckets(row).pagIbig),
  forBooks('Tax', (row) => deductionBuckets(row).tax),
  forBooks('Loans', loansOf),
  forBooks('Deductions', ({ payslip }) => payslip.deductions),
];

const START = { query: '', status: 'all', from: '', to: '' };

/** Lists pay that was released or voided, the newest first. */
export function PayHistoryTab({
  branches,
  employeeId,
}: {
  branches: readonly BranchScope[];
  employeeId?: string;
}) {
  const say = useVisibleText();
  const mayExport = useCan('payroll.approve', 'payroll.manage');
  const [filter, setFilter] = useState(START);
  const isNarrowed = JSON.stringify(filter) !== JSON.stringify(START);
  const [whose, setWhose] = useState(employeeId);
  const { value: person } = useLoaded({
    of: whose,
    domains: ['employees'],
    load: async () => (whose ? employeeService.getEmployee(whose) : undefined),
  });
  const [openId, setOpenId] = useState<string>();
  const isBeside = useHasRoomBeside();
  const register = usePayRegister();
  const found = useRecordPages({
    of: branches,
    by: [filter, whose],
    domains: ['payroll', 'employees'],
    page: (after, limit) => pagePayHistory(branches, { ...filter, employeeId: whose }, after, limit),
  });
  // Once it is revised, it is no history any more: whoever has it open goes on with it.
  const fresh = useLoaded({
    of: openId,
    domains: ['payroll', 'employees', 'attendance'],
    load: async () => (openId ? payRunService.get(openId) : undefined),
  }).value;
  const opened = fresh?.id === openId ? fresh : found.value?.find(({ id }) => id === openId);
  const columns: ReadonlyArray<RecordColumn<PayRunRow>> = [
    { title: 'Employee', value: ({ record }) => record.employeeName, share: 3 },
    { title: 'Pay Period', value: daysOf, share: 3 },
    { title: 'Released', value: releasedOn, share: 2, inCard: 'no' },
    {
      title: 'Status',
      value: ({ status, revision }) =>
        say(status === 'paid' && revision > 0 ? 'Revised' : PAYROLL_STATUS_META[status].label),
      draw: ({ status, revision }) => <PayStatusChip status={status} revision={revision} />,
      inCard: 'chip',
      share: 2,
    },
    priceColumn('Net pay', ({ payslip }) => payslip.net, { inCard: 'right', share: 2 }),
  ];
  const label =
    filter.from || filter.to
      ? `${filter.from ? dayText(filter.from) : say('Beginning')} – ${filter.to ? dayText(filter.to) : say('Present')}`
      : say('Filtered pay history');
  return (
    <>
      {whose ? (
        <View style={styles.whose}>
          <AppText style={atoms.fill}>
            {fillText('Payslips of {name}', { name: person?.fullName ?? '…' })}
          </AppText>
          <KitButton compact tone="secondary" label="Show everybody" onPress={() => setWhose(undefined)} />
        </View>
      ) : null}
      <LedgerFrame
        panel={
          opened ? (
            <PayDetails
              key={opened.id}
              row={opened}
              window={{ mode: 'semi_monthly', startsAt: opened.record.from, endsAt: opened.record.to }}
              onClose={() => setOpenId(undefined)}
            />
          ) : null
        }
      >
        {() => (
          <RecordList
            found={found}
            columns={columns}
            onOpen={({ id }) => setOpenId(id)}
            openId={isBeside ? openId : undefined}
            empty={
              isNarrowed
                ? { title: 'Nothing matches your search.', subtitle: 'Change the search or filters.' }
                : {
                    title: 'Nothing was released yet.',
                    subtitle: 'Payslips are here once you have released a pay run.',
                  }
            }
            exported={
              mayExport
                ? {
                    fileName: 'pay-history',
                    title: 'Pay history',
                    columns: [...columns, ...bookColumns],
                    branchOf: ({ record }) => record.branchId,
                  }
                : undefined
            }
            filters={{
              fields: [
                { name: 'query', label: 'Name or position', kind: 'text' },
                { name: 'status', label: 'Status', kind: 'choice', options: STATUSES },
                { name: 'from', until: 'to', label: 'Period', kind: 'period' },
              ],
              values: filter,
              onChange: setFilter,
            }}
            tools={
              mayExport ? (
                <KitIconButton
                  aria-label="Payroll Summary Report"
                  icon={<FileText size={20} color={colors.brandDark} />}
                  onPress={async () => register.open((await found.all?.()) ?? [], label)}
                />
              ) : null
            }
          />
        )}
      </LedgerFrame>
      <HtmlDocumentPreviewModal {...register.preview} />
    </>
  );
}

const styles = StyleSheet.create({
  whose: {
    width: '100%',
    maxWidth: sizing.contentMaxWidth,
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: spacing.lg,
    paddingTop: spacing.md,
  },
});
