import ArrowDown from 'lucide-react-native/icons/arrow-down';
import ArrowUp from 'lucide-react-native/icons/arrow-up';
import { StyleSheet, View } from 'react-native';
import { ArchiveButton } from '@/apps/korvel/components/catalog/ArchiveButton';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import {
  type ClinicalTemplate,
  TEMPLATE_FIELD_TYPES,
  TEMPLATE_KINDS,
  type TemplateField,
  type TemplateFieldType,
  type TemplateKind,
} from '@/apps/korvel/offline/clinic/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { saveTemplate } from '@/apps/korvel/services/clinic/templates';
import { fillText } from '@/platform/values/filledText';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { framedPart } from '@/ui/cardSurface';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';
import { X } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { colors } from '@/ui/tokens';
import { FIELD_TYPE_LABELS, TEMPLATE_KIND_LABELS } from './recordTexts';

const KINDS = TEMPLATE_KINDS.map((key) => ({ key, label: TEMPLATE_KIND_LABELS[key] }));
const TYPES = TEMPLATE_FIELD_TYPES.map((key) => ({ key, label: FIELD_TYPE_LABELS[key] }));

const firstField: TemplateField = { id: 'diagnosis', label: 'Diagnosis', type: 'long_text', required: true };

interface TemplateFormProps {
  branch: BranchScope;
  template?: ClinicalTemplate;
  onSaved: () => void;
  onClose: () => void;
}

/** Edits what a clinic's own documents ask. What was written on a template before stays as it was. */
export function TemplateForm({ branch, template, onSaved, onClose }: TemplateFormProps) {
  const form = useForm({
    start: {
      name: template?.name ?? '',
      kind: (template?.kind ?? 'diagnosis') as string,
      headerText: template?.headerText ?? '',
      footerText: template?.footerText ?? '',
      fields: (template?.fields ?? [firstField]) as readonly TemplateField[],
    },
    check: ({ name, fields }) => ({
      name: name.trim() ? undefined : 'Template name is required.',
      fields: fields.every(({ label }) => label.trim())
        ? undefined
        : 'Enter a template name and label every field.',
    }),
    save: ({ kind, fields, headerText, footerText, name }) =>
      saveTemplate({
        businessId: branch.businessId,
        branchId: branch.branchId,
        id: template?.id,
        name,
        kind: kind as TemplateKind,
        headerText: headerText.trim() || undefined,
        footerText: footerText.trim() || undefined,
        fields: fields.map(({ options, ...field }) => ({
          ...field,
          ...(field.type === 'choice' && {
            options: (options ?? []).map((option) => option.trim()).filter(Boolean),
          }),
        })),
      }),
    onSaved,
    failedTitle: 'Template not saved',
  });
  const { fields } = form.values;
  const change = (id: string, part: Partial<TemplateField>) =>
    form.change({ fields: fields.map((field) => (field.id === id ? { ...field, ...part } : field)) });
  function lift(index: number) {
    const next = [...fields];
    next.splice(index - 1, 0, ...next.splice(index, 1));
    form.change({ fields: next });
  }
  return (
    <FormDialog
      form={form}
      title={template ? 'Edit template' : 'New Form template'}
      subtitle="Create a reusable, versioned patient document. Clinic logo, name, address, and shared branding are applied once from Clinic Settings."
      saveLabel="Save template"
      maxWidth={620}
      onClose={onClose}
    >
      <TextField
        label="Template name"
        required
        autoFocus
        placeholder="e.g. General Diagnosis Result"
        {...form.text('name')}
      />
      <AdaptiveOptionSelector label="Document type" options={KINDS} {...form.selection('kind')} />
      <TextField
        label="Reusable header text"
        multiline
        placeholder="Optional instructions or document heading"
        {...form.longText('headerText')}
      />
      <TextField
        label="Reusable footer text"
        multiline
        placeholder="Optional release notes or disclaimer"
        {...form.longText('footerText')}
      />
      {form.errors.fields ? <AppText style={atoms.danger}>{form.errors.fields}</AppText> : null}
      {fields.map((field, index) => (
        <View key={field.id} style={styles.field}>
          <View style={atoms.line}>
            <AppText muted style={atoms.fill}>
              {fillText('Field {number}', { number: index + 1 })}
            </AppText>
            {index > 0 ? (
              <KitIconButton
                aria-label={fillText('Move field {number} up', { number: index + 1 })}
                icon={<ArrowUp size={18} color={colors.text} />}
                onPress={() => lift(index)}
              />
            ) : null}
            {index < fields.length - 1 ? (
              <KitIconButton
                aria-label={fillText('Move field {number} down', { number: index + 1 })}
                icon={<ArrowDown size={18} color={colors.text} />}
                onPress={() => lift(index + 1)}
              />
            ) : null}
            {fields.length > 1 ? (
              <KitIconButton
                aria-label={fillText('Remove field {number}', { number: index + 1 })}
                icon={<X size={18} color={colors.textMuted} />}
                onPress={() => form.change({ fields: fields.filter(({ id }) => id !== field.id) })}
              />
            ) : null}
          </View>
          <TextField
            label="Field label"
            required
            value={field.label}
            onChangeText={(label) => change(field.id, { label })}
          />
          <AdaptiveOptionSelector
            label="Answer"
            options={TYPES}
            selectedKey={field.type}
            onSelect={(type) =>
              // Nobody can answer an instruction.
              change(field.id, {
                type: type as TemplateFieldType,
                ...(type === 'instructions' && { required: false }),
              })
            }
          />
          {field.type === 'choice' ? (
            <TextField
              label="Choices"
              placeholder="Option 1, Option 2"
              value={(field.options ?? []).join(',')}
              onChangeText={(text) => change(field.id, { options: text.split(',') })}
            />
          ) : null}
          {field.type === 'instructions' ? null : (
            <CheckRow
              label="Required field"
              checked={field.required}
              onChange={(required) => change(field.id, { required })}
            />
          )}
        </View>
      ))}
      <KitButton
        compact
        tone="secondary"
        label="Add template field"
        onPress={() =>
          form.change({ fields: [...fields, { id: newUuid(), label: '', type: 'text', required: false }] })
        }
      />
      {template ? (
        <ArchiveButton
          compact
          title="Archive this template?"
          message="It is offered for no new document. What was written on it stays."
          failedTitle="Template not saved"
          remove={() => saveTemplate({ ...template, archivedAt: new Date().toISOString() })}
          onRemoved={onSaved}
        />
      ) : null}
    </FormDialog>
  );
}

const styles = StyleSheet.create({
  field: {
    ...framedPart,
  },
});
