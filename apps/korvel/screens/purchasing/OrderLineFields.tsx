import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { PurchaseOrderItem } from '@/apps/korvel/offline/purchasing/types';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, radii, spacing } from '@/ui/tokens';
import { PagedLines } from './PagedLines';

interface OrderLineFieldsProps<L> {
  items: readonly PurchaseOrderItem[];
  /** What was typed so far, by item. */
  lines: Readonly<Record<string, L>>;
  /** Answers the first values for an item that another device adds while this is open. */
  startOf: (item: PurchaseOrderItem) => L;
  onChange: (lines: Readonly<Record<string, L>>) => void;
  error?: string;
  /** Nothing is to be done with it: its card steps back. */
  isLeft?: (line: L) => boolean;
  children: (item: PurchaseOrderItem, line: L, change: (next: Partial<L>) => void) => ReactNode;
}

/** A card with fields for each line of an order, and below them what is wrong with one. */
export function OrderLineFields<L extends object>({
  items,
  lines,
  startOf,
  onChange,
  error,
  isLeft,
  children,
}: OrderLineFieldsProps<L>) {
  return (
    <>
      <PagedLines items={items}>
        {(item) => {
          const line = lines[item.id] ?? startOf(item);
          return (
            <View key={item.id} style={[styles.line, isLeft?.(line) && styles.left]}>
              {children(item, line, (next) => onChange({ ...lines, [item.id]: { ...line, ...next } }))}
            </View>
          );
        }}
      </PagedLines>
      {error ? (
        <AppText role="alert" style={atoms.danger}>
          {error}
        </AppText>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  line: {
    gap: spacing.sm,
    padding: spacing.md,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radii.md,
  },
  left: { backgroundColor: colors.surfaceSubtle },
});
