import { View } from 'react-native';
import type { OrderToCome } from '@/apps/korvel/services/dashboard/homeFigures';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ShellIcChevronRight } from '@/ui/icons/shellIcons';
import { KitStatusChip, type KitStatusTone } from '@/ui/kit/KitStatusChip';
import { colors } from '@/ui/tokens';
import { HomeCard } from './HomeCard';

const STATES: Readonly<Record<string, [label: string, tone: KitStatusTone]>> = {
  queued: ['Sent to kitchen', 'info'],
  preparing: ['Preparing', 'warning'],
  ready: ['Ready', 'success'],
  pending: ['Pending', 'neutral'],
};

/** What customers have ordered for another day, the next one first. */
export function OrdersCard({ orders }: { orders: readonly OrderToCome[] }) {
  return (
    <HomeCard
      title="Upcoming Advance Orders"
      route="/korvel/advance-orders"
      detail={<ShellIcChevronRight color={colors.textMuted} size={18} />}
    >
      {orders.map(({ id, customer, balance, status }) => {
        const [label, tone] = STATES[status] ?? ['Pending', 'neutral'];
        return (
          <View key={id} style={atoms.lineMd}>
            <View style={atoms.words}>
              <AppText translate={!customer} numberOfLines={1} style={atoms.semibold}>
                {customer || 'Walk-in customer'}
              </AppText>
              <AppText muted>{fillText('Balance {amount}', { amount: formatPeso(balance) })}</AppText>
            </View>
            <KitStatusChip label={label} tone={tone} />
          </View>
        );
      })}
    </HomeCard>
  );
}
