import { Image, StyleSheet, View } from 'react-native';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { FIRST_SALE } from '@/apps/korvel/services/learning/learningStores';
import { menuPictures } from '@/apps/korvel/services/shell/menuPictures';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useGuidedTarget, useGuidedWalkthrough } from '@/ui/context/guidedWalkthrough';
import { ShellIcPOS } from '@/ui/icons/shellIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

export interface FirstSaleCardProps {
  /** Says what the trade does at its till. */
  hint: string;
  accent: string;
  soft: string;
}

/** On the first day there is one thing to do. */
export function FirstSaleCard({ hint, accent, soft }: FirstSaleCardProps) {
  // The card stands for the till's tile.
  const { ref } = useGuidedTarget('/korvel/pos');
  const { active, ready, startTask } = useGuidedWalkthrough();
  return (
    <View style={[styles.card, { borderColor: accent, backgroundColor: soft }]}>
      <View style={[atoms.lineMd, styles.words]}>
        <Image source={menuPictures.pos} resizeMode="contain" aria-hidden style={styles.picture} />
        <View style={atoms.words}>
          <AppText role="heading" style={styles.title}>
            Make your first sale
          </AppText>
          <AppText muted>{hint}</AppText>
        </View>
      </View>
      <View style={styles.buttons}>
        <KitButton
          ref={ref}
          label="Sell"
          icon={<ShellIcPOS color={colors.textOnBrand} size={20} />}
          // A till that also writes quotations would open with one.
          onPress={() => pushRoute('/korvel/pos?mode=sale')}
        />
        {ready && !active ? (
          <KitButton
            tone="secondary"
            label="Show me how"
            onPress={() => startTask({ id: FIRST_SALE, title: 'Make your first sale' }, '/korvel/pos', 'POS')}
          />
        ) : null}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.lg,
    borderRadius: radii.xl,
    borderWidth: 1.5,
  },
  // Side by side where both have room, else the button below, as wide as the card.
  words: { flexGrow: 3, flexShrink: 1, flexBasis: 260 },
  buttons: { flexGrow: 1, flexBasis: 240, gap: spacing.sm },
  picture: { width: 72, height: 72 },
  title: { color: colors.text, fontSize: 20, lineHeight: 26, fontWeight: fontWeight.bold },
});
