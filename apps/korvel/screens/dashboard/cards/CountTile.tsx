import { StyleSheet, View } from 'react-native';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import type { LineIcon } from '@/ui/icons/lineIcons';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

const TONES = {
  danger: { ink: '#B91C1C', soft: '#FFF0F2', border: '#F5B8C0' },
  warning: { ink: '#9A5200', soft: '#FFF4E2', border: '#F6D39B' },
  neutral: { ink: '#475569', soft: '#F8FAFC', border: '#CBD5E1' },
  info: { ink: '#1D4FC7', soft: '#EAF1FF', border: '#B7CFFB' },
} as const;

export interface CountTileProps {
  /** Undefined until it is known: the tile keeps its place. */
  count: number | undefined;
  label: string;
  tone: keyof typeof TONES;
  icon: LineIcon;
  route: string;
}

/** How many of something need a look, and the way there. */
export function CountTile({ count, label, tone, icon: Icon, route }: CountTileProps) {
  const { ink, soft, border } = TONES[tone];
  return (
    <Tappable
      onPress={() => pushRoute(route)}
      hoveredStyle={{ borderColor: ink }}
      style={[styles.tile, { backgroundColor: soft, borderColor: border }]}
    >
      <View style={atoms.line}>
        <AppText translate={false} style={[atoms.fill, styles.count]}>
          {count === undefined ? '…' : count > 999 ? '999+' : count}
        </AppText>
        <Icon color={ink} size={20} />
      </View>
      <AppText numberOfLines={2} style={[styles.label, { color: ink }]}>
        {label}
      </AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  tile: {
    flex: 1,
    // Narrower, its longest word would be cut.
    minWidth: 100,
    // A single one is as wide as a phone, and no banner on a desk.
    maxWidth: 420,
    gap: 2,
    padding: spacing.md,
    borderRadius: radii.lg,
    borderWidth: 1,
  },
  count: { color: colors.text, fontSize: 24, lineHeight: 30, fontWeight: fontWeight.bold },
  // Beside more tiles its words take two lines.
  label: { minHeight: 34, fontSize: 13, lineHeight: 17, fontWeight: fontWeight.bold },
});
