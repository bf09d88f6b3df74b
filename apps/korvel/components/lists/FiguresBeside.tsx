import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { atoms } from '@/ui/atoms';
import { breakpoints, sizing, spacing } from '@/ui/tokens';

/** Where there is room, the figures stay in sight beside their list. */
export function FiguresBeside({
  figures,
  children,
}: {
  figures: ReactNode;
  /** Given what scrolls with the list. */
  children: (above: ReactNode) => ReactNode;
}) {
  const { width } = useWindowDimensions();
  if (width < breakpoints.tablet) return children(figures);
  return (
    <View style={styles.columns}>
      <ScrollView style={styles.figures} contentContainerStyle={styles.content}>
        {figures}
      </ScrollView>
      <View style={atoms.fill}>{children(null)}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  columns: {
    flex: 1,
    minHeight: 0,
    flexDirection: 'row',
    width: '100%',
    maxWidth: sizing.contentMaxWidth,
    alignSelf: 'center',
  },
  figures: { flexGrow: 0, width: 360 },
  content: { paddingVertical: spacing.md, paddingLeft: spacing.md, gap: spacing.md },
});
