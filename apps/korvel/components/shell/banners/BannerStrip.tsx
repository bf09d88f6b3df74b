import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';

export interface BannerStripProps {
  /** Before the words. */
  picture?: ReactNode;
  title: string;
  /** False for a title that is in the reader's language already. */
  translate?: boolean;
  detail: string;
  /** Buttons for what can be done about it. */
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** One of the messages above a screen: a title, a sentence and a button. */
export function BannerStrip({ picture, title, translate, detail, children, style }: BannerStripProps) {
  return (
    <View role="status" style={[styles.strip, style]}>
      {picture}
      <View style={atoms.fill}>
        <AppText translate={translate} style={styles.title}>
          {title}
        </AppText>
        <AppText muted style={styles.detail}>
          {detail}
        </AppText>
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.sm,
    backgroundColor: colors.surface,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  title: { fontSize: fontSize.bodyLarge, fontWeight: fontWeight.bold },
  detail: { fontSize: 12, lineHeight: 16 },
});
