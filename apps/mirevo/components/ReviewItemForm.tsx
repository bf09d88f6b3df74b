import { useState } from 'react';
import { View } from 'react-native';
import { useAppTheme } from '@/apps/mirevo/AppProvider';
import type { PlannerReviewItem } from '@/apps/mirevo/state/plannerRecords';
import { readAmount, roundMoney, writeAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { parseDateOnly } from '@/ui/forms/calendarDates';
import { Button } from '@/ui/planner/Button';
import { markChosen } from '@/ui/Tappable';
import { PlannerField } from './PlannerField';

/** A receipt that was read wrong is put right before it counts. */
export function ReviewItemForm({ item, onDone }: { item: PlannerReviewItem; onDone: () => void }) {
  const { categories, editReviewItem } = useAppTheme();
  const [typedAmount, setTypedAmount] = useState(writeAmount(item.amount));
  const [date, setDate] = useState(item.date);
  const [description, setDescription] = useState(item.description);
  const [category, setCategory] = useState(item.category);
  const [isChecked, setIsChecked] = useState(false);
  const amount = roundMoney(readAmount(typedAmount));
  const isAmount = amount > 0;
  const isDay = parseDateOnly(date) !== null;

  function save() {
    setIsChecked(true);
    if (!isAmount || !isDay) return;
    editReviewItem(item.id, { amount, date, description, category });
    onDone();
  }

  return (
    <>
      <View style={atoms.row}>
        <View style={atoms.fill}>
          <PlannerField
            label="Amount"
            inputMode="decimal"
            value={typedAmount}
            onChangeText={setTypedAmount}
            error={isChecked && !isAmount ? 'Write the amount like 350 or 1,250.50.' : null}
          />
        </View>
        <View style={atoms.fill}>
          <PlannerField
            label="Date"
            value={date}
            onChangeText={setDate}
            error={isChecked && !isDay ? 'Write the date like 2026-06-05.' : null}
          />
        </View>
      </View>
      <PlannerField label="Description" value={description} onChangeText={setDescription} />
      <AppText variant="caption" muted>
        Category
      </AppText>
      <View style={atoms.wrap}>
        {categories.map(({ id, name }) => (
          <Button
            key={id}
            {...markChosen(name === category)}
            variant={name === category ? 'primary' : 'secondary'}
            onPress={() => setCategory(name)}
          >
            {name}
          </Button>
        ))}
      </View>
      <View style={atoms.row}>
        <Button variant="ghost" onPress={onDone} style={atoms.grow}>
          Cancel
        </Button>
        <Button onPress={save} style={atoms.grow}>
          Save
        </Button>
      </View>
    </>
  );
}
