import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii } from '@/ui/tokens';

export interface Figure {
  label: string;
  /** Already written out: "₱1,250.00". Absent: it could not be read, which is no zero. */
  value: string | undefined;
  hint?: string;
  /** False for a hint that says a name or a date. */
  isHintTranslated?: boolean;
  /** Something that needs looking at. */
  tone?: 'danger' | 'warning' | 'success';
  /** Opens what it is made of. */
  onPress?: () => void;
}

const TONES = {
  danger: { backgroundColor: '#FEF0F2', color: '#B91C1C' },
  warning: { backgroundColor: '#FFF3E4', color: '#9A5200' },
  success: { backgroundColor: '#E6FBF3', color: '#0B7A43' },
} as const;

function FigureCard({ label, value = '—', hint, isHintTranslated = true, tone, onPress }: Figure) {
  const look = tone && TONES[tone];
  return (
    <Tappable
      disabled={!onPress}
      onPress={onPress}
      hoveredStyle={atoms.softer}
      style={[styles.card, look && { backgroundColor: look.backgroundColor, borderColor: 'transparent' }]}
    >
      <AppText numberOfLines={2} style={[styles.label, look && { color: look.color }]}>
        {label}
      </AppText>
      <AppText translate="dates" numberOfLines={1} adjustsFontSizeToFit style={styles.value}>
        {value}
      </AppText>
      {hint ? (
        <AppText translate={isHintTranslated || 'dates'} numberOfLines={2} style={styles.hint}>
          {hint}
        </AppText>
      ) : null}
    </Tappable>
  );
}

/** Figures side by side, as many in a row as have the room to be read. */
export function FigureCards({ figures, isSmall }: { figures: readonly Figure[]; isSmall?: boolean }) {
  return (
    <View style={atoms.wrap}>
      {figures.map((figure) => (
        <View key={figure.label} style={[styles.place, isSmall && styles.smallPlace]}>
          <FigureCard {...figure} />
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  place: { flexGrow: 1, flexBasis: 132, minWidth: 0 },
  /** Three in a card on a phone. */
  smallPlace: { flexBasis: 84 },
  card: {
    flex: 1,
    gap: 2,
    minHeight: 84,
    padding: 10,
    borderRadius: radii.lg,
    ...cardSurface,
    shadowOpacity: 0,
    elevation: 0,
  },
  label: { color: colors.textMuted, fontSize: 12, lineHeight: 16, fontWeight: fontWeight.semibold },
  value: {
    color: colors.text,
    fontSize: 20,
    lineHeight: 27,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
  hint: { color: colors.neutralText, fontSize: 12, lineHeight: 16 },
});
