import { paidForNothing } from '@/apps/korvel/offline/purchasing/billEntries';
import type { Bill } from '@/apps/korvel/services/purchasing/billService';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { fontWeight } from '@/ui/tokens';

/** Somebody has paid a bill that another had paid, or called off, neither hearing of the other. */
export function PaidTooMuch({ bill }: { bill: Bill }) {
  const forNothing = paidForNothing(bill);
  if (bill.balance >= 0 && forNothing === 0) return null;
  return (
    <AppText role="status" style={{ color: '#9A5200', fontWeight: fontWeight.semibold }}>
      {forNothing > 0
        ? fillText('{amount} was paid, though somebody else had cancelled the bill.', {
            amount: formatPeso(forNothing),
          })
        : fillText('{amount} was paid too much: two people have paid it.', {
            amount: formatPeso(-bill.balance),
          })}
    </AppText>
  );
}
