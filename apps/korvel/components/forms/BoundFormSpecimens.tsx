import { StyleSheet, View } from 'react-native';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { DateInput } from '@/ui/forms/DateInput';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { Chapter, Specimen } from '@/ui/gallery/Specimen';
import { KitButton } from '@/ui/kit/KitButton';
import { useForm } from './useForm';

const methods = ['Cash', 'GCash', 'Card'].map((key) => ({ key, label: key }));

/** Shows the fields of a form in the gallery. */
export function BoundFormSpecimens() {
  const form = useForm({
    start: { payee: '', due: '', method: '', note: '', amount: '' },
    check: ({ payee, due, method, amount }) => ({
      payee: payee.trim() ? undefined : 'Enter who is paid.',
      due: due ? undefined : 'Choose the date.',
      method: method ? undefined : 'Choose how it is paid.',
      amount: Number(amount) > 0 ? undefined : 'Enter an amount above 0.',
    }),
    save: () => new Promise((resolve) => setTimeout(resolve, 800)),
  });
  return (
    <Chapter title="Form">
      <Specimen name="Says what is wrong at its field, and asks before it is left">
        <View style={styles.form}>
          <TextField label="Payee" {...form.text('payee')} />
          <DateInput label="Due date" {...form.choice('due')} />
          <AdaptiveOptionSelector
            accessibilityLabel="Method"
            options={methods}
            {...form.selection('method')}
          />
          <TextField label="Note" multiline {...form.longText('note')} />
          <MoneyField label="Amount" {...form.text('amount')} />
          <KitButton label="Save" busy={form.isSaving} onPress={form.submit} />
        </View>
      </Specimen>
    </Chapter>
  );
}

const styles = StyleSheet.create({ form: { width: 320, gap: 12 } });
