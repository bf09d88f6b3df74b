import { Image, StyleSheet, View } from 'react-native';
import { FormField } from '@/apps/korvel/components/forms/FormField';
import { PictureButtons } from '@/apps/korvel/components/forms/PictureButtons';
import type { Form } from '@/apps/korvel/components/forms/useForm';
import { usePicture } from '@/apps/korvel/components/forms/usePicture';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { LinkedKind, RecordField, RecordFields } from '@/apps/korvel/offline/store/recordFields';
import { listLinked } from '@/apps/korvel/services/records/plainRecordService';
import type { Typed } from '@/apps/korvel/services/records/typedFields';
import { ownPicture } from '@/platform/cloud/ownPicture';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { CheckRow } from '@/ui/forms/CheckRow';
import { DateInput } from '@/ui/forms/DateInput';
import { fieldLook } from '@/ui/forms/fieldLook';
import { MoneyField } from '@/ui/forms/MoneyField';
import type { SelectOption } from '@/ui/forms/selectOption';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { radii } from '@/ui/tokens';

type TypedForm = Form<Record<string, string>>;

export interface FieldInputProps<F extends RecordFields> {
  fields: F;
  name: keyof F & string;
  form: Form<Typed<F>>;
  autoFocus?: boolean;
}

/** The input of one field of a record, as its declaration says. */
export function FieldInput<F extends RecordFields>({
  fields,
  name,
  form: given,
  autoFocus,
}: FieldInputProps<F>) {
  const field: RecordField = fields[name] as F[typeof name];
  const form = given as unknown as TypedForm;
  const { label, hint, needed } = field;
  const common = { label, hint, required: needed !== undefined, autoFocus };
  switch (field.kind) {
    case 'longText':
      return <TextField {...common} multiline {...form.longText(name)} />;
    case 'phone':
      return <TextField {...common} inputMode="tel" {...form.text(name)} />;
    case 'email':
      return <TextField {...common} inputMode="email" autoCapitalize="none" {...form.text(name)} />;
    case 'amount':
      return <MoneyField {...common} {...form.text(name)} />;
    case 'quantity':
      return <TextField {...common} inputMode="decimal" placeholder="0" {...form.text(name)} />;
    case 'day':
      return (
        <DateInput
          label={label}
          hint={hint}
          required={common.required}
          allowClear={!common.required}
          {...form.choice(name)}
          value={form.values[name] ?? ''}
        />
      );
    case 'choice': {
      const options = Object.entries(field.options ?? {}).map(([key, text]) => ({ key, label: text }));
      const isAlwaysSet = common.required || field.start !== undefined;
      return <Selector field={field} options={options} mayClear={!isAlwaysSet} {...form.selection(name)} />;
    }
    case 'link':
      return field.to ? <LinkInput field={field} to={field.to} {...form.selection(name)} /> : null;
    case 'yesNo':
      return (
        <FormField form={form} name={name}>
          {({ value, onChange }) => (
            <CheckRow label={label} checked={value === 'yes'} onChange={(is) => onChange(is ? 'yes' : '')} />
          )}
        </FormField>
      );
    case 'photo':
      return (
        <FormField form={form} name={name}>
          {({ value = '', onChange }) => <PictureInput label={label} uri={value} onChange={onChange} />}
        </FormField>
      );
    default:
      return <TextField {...common} autoCapitalize="sentences" {...form.text(name)} />;
  }
}

type Selection = ReturnType<TypedForm['selection']>;

interface SelectorProps extends Selection {
  field: RecordField;
  options: readonly SelectOption[];
  mayClear: boolean;
}

function Selector({ field: { label, hint, needed }, options, mayClear, ...selection }: SelectorProps) {
  const none = mayClear && selection.selectedKey ? [{ key: '', label: 'None' }] : [];
  return (
    <AdaptiveOptionSelector
      label={label}
      hint={hint}
      required={needed !== undefined}
      options={[...none, ...options]}
      {...selection}
    />
  );
}

function LinkInput({ field, to, ...selection }: Selection & { field: RecordField; to: LinkedKind }) {
  const { businessId, branchId } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const { value = [] } = useLoaded({
    of: [to.name, branch],
    by: selection.selectedKey,
    domains: [to.name],
    load: () => listLinked(to, branch, selection.selectedKey),
  });
  return <Selector field={field} options={value} mayClear={!field.needed} {...selection} />;
}

interface PictureInputProps {
  label: string;
  uri: string;
  onChange: (uri: string) => void;
}

function PictureInput({ label, uri, onChange }: PictureInputProps) {
  const { busy, take } = usePicture('product', onChange);
  return (
    <View style={styles.field}>
      <AppText style={fieldLook.label}>{label}</AppText>
      <View style={atoms.lineMd}>
        {ownPicture(uri) ? (
          <Image source={{ uri }} resizeMode="cover" aria-hidden style={styles.image} />
        ) : null}
        <PictureButtons onTake={take} busy={busy}>
          {uri ? <KitButton compact tone="quiet" label="Remove" onPress={() => onChange('')} /> : null}
        </PictureButtons>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  field: { gap: 5 },
  image: { width: 72, height: 72, borderRadius: radii.md },
});
