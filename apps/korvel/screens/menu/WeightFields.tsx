import { useState } from 'react';
import { View } from 'react-native';
import { EditorSection } from '@/apps/korvel/components/catalog/editor/EditorSection';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import type { Form } from '@/apps/korvel/components/forms/useForm';
import { readNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { type TypedDish, type TypedWeight, usualWeight } from '@/apps/korvel/services/kitchen/menu/dish';
import {
  convertMenuWeightQuantity,
  formatMenuWeightPriceInput,
  menuWeightPriceForQuantity,
  menuWeightPriceFromBasis,
} from '@/apps/korvel/services/kitchen/menu/menuWeight';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, formatPrice } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';

const units = [
  { key: 'g', label: 'g' },
  { key: 'kg', label: 'kg' },
] as const;

interface WeightProps {
  label: string;
  weight: TypedWeight;
  onChange: (weight: TypedWeight) => void;
  disabled: boolean;
  error?: string;
}

const Weight = ({ label, weight, onChange, disabled, error }: WeightProps) => (
  <View style={[atoms.row, { alignItems: 'flex-end' }]}>
    <View style={atoms.fill}>
      <TextField
        label={label}
        inputMode="decimal"
        selectTextOnFocus
        value={weight.amount}
        error={error}
        disabled={disabled}
        onChangeText={(amount) => onChange({ ...weight, amount })}
      />
    </View>
    <View style={{ width: 112 }}>
      <SegmentedChoice
        name="Weight unit"
        choices={units}
        chosen={weight.unit}
        disabled={disabled}
        onChoose={(unit) => {
          const converted = convertMenuWeightQuantity(readNumber(weight.amount), weight.unit, unit);
          onChange({ unit, amount: formatMenuWeightPriceInput(converted) });
        }}
      />
    </View>
  </View>
);

/**
 * Sets how lechon and the like are sold by weight: the price is that of so many grams, and the till asks what it weighs.
 */
export function WeightFields({ form, disabled }: { form: Form<TypedDish>; disabled: boolean }) {
  const { values, errors, change } = form;
  const { weight, price } = values;
  /** What a look at the scale must not change. */
  const [before, setBefore] = useState<Pick<TypedDish, 'stock' | 'unit'>>();
  const [checked, setChecked] = useState<TypedWeight>({ amount: '500', unit: 'g' });
  const perKg = weight
    ? menuWeightPriceFromBasis(readNumber(price), readNumber(weight.amount), weight.unit)
    : 0;
  return (
    <EditorSection
      title="Sell by weight"
      description={
        weight
          ? fillText('{gram} / g · {kilo} / kg', { gram: formatPrice(perKg / 1000), kilo: formatPeso(perKg) })
          : 'Sold by the order'
      }
      isWrong={Boolean(errors.weight)}
    >
      <CheckRow
        label="Sell by weight"
        checked={weight !== undefined}
        disabled={disabled}
        onChange={(isWeighed) => {
          const { stock, unit, recipe } = values;
          const usual = { stock: recipe.lines.length > 0 ? ('recipe' as const) : stock, unit: 'pcs' };
          if (isWeighed) setBefore({ stock, unit });
          change(
            isWeighed
              ? { weight: usualWeight, stock: 'direct', unit: 'kg' }
              : { weight: undefined, ...(before ?? usual) },
          );
        }}
      />
      {weight ? (
        <>
          <Weight
            label="The price is for"
            weight={weight}
            error={errors.weight}
            disabled={disabled}
            onChange={(next) => change({ weight: next })}
          />
          <Weight label="Check another weight" weight={checked} disabled={false} onChange={setChecked} />
          <AppText translate={false} style={atoms.bold}>
            {`= ${formatPeso(menuWeightPriceForQuantity(perKg, readNumber(checked.amount), checked.unit))}`}
          </AppText>
        </>
      ) : null}
    </EditorSection>
  );
}
