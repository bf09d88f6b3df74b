import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, useWindowDimensions, View, type ViewStyle } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { breakpoints, colors, fontSize, fontWeight, radii, shadows, spacing } from '@/ui/tokens';

export interface ShellCardProps {
  title: string;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** Cards side by side in a wrapping row; one below another on a phone. */
export function ShellCard({ title, children, style }: ShellCardProps) {
  const { width } = useWindowDimensions();
  return (
    <View style={[styles.card, width < breakpoints.mobile && styles.onPhone, style]}>
      <View style={styles.bar} />
      <AppText role="heading" style={styles.title}>
        {title}
      </AppText>
      <View style={atoms.gapMd}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    flexGrow: 1,
    flexShrink: 1,
    flexBasis: 320,
    minWidth: 0,
    padding: spacing.xxl,
    gap: spacing.lg,
    backgroundColor: colors.surface,
    borderRadius: radii.xl,
    borderWidth: 1,
    borderColor: colors.accentSoft,
    ...shadows.card,
  },
  onPhone: { flexBasis: 'auto', width: '100%', padding: spacing.xl },
  bar: { height: 4, borderRadius: radii.pill, backgroundColor: colors.brandTextSoft },
  title: { color: colors.text, fontSize: fontSize.subtitle, fontWeight: fontWeight.semibold },
});
