import { View } from 'react-native';
import type { HomeFigures, OrderToCome } from '@/apps/korvel/services/dashboard/homeFigures';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ShellIcChevronRight } from '@/ui/icons/shellIcons';
import { KitStatusChip, type KitStatusTone } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors } from '@/ui/tokens';
import { HomeCard } from './HomeCard';

const STATES: Readonly<Record<string, [label: string, tone: KitStatusTone]>> = {
  queued: ['Sent to kitchen', 'info'],
  preparing: ['Preparing', 'warning'],
  ready: ['Ready', 'success'],
  pending: ['Pending', 'neutral'],
};

/** Lists what customers have ordered for another day, the next one first. */
export function OrdersCard({
  orders,
  sums,
}: {
  orders: readonly OrderToCome[];
  sums: HomeFigures['orderSums'];
}) {
  const say = useVisibleText();
  const balanceText = (amount: number) => say(fillText('Balance {amount}', { amount: formatPeso(amount) }));
  return (
    <HomeCard
      title="Upcoming Advance Orders"
      route="/korvel/advance-orders"
      detail={<ShellIcChevronRight color={colors.textMuted} size={18} />}
    >
      {sums ? (
        <AppText translate={false} muted>
          {`${say(fillText('Deposits {amount}', { amount: formatPeso(sums.deposits) }))} · ${balanceText(sums.balance)}`}
        </AppText>
      ) : null}
      {orders.map(({ id, customer, number, balance, status }) => {
        const [label, tone] = STATES[status] ?? ['Pending', 'neutral'];
        return (
          <View key={id} style={atoms.lineMd}>
            <View style={atoms.words}>
              <AppText translate={!customer} numberOfLines={1} style={atoms.semibold}>
                {customer || 'Walk-in customer'}
              </AppText>
              <AppText translate={false} muted variant="caption">
                {[number, balanceText(balance)].filter(Boolean).join(' · ')}
              </AppText>
            </View>
            <KitStatusChip label={label} tone={tone} />
          </View>
        );
      })}
    </HomeCard>
  );
}
