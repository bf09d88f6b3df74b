import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { CartLine } from '@/apps/korvel/offline/pos/records';
import { kilosOfGrams, kilosOfPesos, writeQuantity } from '@/apps/korvel/services/pos/cart/typedQuantity';
import { lineTotalOf } from '@/apps/korvel/services/sales/rules/transactionTotals';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

/** What people ask for without a thought. */
const USUAL_GRAMS = [250, 500, 750, 1000, 2000];

interface WeightFieldsProps {
  line: CartLine;
  onWeigh: (kilos: number) => void;
}

/** By the scale or by what the customer wants to spend: each field follows the other. */
export function WeightFields({ line, onWeigh }: WeightFieldsProps) {
  const [typed, setTyped] = useState<{ field: 'grams' | 'pesos'; text: string }>();
  const total = lineTotalOf(line);
  const grams = writeQuantity(line.qty * 1000);
  function type(field: 'grams' | 'pesos', text: string) {
    setTyped({ field, text });
    const kilos = field === 'grams' ? kilosOfGrams(text) : kilosOfPesos(text, line.price);
    if (kilos) onWeigh(kilos);
  }
  return (
    <View style={styles.column}>
      <View style={styles.reading}>
        <AppText translate={false} style={styles.weight}>{`${writeQuantity(line.qty)} kg`}</AppText>
        <AppText translate={false} style={styles.weight}>
          {formatPeso(total)}
        </AppText>
      </View>
      <View style={styles.row}>
        {USUAL_GRAMS.map((usual) => (
          <Tappable
            key={usual}
            onPress={() => {
              setTyped(undefined);
              onWeigh(usual / 1000);
            }}
            style={[styles.usual, line.qty === usual / 1000 && styles.chosen]}
          >
            <AppText translate={false} style={styles.usualText}>
              {usual < 1000 ? `${usual} g` : `${usual / 1000} kg`}
            </AppText>
          </Tappable>
        ))}
      </View>
      <View style={styles.row}>
        <View style={styles.field}>
          <TextField
            label="Weight in grams"
            inputMode="decimal"
            selectTextOnFocus
            value={typed?.field === 'grams' ? typed.text : grams}
            onChangeText={(text) => type('grams', text)}
            onBlur={() => setTyped(undefined)}
          />
        </View>
        <View style={styles.field}>
          <TextField
            label="Amount ₱"
            inputMode="decimal"
            selectTextOnFocus
            value={typed?.field === 'pesos' ? typed.text : total.toFixed(2)}
            onChangeText={(text) => type('pesos', text)}
            onBlur={() => setTyped(undefined)}
          />
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: spacing.md },
  reading: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.accentSoft,
  },
  weight: {
    color: colors.brandDark,
    fontSize: 24,
    lineHeight: 32,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
  row: { flexDirection: 'row', gap: 6 },
  usual: {
    flex: 1,
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  chosen: { borderColor: colors.brand, backgroundColor: colors.accentSoft },
  usualText: { fontWeight: fontWeight.semibold },
  field: { flex: 1, minWidth: 0 },
});
