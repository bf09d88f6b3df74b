import type { Debt } from '@/apps/korvel/services/customers/customerDebts';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { useVisibleText } from '@/ui/language/useVisibleText';

/** What a sum is made of, below it. One part is named alone: it is the sum. */
export function DebtLines({ debts, atRight = false }: { debts: readonly Debt[]; atRight?: boolean }) {
  const say = useVisibleText();
  return debts.map(({ part, amount }) => (
    <AppText
      key={part.label}
      translate={false}
      muted
      variant="caption"
      style={atRight && { textAlign: 'right' }}
    >
      {debts.length > 1 ? `${say(part.label)} ${formatPeso(amount)}` : say(part.label)}
    </AppText>
  ));
}
