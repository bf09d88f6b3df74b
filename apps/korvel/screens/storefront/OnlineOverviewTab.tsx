import { ScrollView, StyleSheet, View } from 'react-native';
import type { OnlineOverview } from '@/apps/korvel/services/storefront/onlineStoreService';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatGrid } from '@/ui/kit/KitStatGrid';
import { pageColumn } from '@/ui/pageColumn';
import { spacing } from '@/ui/tokens';
import { ShopLink } from './ShopLink';

interface OnlineOverviewTabProps {
  overview: OnlineOverview & { store: NonNullable<OnlineOverview['store']> };
  onTab: (tab: 'Online Products' | 'Customer Orders' | 'Store Settings') => void;
}

/** Shows first which orders wait, then how customers get here. */
export function OnlineOverviewTab({ overview, onTab }: OnlineOverviewTabProps) {
  const { store, published, waiting, open, sales } = overview;
  return (
    <ScrollView contentContainerStyle={styles.page}>
      {waiting > 0 ? (
        <KitSectionCard>
          <View style={atoms.lineWrap}>
            <AppText style={[atoms.fill, atoms.semibold]}>
              {waiting === 1
                ? 'One customer waits for your answer.'
                : fillText('{count} customers wait for your answer.', { count: waiting })}
            </AppText>
            <KitButton compact label="See orders" onPress={() => onTab('Customer Orders')} />
          </View>
        </KitSectionCard>
      ) : null}
      {published === 0 ? (
        <KitSectionCard title="Publish selected inventory">
          <View style={atoms.gapMd}>
            <AppText muted>Products are private until you publish them.</AppText>
            <KitButton label="Choose products" onPress={() => onTab('Online Products')} />
          </View>
        </KitSectionCard>
      ) : (
        <KitStatGrid
          stats={[
            { label: 'Online sales', value: formatPeso(sales), color: '#6D28D9' },
            {
              label: 'Needs approval',
              value: String(waiting),
              color: '#9A5200',
              onPress: () => onTab('Customer Orders'),
            },
            {
              label: 'Open orders',
              value: String(open),
              color: '#1D4FC7',
              onPress: () => onTab('Customer Orders'),
            },
            {
              label: 'Published products',
              value: String(published),
              color: '#0F766E',
              onPress: () => onTab('Online Products'),
            },
          ]}
        />
      )}
      <ShopLink kind="online" shop={store}>
        <KitButton compact tone="quiet" label="Store settings" onPress={() => onTab('Store Settings')} />
      </ShopLink>
      <KitSectionCard title="Approval-first checkout">
        <AppText muted>
          An order keeps its goods for a while. Once you have approved it, the customer is told when and how
          to pay, and it becomes a bill at your till.
        </AppText>
      </KitSectionCard>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: {
    ...pageColumn,
    gap: spacing.md,
    paddingVertical: spacing.md,
  },
});
