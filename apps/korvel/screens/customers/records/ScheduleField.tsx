import { StyleSheet, View } from 'react-native';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { readAmount } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { framedPart } from '@/ui/cardSurface';
import { DateInput } from '@/ui/forms/DateInput';
import { MoneyField } from '@/ui/forms/MoneyField';
import { KitButton } from '@/ui/kit/KitButton';

/** A sum that the customer is to pay by a day, while somebody types it. */
export interface PromisedPart {
  id: string;
  dueDate: string;
  amount: string;
}

export const isPart = ({ dueDate, amount }: PromisedPart): boolean =>
  dueDate !== '' && readAmount(amount) > 0;

interface ScheduleFieldProps {
  value: readonly PromisedPart[];
  onChange: (parts: readonly PromisedPart[]) => void;
  error?: string;
  /** The day that a new part begins with. */
  dueDate: string;
}

/** The days on which a customer pays a balance in parts. */
export function ScheduleField({ value: parts, onChange, error, dueDate }: ScheduleFieldProps) {
  const change = (id: string, changed: Partial<PromisedPart>) =>
    onChange(parts.map((part) => (part.id === id ? { ...part, ...changed } : part)));
  const add = () =>
    onChange([...parts, { id: newUuid(), dueDate: dueDate || philippineBusinessDate(), amount: '' }]);
  return (
    <View style={atoms.gapSm}>
      <View style={atoms.line}>
        <View style={atoms.fill}>
          <AppText style={atoms.semibold}>Split payment due dates</AppText>
          <AppText muted variant="caption">
            Optional · add each agreed installment amount and exact due date.
          </AppText>
        </View>
        <KitButton compact tone="secondary" label="+ Add split" onPress={add} />
      </View>
      {parts.map(({ id, dueDate: day, amount }, index) => (
        <View key={id} style={styles.part}>
          <View style={styles.field}>
            <DateInput
              label={fillText('Due date {number}', { number: index + 1 })}
              allowClear={false}
              value={day}
              onChange={(next) => change(id, { dueDate: next })}
            />
          </View>
          <View style={styles.field}>
            <MoneyField label="Amount" value={amount} onChangeText={(next) => change(id, { amount: next })} />
          </View>
          <KitButton
            compact
            tone="quiet"
            label="Remove"
            accessibilityLabel={fillText('Remove split {number}', { number: index + 1 })}
            onPress={() => onChange(parts.filter((part) => part.id !== id))}
          />
        </View>
      ))}
      {error ? (
        <AppText role="alert" style={atoms.danger}>
          {error}
        </AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  part: { ...framedPart, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start' },
  // A date asks for as much.
  field: { flexGrow: 1, flexBasis: 160 },
});
