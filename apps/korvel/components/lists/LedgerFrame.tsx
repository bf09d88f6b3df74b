import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { atoms } from '@/ui/atoms';
import { pageColumn } from '@/ui/pageColumn';
import { breakpoints, spacing } from '@/ui/tokens';

export const useHasRoomBeside = (): boolean => useWindowDimensions().width >= breakpoints.tablet;

export interface LedgerFrameProps {
  /** Tabs and sums. */
  above?: ReactNode;
  /** The record of the list that stands open, drawn by `DetailsFrame`. */
  panel: ReactNode;
  /** The list is a table that needs the width: its panel is as narrow as a phone's page. */
  isWideList?: boolean;
  /** Given what scrolls with the list. */
  children: (above: ReactNode) => ReactNode;
}

/** A list of accounts, and beside it the open one where there is room; else it lies over the list. */
export function LedgerFrame({ above, panel, isWideList = false, children }: LedgerFrameProps) {
  const isWide = useHasRoomBeside();
  return (
    <>
      {isWide && above ? <View style={styles.above}>{above}</View> : null}
      <View style={styles.sides}>
        <View style={atoms.fill}>{children(isWide ? null : above)}</View>
        {isWide && panel ? <View style={[styles.side, isWideList && styles.narrow]}>{panel}</View> : null}
      </View>
      {isWide ? null : panel}
    </>
  );
}

const styles = StyleSheet.create({
  above: { ...pageColumn, gap: spacing.md, paddingTop: spacing.md },
  // The list has margins of its own.
  sides: { ...pageColumn, paddingHorizontal: 0, flex: 1, minHeight: 0, flexDirection: 'row' },
  side: { flex: 1.2, minWidth: 0, paddingVertical: spacing.md, paddingRight: spacing.md },
  narrow: { flexGrow: 0, flexShrink: 0, flexBasis: 460 },
});
