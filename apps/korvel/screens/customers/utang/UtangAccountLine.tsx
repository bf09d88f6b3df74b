import { useRemoval } from '@/apps/korvel/components/forms/useRemoval';
import { sentThrough } from '@/apps/korvel/components/sync/sentThrough';
import type { CreditTransaction } from '@/apps/korvel/offline/customers/types';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { KitListRow } from '@/ui/kit/KitListRow';
import { useStoredText } from '@/ui/language/useVisibleText';
import { moduleColors } from '@/ui/tokens';

const detailsOf = (
  { createdAt, referenceNumber, paymentMethod, createdBy, sentBy }: CreditTransaction,
  say: (english: string) => string,
) =>
  [
    dayText(createdAt),
    paymentMethod && paymentMethodLabel(paymentMethod),
    referenceNumber,
    say(sentThrough(sentBy, createdBy) ?? ''),
  ]
    .filter(Boolean)
    .join(' · ');

/** Says where the money of a payment is once that is taken back, and how it is written down for whoever had paid it. */
async function afterwards(payment: CreditTransaction): Promise<string> {
  if ((payment.paymentMethod ?? 'cash') !== 'cash') {
    return 'It is owed again. If somebody else had paid it, record it for them.';
  }
  return (await creditService.isHandedOver(payment))
    ? 'Its cash was handed over, and stays there. If somebody else had paid it, record it for them as “Others”: no drawer has it any more.'
    : 'Its cash leaves the drawer. If somebody else had paid it, record it for them: it comes back in.';
}

interface UtangAccountLineProps {
  line: CreditTransaction;
  delta: number;
  /** What was owed after it. */
  balance: number;
  /** Whoever is here may undo it, and nobody has. */
  canBeUndone: boolean;
  onCancelUtang: () => void;
}

/** One line of an account. Pressed, it asks whether it was entered by mistake. */
export function UtangAccountLine(props: UtangAccountLineProps) {
  const { line, delta, balance, canBeUndone, onCancelUtang } = props;
  const say = useStoredText();
  const { ask } = useRemoval('Take back', {
    title: fillText('Take back {amount}?', { amount: formatPeso(line.amount) }),
    message: () => afterwards(line),
    failedTitle: 'The payment was not taken back',
    remove: () => creditService.takeBackPayment(line),
  });
  const undo = line.type === 'payment' ? ask : onCancelUtang;
  return (
    <KitListRow
      translate={false}
      title={say(line.description)}
      subtitle={detailsOf(line, say)}
      right={`${delta < 0 ? '−' : '+'}${formatPeso(Math.abs(delta))}`}
      rightColor={delta < 0 ? moduleColors.cash.dark : moduleColors.credit.dark}
      rightSub={
        <AppText translate={false} muted variant="caption">
          {formatPeso(balance)}
        </AppText>
      }
      onPress={canBeUndone ? undo : undefined}
    />
  );
}
