import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { colors, fontWeight, radii } from '@/ui/tokens';

export type KitStatusTone = 'success' | 'warning' | 'danger' | 'info' | 'neutral';

export interface KitStatusChipProps {
  label: string;
  tone?: KitStatusTone;
  /** In place of the tone's text colour. */
  color?: string;
  /** In place of the tone's background. */
  soft?: string;
}

const tones: Record<KitStatusTone, { color: string; soft: string }> = {
  success: { color: '#0B7A43', soft: '#E8FBEF' },
  warning: { color: '#9A5200', soft: '#FBF0E2' },
  danger: { color: '#B91C1C', soft: '#FEECEC' },
  info: { color: '#1D4FC7', soft: '#EAF1FF' },
  neutral: { color: colors.neutralText, soft: colors.neutralSoft },
};

export function KitStatusChip({ label, tone = 'neutral', color, soft }: KitStatusChipProps) {
  const look = tones[tone];
  return (
    <View style={[styles.pill, { backgroundColor: soft ?? look.soft }]}>
      <AppText numberOfLines={1} style={[styles.label, { color: color ?? look.color }]}>
        {label}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  pill: {
    alignSelf: 'flex-start',
    borderRadius: radii.pill,
    paddingHorizontal: 10,
    paddingVertical: 4,
    maxWidth: '100%',
  },
  label: { fontSize: 12, lineHeight: 16, fontWeight: fontWeight.semibold },
});
