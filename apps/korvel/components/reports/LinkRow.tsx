import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import type { LineIcon } from '@/ui/icons/lineIcons';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, moduleColors, radii, spacing } from '@/ui/tokens';

export interface LinkRowProps {
  icon: LineIcon;
  title: string;
  subtitle?: string;
  onPress: () => void;
  /** The first one of a card has no line above it. */
  isFirst?: boolean;
}

/** A row that opens a list. */
export function LinkRow({ icon: Icon, title, subtitle, onPress, isFirst = false }: LinkRowProps) {
  return (
    <Tappable onPress={onPress} hoveredStyle={atoms.softer} style={[styles.row, !isFirst && styles.line]}>
      <View style={styles.icon}>
        <Icon size={21} color={moduleColors.reports.primary} strokeWidth={1.9} />
      </View>
      <View style={atoms.words}>
        <AppText numberOfLines={2} style={styles.title}>
          {title}
        </AppText>
        {subtitle ? (
          <AppText numberOfLines={2} style={styles.subtitle}>
            {subtitle}
          </AppText>
        ) : null}
      </View>
      <ChevronRight size={20} color={colors.textMuted} />
    </Tappable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 62,
    paddingHorizontal: spacing.md,
    paddingVertical: 10,
  },
  line: { borderTopWidth: 1, borderTopColor: colors.border },
  icon: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    backgroundColor: moduleColors.reports.soft,
  },
  title: { fontSize: 14.5, lineHeight: 19, fontWeight: fontWeight.bold },
  subtitle: { color: colors.neutralText, fontSize: 12.5, lineHeight: 17 },
});
