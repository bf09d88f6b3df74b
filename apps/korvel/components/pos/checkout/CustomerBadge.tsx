import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Customer } from '@/apps/korvel/offline/customers/records';
import { AppText } from '@/ui/AppText';
import { KitNameMark } from '@/ui/kit/KitNameMark';
import { fontWeight, spacing } from '@/ui/tokens';

/** Who it is, as every list and card shows them. */
export function CustomerBadge({
  customer: { customerName, phone, address },
  children,
}: {
  customer: Customer;
  children?: ReactNode;
}) {
  return (
    <View style={styles.row}>
      <KitNameMark name={customerName} />
      <View style={styles.words}>
        <AppText translate={false} numberOfLines={1} style={styles.name}>
          {customerName}
        </AppText>
        {phone || address ? (
          <AppText translate={false} muted variant="caption" numberOfLines={1}>
            {phone || address}
          </AppText>
        ) : null}
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  words: { flex: 1, minWidth: 0 },
  name: { fontWeight: fontWeight.semibold },
});
