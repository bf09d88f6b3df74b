import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { NumberField } from '@/apps/korvel/components/pos/checkout/NumberField';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import { lineTotalOf } from '@/apps/korvel/offline/sales/transactionTotals';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { hasKeyboard } from '@/platform/page/pageKeys';
import { fillText } from '@/platform/values/filledText';
import { readAmount } from '@/platform/values/money';
import { kilosOfGrams, kilosOfPesos, readMeasure, writeQuantity } from '@/platform/values/typedQuantity';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useGuidedTarget } from '@/ui/context/guidedWalkthrough';
import { TextField } from '@/ui/forms/TextField';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii } from '@/ui/tokens';
import { KgRealtimeScaleCard } from './KgRealtimeScaleCard';

/** The weights that people ask for without a thought, in kilos. */
const USUAL = [0.25, 0.5, 0.75, 1, 2];

interface WeightFieldsProps {
  line: CartLine;
  vertical: BusinessVerticalId;
  /** There is less than was asked for. */
  isShort: boolean;
  onWeigh: (kilos: number) => void;
  /** So many sacks, each so heavy. */
  onMeasure: (pieces: number, kilosEach: number) => void;
  onEnter?: () => void;
}

/** Weighs by the scale or by what the customer wants to spend: each field follows the other. */
export function WeightFields({ line, vertical, isShort, onWeigh, onMeasure, onEnter }: WeightFieldsProps) {
  const [typed, setTyped] = useState<{ field: 'weight' | 'pesos'; text: string }>();
  const { usualKilos, sellsByLength, work } = editionOf(vertical);
  // Bags of laundry, and feeds, are weighed by the kilo.
  const isHeavy = usualKilos !== undefined;
  const firstWeight = useGuidedTarget('pos:weight');
  const total = lineTotalOf(line);
  const { quantityUnits: pieces = 1, weightPerUnitKg: kilosEach = line.qty / pieces } = line;
  const weight = writeQuantity(isHeavy ? line.qty : line.qty * 1000);
  function type(field: 'weight' | 'pesos', text: string) {
    setTyped({ field, text });
    const weighed = isHeavy ? readMeasure(text) : kilosOfGrams(text);
    const kilos = field === 'weight' ? weighed : kilosOfPesos(text, line.price);
    if (kilos) onWeigh(kilos);
  }
  return (
    <View style={atoms.gapMd}>
      <KgRealtimeScaleCard quantity={line.qty} pricePerKg={line.price} />
      {isShort ? (
        <AppText aria-live="polite" style={styles.short}>
          {fillText('Only {left} left', { left: `${writeQuantity(line.qty)} kg` })}
        </AppText>
      ) : null}
      <View style={styles.row}>
        {(usualKilos ?? USUAL).map((usual, index) => (
          <Tappable
            key={usual}
            ref={index === 0 ? firstWeight.ref : undefined}
            onPress={() => {
              setTyped(undefined);
              onWeigh(usual);
            }}
            style={[styles.usual, line.qty === usual && atoms.chosen]}
          >
            <AppText translate={false} style={atoms.semibold}>
              {usual < 1 ? `${usual * 1000} g` : `${usual} kg`}
            </AppText>
          </Tappable>
        ))}
      </View>
      <View style={styles.row}>
        <View style={atoms.fill}>
          <TextField
            label={isHeavy ? 'Weight in kilos' : 'Weight in grams'}
            inputMode="decimal"
            selectTextOnFocus
            autoFocus={hasKeyboard()}
            value={typed?.field === 'weight' ? typed.text : weight}
            onChangeText={(text) => type('weight', text)}
            onBlur={() => setTyped(undefined)}
            onSubmitEditing={onEnter}
          />
        </View>
        <View style={atoms.fill}>
          <TextField
            label="Amount ₱"
            inputMode="decimal"
            selectTextOnFocus
            value={typed?.field === 'pesos' ? typed.text : total.toFixed(2)}
            onChangeText={(text) => type('pesos', text)}
            onBlur={() => setTyped(undefined)}
            onSubmitEditing={onEnter}
          />
        </View>
      </View>
      {sellsByLength || (isHeavy && !work) ? (
        <View style={styles.row}>
          <View style={atoms.fill}>
            <NumberField
              label="Pieces"
              value={pieces}
              read={readAmount}
              onChange={(count) => count > 0 && onMeasure(count, kilosEach)}
            />
          </View>
          <View style={atoms.fill}>
            <NumberField
              label="Kilos each"
              value={kilosEach}
              read={readAmount}
              onChange={(kilos) => kilos > 0 && onMeasure(pieces, kilos)}
            />
          </View>
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  short: { color: colors.danger, fontWeight: fontWeight.semibold },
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
});
