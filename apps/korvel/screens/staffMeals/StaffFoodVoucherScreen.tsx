import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useCloudLost } from '@/apps/korvel/components/sync/useIsAlone';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { pageStaffVouchers, type StaffFoodVoucher } from '@/apps/korvel/services/pos/payments/staffVouchers';
import { priceColumn } from '@/apps/korvel/services/printing/exportTable';
import { menuPictures } from '@/apps/korvel/services/shell/menuPictures';
import { sendRefusedAgain } from '@/apps/korvel/services/sync/sendRefusedAgain';
import { confirm } from '@/platform/device/dialogs';
import { formatPeso } from '@/platform/values/money';
import { nearTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { fontSize, fontWeight, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { StaffMealForm } from './StaffMealForm';

const kindNames = { employer_allowance: 'Employer allowance', staff_charge: 'Staff payable' };

const columns: ReadonlyArray<RecordColumn<StaffFoodVoucher>> = [
  { title: 'Employee', value: ({ employeeName }) => employeeName },
  { title: 'Date', value: ({ createdAt }) => createdAt, text: ({ createdAt }) => nearTimeText(createdAt) },
  { title: 'Who pays', value: ({ accountingKind }) => kindNames[accountingKind], isWord: true },
  { title: 'Deduct on payroll', value: ({ isOnPay }) => (isOnPay ? 'Yes' : 'No'), isWord: true },
  { title: 'Details', value: ({ details }) => details },
  { title: 'Receipt', value: ({ receiptNumber }) => receiptNumber },
  priceColumn('Amount', ({ amount }) => amount),
];

const marks = {
  pending: { label: 'Not uploaded yet', tone: 'warning' },
  failed: { label: 'Not uploaded', tone: 'danger' },
} as const;

/** Lists what the staff ate, on the house or on their pay. */
export function StaffFoodVoucherScreen() {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const scope = { businessId, branchId };
  const [isAdding, setAdding] = useState(false);
  // While there is a network, nothing waits for long.
  const isLost = useCloudLost() !== undefined;
  const found = useRecordPages({
    of: scope,
    domains: ['transactions'],
    page: (after, limit) => pageStaffVouchers(scope, { after, limit }),
  });
  const { value: employees = [] } = useLoaded({
    of: scope,
    domains: ['employees'],
    load: async () =>
      (await employeeService.listAllEmployees(businessId, branchId)).filter(
        ({ status }) => status === 'active',
      ),
  });
  async function add() {
    if (employees.length > 0) return setAdding(true);
    const question = {
      title: 'No staff yet.',
      message: 'A staff meal is written down for somebody who works here.',
      confirmLabel: 'Add employee',
    };
    if (await confirm(question)) void pushRoute('/korvel/roles?employeeId=new');
  }
  return (
    <KorvelShell subtitle="Employer meal allowances and staff-payable food charges" fillHeight showHeader>
      <RecordList
        found={found}
        columns={columns}
        isNeverTable
        card={(voucher) => <VoucherCard voucher={voucher} isLost={isLost} />}
        onOpen={({ receiptNumber }) =>
          void pushRoute(`/korvel/transactions?receipt=${encodeURIComponent(receiptNumber)}`)
        }
        exported={{ fileName: 'staff-meals', title: 'Staff Food Vouchers' }}
        acts={[{ label: 'Add Staff Meal', onPress: add }]}
        empty={{
          picture: menuPictures.tables,
          title: 'No staff meals recorded.',
          subtitle: 'Write down what the staff eats, on the house or on their pay.',
        }}
      />
      {isAdding ? (
        <StaffMealForm
          scope={scope}
          vertical={vertical.id}
          employees={employees}
          onClose={() => setAdding(false)}
        />
      ) : null}
    </KorvelShell>
  );
}

function VoucherCard({ voucher, isLost }: { voucher: StaffFoodVoucher; isLost: boolean }) {
  const say = useVisibleText();
  const { action, act } = useAction<'retry'>();
  const { employeeName, accountingKind, isOnPay, isVoided, createdAt, amount, details, syncStatus } = voucher;
  const said = [say(kindNames[accountingKind]), isOnPay && say('payroll deduction'), nearTimeText(createdAt)];
  const mark =
    syncStatus === 'failed' || (syncStatus === 'pending' && isLost) ? marks[syncStatus] : undefined;
  return (
    <View style={styles.card}>
      <View style={atoms.words}>
        <AppText translate={false} style={styles.name}>
          {employeeName}
        </AppText>
        <AppText translate={false} muted variant="caption">
          {said.filter(Boolean).join(' · ')}
        </AppText>
        {details ? (
          <AppText translate={false} muted variant="caption" numberOfLines={2}>
            {details}
          </AppText>
        ) : null}
      </View>
      <View style={styles.end}>
        <AppText translate={false} style={[styles.name, isVoided && styles.void]}>
          {formatPeso(amount)}
        </AppText>
        {isVoided ? <KitStatusChip label="Voided" tone="danger" /> : null}
        {mark ? <KitStatusChip {...mark} /> : null}
        {syncStatus === 'failed' ? (
          <KitButton
            compact
            tone="quiet"
            label="Retry"
            busy={action === 'retry'}
            onPress={() => act('retry', sendRefusedAgain)}
          />
        ) : null}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: spacing.md, paddingVertical: 10 },
  name: { fontSize: fontSize.bodyLarge, fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'] },
  end: { alignItems: 'flex-end', gap: 4 },
  void: { textDecorationLine: 'line-through' },
});
