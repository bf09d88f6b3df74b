import type { Bill } from '@/apps/korvel/services/purchasing/billService';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { fontWeight } from '@/ui/tokens';

/** Two people have paid a bill, neither hearing of the other. */
export const PaidTooMuch = ({ bill: { balance } }: { bill: Bill }) =>
  balance < 0 ? (
    <AppText role="status" style={{ color: '#9A5200', fontWeight: fontWeight.semibold }}>
      {fillText('{amount} was paid too much: two people have paid it.', { amount: formatPeso(-balance) })}
    </AppText>
  ) : null;
