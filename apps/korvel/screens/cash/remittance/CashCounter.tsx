import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';

/** Pesos, bills before coins. */
const MONEY = [1000, 500, 200, 100, 50, 20, 10, 5, 1, 0.25] as const;

const nameOf = (worth: number) => (worth < 1 ? `${worth * 100}¢` : `₱${worth}`);

/** How many there are of each, by its worth, as typed. */
export type CashCount = Readonly<Record<string, string>>;

export const sumOfCount = (count: CashCount): number =>
  MONEY.reduce((sum, worth) => sum + Math.round(worth * 100) * (Number(count[worth]) || 0), 0) / 100;

export interface CashCounterProps {
  count: CashCount;
  onChange: (count: CashCount) => void;
}

/** Adds up bills and coins while they are counted. */
export function CashCounter({ count, onChange }: CashCounterProps) {
  const say = useVisibleText();
  return (
    <View style={styles.grid}>
      {MONEY.map((worth) => (
        <View key={worth} style={styles.cell}>
          <AppText translate={false} style={styles.worth}>
            {nameOf(worth)}
          </AppText>
          <View style={atoms.fill}>
            <TextField
              aria-label={`${say('How many of')} ${nameOf(worth)}`}
              inputMode="numeric"
              placeholder="0"
              selectTextOnFocus
              maxLength={5}
              value={count[worth] ?? ''}
              onChangeText={(text) => onChange({ ...count, [worth]: text.replace(/\D/g, '') })}
              textStyle={styles.typed}
            />
          </View>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', columnGap: spacing.lg, rowGap: spacing.sm },
  // A row that is not full keeps the width of the others.
  cell: {
    flexGrow: 1,
    flexBasis: 130,
    maxWidth: 170,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
  },
  worth: {
    width: 52,
    color: colors.text,
    fontSize: fontSize.bodyLarge,
    fontWeight: fontWeight.semibold,
    textAlign: 'right',
    fontVariant: ['tabular-nums'],
  },
  typed: { textAlign: 'center', fontVariant: ['tabular-nums'] },
});
