import { View } from 'react-native';
import { instantText } from '@/apps/korvel/components/orders/eventText';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import type { ReceivedPayment } from '@/apps/korvel/services/orders/orderPayments';
import { formatPeso } from '@/platform/values/money';
import { KitListRow } from '@/ui/kit/KitListRow';
import { useVisibleText } from '@/ui/language/useVisibleText';

interface PaymentRowsProps {
  payments: readonly ReceivedPayment[];
  /** Called when another page opens: a dialog would lie over it. */
  onLeave?: () => void;
}

/**
 * Lists what was paid for an order. Each payment opens its receipt, where it is printed again, voided or
 * refunded.
 */
export function PaymentRows({ payments, onLeave }: PaymentRowsProps) {
  const say = useVisibleText();
  const maySee = useCan('transactions.view');
  return (
    <View>
      {payments.map(({ id, saleId, createdAt, method, referenceNumber, check, amount }) => (
        <KitListRow
          key={id}
          translate={false}
          title={[say(paymentMethodLabel(method)), referenceNumber].filter(Boolean).join(' · ')}
          subtitle={[instantText(createdAt), check && say(check.status)].filter(Boolean).join(' · ')}
          right={formatPeso(amount)}
          onPress={
            maySee && saleId
              ? () => {
                  onLeave?.();
                  void pushRoute(`/korvel/transactions?sale=${saleId}`);
                }
              : undefined
          }
        />
      ))}
    </View>
  );
}
