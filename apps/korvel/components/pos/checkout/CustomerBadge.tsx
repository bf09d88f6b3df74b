import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Customer } from '@/apps/korvel/offline/customers/records';
import { AppText } from '@/ui/AppText';
import { colors, fontWeight, spacing } from '@/ui/tokens';

/** Who it is, as every list and card shows them. */
export function CustomerBadge({
  customer: { customerName, phone },
  children,
}: {
  customer: Customer;
  children?: ReactNode;
}) {
  return (
    <View style={styles.row}>
      <View aria-hidden style={styles.mark}>
        <AppText translate={false} style={styles.initial}>
          {customerName.trim().charAt(0).toUpperCase()}
        </AppText>
      </View>
      <View style={styles.words}>
        <AppText translate={false} numberOfLines={1} style={styles.name}>
          {customerName}
        </AppText>
        {phone ? (
          <AppText translate={false} muted variant="caption" numberOfLines={1}>
            {phone}
          </AppText>
        ) : null}
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  mark: {
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 18,
    backgroundColor: colors.brand,
  },
  initial: { color: colors.textOnBrand, fontWeight: fontWeight.bold },
  words: { flex: 1, minWidth: 0 },
  name: { fontWeight: fontWeight.semibold },
});
