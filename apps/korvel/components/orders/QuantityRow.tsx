import { StyleSheet, View } from 'react-native';
import type { RoofingLine } from '@/apps/korvel/offline/hardware/types';
import { pieceText } from '@/apps/korvel/offline/pos/measureWords';
import { countedUnit } from '@/platform/values/countedUnit';
import { fillText } from '@/platform/values/filledText';
import { writeQuantity } from '@/platform/values/typedQuantity';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { colors, fontWeight } from '@/ui/tokens';

interface QuantityRowProps {
  line: { name: string; unit?: string; roofing?: RoofingLine };
  /** How much there is, as "{quantity} {unit} left". */
  there: string;
  quantity: number;
  typed: string;
  /** Says what speaks against so many. */
  warning?: string;
  onChange: (typed: string) => void;
}

/** An ordered item, how much of it there is, and how much of that leaves or comes back now. */
export function QuantityRow({ line, there, quantity, typed, warning, onChange }: QuantityRowProps) {
  const unit = line.roofing ? 'pcs' : line.unit || 'pc';
  return (
    <View style={atoms.line}>
      <View style={atoms.words}>
        <AppText translate={false} style={atoms.semibold}>
          {line.name}
        </AppText>
        {line.roofing ? (
          <AppText translate={false} variant="caption">
            {pieceText(line.roofing)}
          </AppText>
        ) : null}
        <AppText muted variant="caption">
          {fillText(there, { quantity: writeQuantity(quantity), unit: countedUnit(quantity, unit) })}
        </AppText>
        {warning ? (
          <AppText variant="caption" style={styles.warning}>
            {warning}
          </AppText>
        ) : null}
      </View>
      <View style={styles.quantity}>
        <TextField
          aria-label={fillText('Quantity for {name}', { name: line.name })}
          inputMode="decimal"
          selectTextOnFocus
          placeholder="0"
          value={typed}
          onChangeText={onChange}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  quantity: { width: 110 },
  warning: { color: colors.warning, fontWeight: fontWeight.semibold },
});
