import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useBusinessDay } from '@/apps/korvel/components/sync/useBusinessDay';
import { payStateOf } from '@/apps/korvel/offline/payroll/payState';
import { PayslipDialog } from '@/apps/korvel/screens/payroll/pay/PayslipDialog';
import { printPayslipThermal } from '@/apps/korvel/services/payroll/payPapers';
import { type PayRunRow, payRunService } from '@/apps/korvel/services/payroll/payRun';
import type { ReleaseResult } from '@/apps/korvel/services/payroll/payrollService';
import type { PayWindow } from '@/apps/korvel/services/payroll/payWindow';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { nearTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const PAYMENT_METHODS = [
  { key: 'cash', label: 'Cash' },
  { key: 'gcash', label: 'GCash' },
  { key: 'maya', label: 'Maya' },
  { key: 'bank', label: 'Bank Transfer' },
];

export interface ReleaseDialogProps {
  rows: readonly PayRunRow[];
  window: PayWindow;
  /** Shows everybody's pay as one document. */
  onRegister?: (rows: readonly PayRunRow[]) => void;
  onClose: () => void;
}

const isPaid = ({ pay, wasPaid }: ReleaseResult) => pay?.status === 'paid' && !wasPaid;

/** Somebody else was faster: whoever stands there with the money keeps it. */
function paidBefore({ pay }: ReleaseResult): string {
  const last = pay && payStateOf(pay.record).payments.at(-1);
  return last
    ? fillText('Paid already: {time}. Hand out nothing more.', { time: nearTimeText(last.at) })
    : '';
}

/** Asks before money goes out: how much, to whom, and how. Then it says who has been paid. */
export function ReleaseDialog({ rows: given, window, onRegister, onClose }: ReleaseDialogProps) {
  // The pays that were agreed to, whatever changes behind the question.
  const [rows] = useState(given);
  const [results, setResults] = useState<readonly ReleaseResult[]>([]);
  const [isDone, setDone] = useState(false);
  const [slip, setSlip] = useState<PayRunRow>();
  // After an empty roll, the next press goes on where the paper ended.
  const printed = useRef(new Set<string>());
  const { action, act } = useAction<'print'>(sayFailure('Thermal print failed'));
  const today = useBusinessDay();
  const total = formatPeso(rows.reduce((sum, { due }) => sum + due, 0));
  const [only] = rows.length === 1 ? rows : [];
  const paid = results.filter(isPaid);
  const others = results.filter((result) => !isPaid(result));
  const rowOf = (id: string) => rows.find((row) => row.id === id);

  const form = useForm({
    start: { method: 'cash', referenceNumber: '', notes: '' },
    check: ({ method, referenceNumber }) => ({
      // A transfer to one person has its number at hand; a whole run has many.
      referenceNumber:
        only && method !== 'cash' && !referenceNumber.trim()
          ? 'Enter the bank, GCash, or Maya reference before marking this payroll paid.'
          : undefined,
    }),
    async save({ method, referenceNumber, notes }) {
      setResults([]);
      const payment = {
        method,
        referenceNumber: referenceNumber.trim() || undefined,
        notes: notes.trim() || undefined,
      };
      const open = rows.filter(({ id }) => !paid.some((result) => result.id === id));
      await payRunService.release(open, window, payment, (result) =>
        setResults((before) => [...before, result]),
      );
      setDone(true);
    },
    failedTitle: 'Payroll not released',
  });

  const print = () =>
    act('print', async () => {
      for (const { id, pay } of paid) {
        if (!pay || printed.current.has(id)) continue;
        await printPayslipThermal({ ...pay, employee: rowOf(id)?.employee }, 32);
        printed.current.add(id);
      }
      printed.current.clear();
    });

  if (isDone) {
    const slips = paid.flatMap(({ id, pay }) => {
      const row = rowOf(id);
      return row && pay ? [{ ...row, ...pay }] : [];
    });
    const handed = formatPeso(paid.reduce((sum, { id }) => sum + (rowOf(id)?.due ?? 0), 0));
    return (
      <KeyboardSafeFormModal
        // A dialog of its own: it takes the focus, and is read out.
        key="done"
        visible
        title={
          others.length === 0
            ? 'Payroll released successfully'
            : others.every(({ wasPaid }) => wasPaid)
              ? 'Somebody else has paid already'
              : 'Not everybody was paid'
        }
        preferredHeight="content"
        onClose={onClose}
        maxWidth={460}
        footer={<KitButton label="Done" onPress={onClose} />}
      >
        <View style={atoms.gapMd}>
          <AppText translate={false} style={styles.total}>
            {handed}
          </AppText>
          <AppText aria-live="polite">
            {fillText(
              paid.length === 1 ? '{count} employee payslip saved.' : '{count} employee payslips saved.',
              { count: paid.length },
            )}
          </AppText>
          {others.map((result) => (
            <View key={result.id} style={styles.refused}>
              <AppText translate={false} style={atoms.semibold}>
                {rowOf(result.id)?.employee.fullName}
              </AppText>
              <AppText>
                {result.wasPaid ? paidBefore(result) : classifyUserFacingError(result.error).message}
              </AppText>
            </View>
          ))}
          {paid.length > 0 && onRegister ? (
            <View style={atoms.gapSm}>
              <KitButton
                tone="secondary"
                label="Print payslips (58mm)"
                busy={action === 'print'}
                onPress={print}
              />
              <KitButton tone="secondary" label="View Summary A4" onPress={() => onRegister(slips)} />
              {slips.map((row) => (
                <Tappable key={row.id} onPress={() => setSlip(row)} style={[atoms.rowMd, styles.slip]}>
                  <AppText translate={false} style={[atoms.fill, atoms.semibold]}>
                    {row.employee.fullName}
                  </AppText>
                  <AppText muted>Payslip</AppText>
                  <ChevronRight size={18} color={colors.textMuted} />
                </Tappable>
              ))}
              {slip ? <PayslipDialog row={slip} onClose={() => setSlip(undefined)} /> : null}
            </View>
          ) : null}
        </View>
      </KeyboardSafeFormModal>
    );
  }

  return (
    <KeyboardSafeFormModal
      visible
      title={
        only
          ? fillText('Pay {name}?', { name: only.employee.fullName })
          : fillText('Pay {count} people?', { count: rows.length })
      }
      onClose={() => !form.isSaving && form.leave(onClose)}
      maxWidth={460}
      preferredHeight="content"
      testID="payroll-release"
      footer={
        <KitButton
          label={
            form.isSaving
              ? fillText('{count} of {all} paid…', { count: results.length, all: rows.length })
              : fillText('Release {amount}', { amount: total })
          }
          busy={form.isSaving}
          onPress={form.submit}
        />
      }
    >
      <View style={atoms.gapMd}>
        <AppText translate={false} style={styles.total}>
          {total}
        </AppText>
        {today < window.endsAt ? (
          <AppText style={styles.early}>
            {fillText(
              'These days end on {date}. Hours that are worked from now on are paid only if you revise this pay.',
              { date: dayText(window.endsAt) },
            )}
          </AppText>
        ) : null}
        <AdaptiveOptionSelector
          label="Payment method"
          options={PAYMENT_METHODS}
          {...form.selection('method')}
          hint={
            form.values.method === 'cash' ? 'From the drawer? Enter it under Expenses as Payroll.' : undefined
          }
        />
        {form.values.method === 'cash' ? null : (
          <TextField
            label="Payment reference"
            required={only !== undefined}
            {...form.text('referenceNumber')}
          />
        )}
        <TextField label="Payment note (optional)" {...form.text('notes')} />
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
        {only
          ? null
          : rows.map(({ id, employee, due }) => (
              <View key={id} style={atoms.rowMd}>
                <AppText translate={false} style={atoms.fill}>
                  {employee.fullName}
                </AppText>
                <AppText translate={false} style={styles.due}>
                  {formatPeso(due)}
                </AppText>
              </View>
            ))}
      </View>
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({
  total: { fontSize: 32, lineHeight: 40, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  early: {
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.warningSoft,
    color: '#7A4100',
  },
  refused: { padding: spacing.md, borderRadius: radii.md, backgroundColor: colors.dangerSoft },
  slip: { minHeight: 48, alignItems: 'center', borderBottomWidth: 1, borderBottomColor: colors.border },
  due: { fontVariant: ['tabular-nums'], fontWeight: fontWeight.semibold },
});
