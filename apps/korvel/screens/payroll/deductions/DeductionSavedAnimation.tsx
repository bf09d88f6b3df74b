import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import { PyIcCoins, PyIcWallet } from '@/apps/korvel/components/payroll/payrollIcons';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { spring, timing } from '@/ui/animate';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { fontWeight, radii, spacing } from '@/ui/tokens';

const SALARY = '#2563EB';
const TAKEN = '#DC2626';

export interface DeductionSavedAnimationProps {
  amount: number;
  /** The salary that the deduction is measured against. */
  salaryBasis: number;
}

/** A coin goes from the salary to the deduction: what was saved comes off that person's pay. */
export function DeductionSavedAnimation({ amount, salaryBasis }: DeductionSavedAnimationProps) {
  const say = useVisibleText();
  const [travel] = useState(() => new Animated.Value(0));
  const [settle] = useState(() => new Animated.Value(0));
  // biome-ignore lint/correctness/useExhaustiveDependencies: another amount is shown from the beginning
  useEffect(() => {
    travel.setValue(0);
    settle.setValue(0);
    const moves = Animated.sequence([
      timing(travel, { toValue: 1, delay: 120, duration: 760, easing: Easing.inOut(Easing.cubic) }),
      spring(settle, { toValue: 1, friction: 5, tension: 90 }),
    ]);
    moves.start();
    return () => moves.stop();
  }, [amount, travel, settle]);
  const between = (value: Animated.Value, inputRange: number[], outputRange: number[]) =>
    value.interpolate({ inputRange, outputRange });
  const coin = {
    opacity: between(travel, [0, 0.08, 0.92, 1], [0, 1, 1, 0]),
    transform: [
      { translateX: between(travel, [0, 1], [-70, 72]) },
      { translateY: between(travel, [0, 0.5, 1], [20, -16, 18]) },
      { scale: between(travel, [0, 0.5, 1], [0.82, 1.12, 0.82]) },
    ],
  };
  return (
    <View
      accessible
      role="img"
      aria-label={fillText('Deducting {amount} from salary', { amount: formatPeso(amount) })}
      style={styles.stage}
    >
      <Animated.View
        style={[styles.card, styles.salary, { transform: [{ scale: between(settle, [0, 1], [1, 0.97]) }] }]}
      >
        <PyIcWallet size={25} color={SALARY} />
        <AppText style={styles.caption}>SALARY BASIS</AppText>
        <AppText translate={false} numberOfLines={1} adjustsFontSizeToFit style={styles.sum}>
          {formatPeso(salaryBasis)}
        </AppText>
        <AppText translate={false} style={styles.small}>
          {say(
            fillText('After deduction · {amount}', { amount: formatPeso(Math.max(0, salaryBasis - amount)) }),
          )}
        </AppText>
      </Animated.View>
      <Animated.View
        style={[styles.card, styles.taken, { transform: [{ scale: between(settle, [0, 1], [0.94, 1]) }] }]}
      >
        <PyIcCoins size={25} color={TAKEN} />
        <AppText style={styles.caption}>DEDUCTION SAVED</AppText>
        <AppText translate={false} numberOfLines={1} adjustsFontSizeToFit style={styles.sum}>
          {`−${formatPeso(amount)}`}
        </AppText>
        <AppText style={styles.small}>Included automatically in the applicable pay run</AppText>
      </Animated.View>
      <Animated.View pointerEvents="none" style={[styles.coin, coin]}>
        <AppText translate={false} style={styles.peso}>
          ₱
        </AppText>
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  stage: { flexDirection: 'row', alignItems: 'stretch', justifyContent: 'center', gap: spacing.md },
  card: { flex: 1, minWidth: 0, gap: spacing.xs, padding: spacing.md, borderRadius: radii.lg },
  salary: { backgroundColor: '#EAF1FF' },
  taken: { backgroundColor: '#FEECEC' },
  caption: { fontSize: 11, lineHeight: 15, fontWeight: fontWeight.bold, color: '#33434D' },
  sum: { fontSize: 20, lineHeight: 26, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  small: { fontSize: 12, lineHeight: 16, color: '#33434D' },
  coin: {
    position: 'absolute',
    top: '40%',
    width: 34,
    height: 34,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 17,
    backgroundColor: '#F2B53A',
  },
  peso: { fontWeight: fontWeight.bold, color: '#4A3000' },
});
