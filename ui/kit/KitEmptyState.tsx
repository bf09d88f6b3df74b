import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { colors, fontWeight } from '@/ui/tokens';

export interface KitEmptyStateProps {
  title: string;
  subtitle?: string;
}

export function KitEmptyState({ title, subtitle }: KitEmptyStateProps) {
  return (
    <View style={styles.column}>
      <AppText style={styles.title}>{title}</AppText>
      {subtitle ? <AppText style={styles.subtitle}>{subtitle}</AppText> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { alignItems: 'center', paddingVertical: 40, paddingHorizontal: 16, gap: 8 },
  title: { color: colors.text, fontSize: 14, fontWeight: fontWeight.bold, textAlign: 'center' },
  subtitle: {
    maxWidth: 360,
    color: colors.textMuted,
    fontSize: 11,
    lineHeight: 16,
    fontWeight: fontWeight.medium,
    textAlign: 'center',
  },
});
