import { Image, StyleSheet, View } from 'react-native';
import { RemovalButton } from '@/apps/korvel/components/forms/RemovalButton';
import { DetailsFrame } from '@/apps/korvel/components/lists/DetailsFrame';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { receiptOf } from '@/apps/korvel/services/purchasing/expenseReceipts';
import { expenseService } from '@/apps/korvel/services/purchasing/expenseService';
import { cashGoesBack, paymentAuditLabel } from '@/apps/korvel/services/purchasing/paymentTexts';
import { ownPicture } from '@/platform/cloud/ownPicture';
import { dayText } from '@/platform/values/businessDate';
import { joinSentences } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { FactList } from '@/ui/lists/FactList';
import { radii } from '@/ui/tokens';

export interface ExpenseDetailsProps {
  branch: BranchScope;
  id: string;
  /** Beside the list that it was opened from. */
  isBeside: boolean;
  onClose: () => void;
}

export function ExpenseDetails({ branch, id, isBeside, onClose }: ExpenseDetailsProps) {
  const say = useVisibleText();
  const mayDelete = useCan('expenses.delete');
  const { value } = useLoaded({
    of: [branch, id],
    domains: ['expenses', 'purchase_orders', 'files'],
    async load() {
      const expense = await expenseService.getExpense(branch, id);
      return expense && { expense, receipt: ownPicture(await receiptOf(expense)) };
    },
  });
  if (!value) return null;
  const { expense, receipt } = value;
  return (
    <DetailsFrame
      isBeside={isBeside}
      isShort
      title={expense.description}
      subtitle={formatPeso(expense.amount)}
      onClose={onClose}
      footer={
        mayDelete ? (
          <RemovalButton
            title="Delete this expense?"
            message={joinSentences([
              expense.purchaseOrderId ? 'Its purchase order can be recorded again.' : undefined,
              cashGoesBack(expense) ?? 'It no longer counts as spent.',
            ])}
            failedTitle="The expense was not deleted"
            remove={() => expenseService.deleteExpense(branch, id)}
            onRemoved={onClose}
          />
        ) : null
      }
    >
      <View style={atoms.gapSm}>
        <FactList
          facts={[
            ['Date', dayText(expense.date)],
            ['Category', say(expense.categoryName)],
            ['Payment', say(paymentAuditLabel('expense', expense))],
            ['Who paid', expense.paidBy],
            ['Note', expense.paymentNotes],
          ]}
        />
        {receipt ? (
          <Image
            source={{ uri: receipt }}
            resizeMode="contain"
            aria-label={say('Picture of the receipt')}
            style={styles.receipt}
          />
        ) : null}
      </View>
    </DetailsFrame>
  );
}

const styles = StyleSheet.create({ receipt: { width: '100%', height: 320, borderRadius: radii.sm } });
