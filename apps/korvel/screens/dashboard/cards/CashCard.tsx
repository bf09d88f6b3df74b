import { Image, StyleSheet, View } from 'react-native';
import { HIDDEN_AMOUNT } from '@/apps/korvel/components/pos/AmountRow';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import type { HomeFigures } from '@/apps/korvel/services/dashboard/homeFigures';
import { menuPictures } from '@/apps/korvel/services/shell/menuPictures';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

/** The page behind it opens with one of them. */
const inDrawers = (drawers = 1) =>
  drawers > 1 ? (
    <AppText style={styles.where}>{fillText('in {count} drawers', { count: drawers })}</AppText>
  ) : null;

/** Utang that was paid, and what was paid back, is no sale, and still to be handed over: the sum says so. */
function unremitted({ count, total }: CashInDrawers): string | undefined {
  if (count === 0) return total === 0 ? 'Nothing to hand over yet' : undefined;
  return count === 1 ? '1 unremitted transaction' : fillText('{count} unremitted transactions', { count });
}

type CashInDrawers = Exclude<NonNullable<HomeFigures['cash']>, 'coming'>;

export interface CashCardProps {
  cash: HomeFigures['cash'];
  isLoaded: boolean;
  /** One line: on a day without sales there is little to say. */
  isSmall?: boolean;
}

/** Shows the cash that lies in the drawers of the branch, and is still to be handed over. */
export function CashCard({ cash: told, isLoaded, isSmall = false }: CashCardProps) {
  const isComing = told === 'coming';
  const cash = isComing ? undefined : told;
  const stillThere = cash && !isSmall && unremitted(cash);
  const label = <AppText style={styles.label}>Actual Cashbox</AppText>;
  const total = (
    <AppText
      translate={!cash}
      numberOfLines={1}
      adjustsFontSizeToFit
      minimumFontScale={0.5}
      style={[styles.total, (isSmall || !cash) && styles.smallTotal]}
    >
      {cash ? formatPeso(cash.total) : isLoaded && !isComing ? HIDDEN_AMOUNT : 'Checking…'}
    </AppText>
  );
  return (
    <Tappable
      onPress={() => pushRoute('/korvel/cash')}
      hoveredStyle={styles.hovered}
      style={[styles.card, isSmall && styles.small]}
    >
      <View style={[atoms.fill, atoms.gapXs, !isSmall && styles.words]}>
        {label}
        {isSmall ? <AppText style={styles.line}>No sales yet today</AppText> : total}
        {inDrawers(cash?.drawers)}
        {stillThere ? <AppText style={styles.line}>{stillThere}</AppText> : null}
      </View>
      {isSmall ? (
        total
      ) : (
        <Image source={menuPictures.cash} resizeMode="contain" aria-hidden style={styles.picture} />
      )}
    </Tappable>
  );
}

const styles = StyleSheet.create({
  card: {
    flexGrow: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.lg,
    borderRadius: radii.xl,
    borderWidth: 1,
    borderColor: '#A6E9CF',
    backgroundColor: '#E6FBF3',
  },
  small: { paddingVertical: spacing.md },
  hovered: { borderColor: '#059669' },
  label: { color: '#04694E', fontSize: 14, lineHeight: 19, fontWeight: fontWeight.bold },
  // A label, the sum and a line: as high before the sum is there.
  words: { minHeight: 93 },
  total: { color: colors.text, fontSize: 40, lineHeight: 48, fontWeight: fontWeight.bold },
  smallTotal: { flexShrink: 0, fontSize: 26, lineHeight: 32 },
  where: { color: '#3B5249', fontSize: 14, lineHeight: 19, fontWeight: fontWeight.semibold },
  line: { color: '#3B5249', fontSize: 13, lineHeight: 18 },
  picture: { width: 66, height: 66 },
});
