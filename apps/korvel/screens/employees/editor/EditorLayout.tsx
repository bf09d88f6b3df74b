import { Children, type ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { spacing } from '@/ui/tokens';

/** From this width on, parts stand beside each other. */
const WIDE = 760;

/** Puts parts beside each other where there is room. */
export function Columns({ children }: { children: ReactNode }) {
  const isWide = useWindowDimensions().width >= WIDE;
  if (!isWide) return <View style={atoms.gapLg}>{children}</View>;
  return (
    <View style={styles.columns}>
      {Children.toArray(children).map((child, index) => (
        // Parts have no names of their own, and never change places.
        // biome-ignore lint/suspicious/noArrayIndexKey: they stay where they are
        <View key={index} style={styles.column}>
          {child}
        </View>
      ))}
    </View>
  );
}

export const Part = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={styles.part}>
    <AppText variant="heading">{title}</AppText>
    {children}
  </View>
);

/** Keeps a field from taking more height than it needs. */
export const Line = ({ children }: { children: ReactNode }) => <View style={atoms.row}>{children}</View>;

/** Two short fields in a line; below each other where a phone is too narrow for their labels. */
export const Pair = ({ children }: { children: ReactNode }) => (
  <View style={atoms.wrap}>
    {Children.map(children, (child) => (
      <View style={styles.half}>{child}</View>
    ))}
  </View>
);

const styles = StyleSheet.create({
  columns: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xl },
  column: { flexGrow: 1, flexBasis: 360, flexShrink: 1, minWidth: 0 },
  part: { gap: spacing.sm },
  half: { flexGrow: 1, flexBasis: 150, minWidth: 0 },
});
