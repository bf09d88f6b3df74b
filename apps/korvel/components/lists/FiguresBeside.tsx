import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { atoms } from '@/ui/atoms';
import { pageColumn } from '@/ui/pageColumn';
import { spacing } from '@/ui/tokens';
import { useHasRoomBeside } from './LedgerFrame';

/** Where there is room, the figures stay in sight beside their list. */
export function FiguresBeside({
  figures,
  panel,
  children,
}: {
  figures: ReactNode;
  /** The record of the list that stands open, drawn by `DetailsFrame`. */
  panel?: ReactNode;
  /** Given what scrolls with the list. */
  children: (above: ReactNode) => ReactNode;
}) {
  if (!useHasRoomBeside()) {
    return (
      <>
        {children(figures)}
        {panel}
      </>
    );
  }
  return (
    <View style={styles.columns}>
      <ScrollView style={styles.figures} contentContainerStyle={styles.content}>
        {figures}
      </ScrollView>
      <View style={atoms.fill}>{children(null)}</View>
      {panel ? <View style={styles.panel}>{panel}</View> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  columns: {
    flex: 1,
    minHeight: 0,
    flexDirection: 'row',
    ...pageColumn,
    // The list has margins of its own.
    paddingHorizontal: 0,
  },
  figures: { flexGrow: 0, width: 360 },
  panel: { flex: 1, minWidth: 0, paddingVertical: spacing.md, paddingRight: spacing.md },
  content: { paddingVertical: spacing.md, paddingLeft: spacing.md, gap: spacing.md },
});
