import { StyleSheet, View } from 'react-native';
import type { Fields } from '@/apps/korvel/components/forms/useFields';
import type { TemplateField } from '@/apps/korvel/offline/clinic/types';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { ChoiceChips } from '@/ui/forms/ChoiceChips';
import { DateInput } from '@/ui/forms/DateInput';
import { SignatureField } from '@/ui/forms/SignatureField';
import { TextField } from '@/ui/forms/TextField';
import { colors, radii, spacing } from '@/ui/tokens';

interface AnswerFieldProps {
  field: TemplateField;
  form: Pick<Fields<Record<string, string>>, 'values' | 'errors' | 'change' | 'text' | 'longText' | 'choice'>;
}

/** Asks a question of a template, in the way in which it is answered. */
export function AnswerField({ field: { id, label, type, required, options = [] }, form }: AnswerFieldProps) {
  const value = form.values[id] ?? '';
  if (type === 'instructions') {
    return (
      <View style={styles.note}>
        <AppText translate={false}>{label}</AppText>
      </View>
    );
  }
  const name = required ? `${label} *` : label;
  if (type === 'date') return <DateInput label={name} {...form.choice(id)} value={value} />;
  if (type === 'signature') {
    return (
      <SignatureField
        label={name}
        value={value}
        error={form.errors[id]}
        onChange={(next) => form.change({ [id]: next })}
      />
    );
  }
  if (type === 'choice' || type === 'yes_no') {
    return (
      <ChoiceChips
        label={name}
        translate={type === 'yes_no'}
        options={type === 'yes_no' ? ['Yes', 'No'] : options}
        chosen={value}
        error={form.errors[id]}
        onChoose={(next) => form.change({ [id]: next === value ? '' : next })}
      />
    );
  }
  const isLong = type === 'long_text' || type === 'table';
  return (
    <TextField
      label={label}
      required={required}
      multiline={isLong}
      inputMode={type === 'number' ? 'decimal' : undefined}
      placeholder={
        type === 'attachment'
          ? 'Attachment reference or file name'
          : fillText('Enter {field}', { field: label.toLowerCase() })
      }
      {...(isLong ? form.longText(id) : form.text(id))}
    />
  );
}

const styles = StyleSheet.create({
  note: { padding: spacing.md, borderRadius: radii.md, backgroundColor: colors.accentSofter },
});
