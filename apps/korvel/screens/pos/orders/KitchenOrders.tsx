import { StyleSheet, View } from 'react-native';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { saleTimeText } from '@/apps/korvel/components/pos/saleTimeText';
import { shortNumber } from '@/apps/korvel/components/sales/soldText';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { OperationalOrder } from '@/apps/korvel/services/orders/operationalOrder';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { orderTypesOf } from '@/apps/korvel/services/pos/orderTypes';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, radii, spacing } from '@/ui/tokens';

interface KitchenOrdersProps {
  scope: BranchScope;
  onPrint: (order: OperationalOrder) => Promise<unknown>;
  onClose: () => void;
}

function stateOf({ status, servingStatus }: OperationalOrder) {
  if (status === 'cancelled') return { label: 'Cancelled', tone: 'danger' } as const;
  if (servingStatus === 'served') return { label: 'Complete', tone: 'success' } as const;
  if (servingStatus === 'ready') return { label: 'Ready', tone: 'success' } as const;
  if (servingStatus === 'preparing') return { label: 'Preparing', tone: 'warning' } as const;
  return status === 'paid'
    ? ({ label: 'Paid', tone: 'success' } as const)
    : ({ label: 'Pending', tone: 'warning' } as const);
}

/** What the kitchen was told last, to look something up or to print a lost slip again. */
export function KitchenOrders({ scope, onPrint, onClose }: KitchenOrdersProps) {
  const say = useVisibleText();
  const { value: orders } = useLoaded({
    of: scope,
    domains: ['operations'],
    load: () => verticalPosService.listLatestOrders(scope),
  });
  return (
    <PanelFrame title="Order history" onClose={onClose}>
      {orders?.length === 0 ? <KitEmptyState title="No orders yet" /> : null}
      {orders?.map((order) => {
        const lines = order.lines.filter(({ status }) => status !== 'cancelled');
        const type = orderTypesOf(order.vertical ?? 'resto').find(({ id }) => id === order.orderType);
        const count = lines.reduce((sum, { quantity }) => sum + quantity, 0);
        return (
          <View key={order.id} style={styles.order}>
            <View style={atoms.fill}>
              <AppText translate={false} style={atoms.bold}>
                {`#${shortNumber(order.orderNumber ?? '')}`}
              </AppText>
              <AppText translate={false} muted variant="caption">
                {[
                  saleTimeText(order.createdAt ?? '')[1],
                  order.tableLabel ?? say(type?.label ?? 'Counter'),
                  say(fillText('Items: {count}', { count })),
                ].join(' · ')}
              </AppText>
            </View>
            <KitStatusChip {...stateOf(order)} />
            {lines.length > 0 ? (
              <KitButton
                compact
                tone="quiet"
                label="Print"
                accessibilityLabel={fillText('Print the slip of {number}', {
                  number: order.orderNumber ?? '',
                })}
                onPress={() => onPrint(order)}
              />
            ) : null}
          </View>
        );
      })}
    </PanelFrame>
  );
}

const styles = StyleSheet.create({
  order: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
});
