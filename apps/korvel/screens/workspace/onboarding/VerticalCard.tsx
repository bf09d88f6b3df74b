import { Image, StyleSheet, View } from 'react-native';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { ChoiceMark } from './ChoiceMark';
import { ChoicePill } from './ChoicePill';

export interface VerticalCardProps {
  vertical: Edition;
  chosen: boolean;
  onChoose: () => void;
}

export function VerticalCard({ vertical, chosen, onChoose }: VerticalCardProps) {
  const { name, accent, soft, tagline, description, capabilities, logo, isFoundation } = vertical;
  const chosenLook = {
    borderColor: accent,
    backgroundColor: soft,
    boxShadow: `0 8px 20px ${accent}29`,
  };
  return (
    <Tappable
      role="radio"
      aria-checked={chosen}
      aria-label={fillText('Choose {name}', { name })}
      onPress={onChoose}
      hoveredStyle={chosen ? undefined : styles.hovered}
      style={[styles.card, chosen && chosenLook]}
    >
      <View style={[styles.rail, { backgroundColor: accent }]} />
      <Image source={logo} resizeMode="contain" style={styles.logo} aria-hidden />
      <View style={atoms.words}>
        <View style={atoms.line}>
          <AppText translate={false} numberOfLines={1} style={styles.name}>
            {name}
          </AppText>
          {isFoundation ? <KitStatusChip label="Foundation" tone="warning" /> : null}
        </View>
        <AppText style={[styles.tagline, chosen && { color: accent }]}>{tagline}</AppText>
        <AppText muted variant="caption" style={styles.description}>
          {description}
        </AppText>
        <View style={styles.pills}>
          {capabilities.map((capability) => (
            <ChoicePill key={capability} label={capability} soft={chosen ? colors.surface : soft} />
          ))}
        </View>
      </View>
      <ChoiceMark chosen={chosen} accent={accent} />
    </Tappable>
  );
}

const styles = StyleSheet.create({
  card: {
    flexGrow: 1,
    flexBasis: 320,
    flexDirection: 'row',
    gap: spacing.md,
    padding: spacing.md,
    paddingLeft: spacing.lg,
    borderWidth: 1.5,
    borderColor: colors.border,
    borderRadius: radii.lg,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  hovered: { borderColor: colors.borderStrong },
  rail: { position: 'absolute', left: 0, top: 0, bottom: 0, width: 4 },
  logo: { width: 44, height: 44, borderRadius: 10 },
  name: { flexShrink: 1, fontSize: 16, lineHeight: 21, fontWeight: fontWeight.bold },
  tagline: { fontSize: 13, lineHeight: 18, fontWeight: fontWeight.semibold },
  description: { fontWeight: fontWeight.regular },
  pills: { flexDirection: 'row', flexWrap: 'wrap', gap: 4, marginTop: 6 },
});
