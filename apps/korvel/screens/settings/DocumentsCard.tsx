import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import {
  DASTRO_DOCUMENT_THEME_PRESETS,
  dastroDocumentTheme,
} from '@/apps/korvel/services/hardware/documentTheme';
import { saveBusinessSettings } from '@/apps/korvel/services/settings/businessSettings';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';

const NAMES = [
  ['documentPreparedByName', 'Prepared by'],
  ['documentApprovedByName', 'Approved by'],
  ['documentOperatorName', 'Operator'],
  ['salesContractPayee', 'Checks are payable to'],
  ['salesContractAccountTerm', 'Account term'],
  ['salesContractTruckingLabel', 'Trucking charge'],
  ['salesContractLaborLabel', 'Labor charge'],
] as const;
const TERMS = [
  ['salesContractPaymentTerms', 'Payment terms'],
  ['salesContractDeliveryTerms', 'Delivery terms'],
  ['salesContractDeliveryInstructions', 'Delivery instructions'],
  ['salesContractValidityTerms', 'Validity'],
  ['salesContractConformeTerms', 'Conforme'],
] as const;
type Texts = Record<(typeof NAMES)[number][0] | (typeof TERMS)[number][0], string>;

/** How a store's contracts, receipts and purchase orders look, and what they say. */
export function DocumentsCard({ profile }: { profile: BusinessProfile }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <KitSectionCard title="Contracts and papers">
      <View style={atoms.gapMd}>
        <AppText muted>Colors, signatories and the terms of your sales contract.</AppText>
        <KitButton compact tone="secondary" label="Edit papers" onPress={() => setOpen(true)} />
      </View>
      {isOpen ? <DocumentsForm profile={profile} onClose={() => setOpen(false)} /> : null}
    </KitSectionCard>
  );
}

function DocumentsForm({ profile, onClose }: { profile: BusinessProfile; onClose: () => void }) {
  const { primaryColor, softColor } = dastroDocumentTheme(profile);
  const texts = [...NAMES, ...TERMS].map(([name]) => [name, profile[name] ?? '']);
  const form = useForm({
    start: {
      ...(Object.fromEntries(texts) as Texts),
      documentPrimaryColor: primaryColor,
      documentSoftColor: softColor,
    },
    save: (_, changed) =>
      saveBusinessSettings(changed, {
        action: 'business_profile_changed',
        title: 'Document settings changed',
      }),
    onSaved: onClose,
  });
  return (
    <FormDialog form={form} title="Contracts and papers" saveLabel="Save" maxWidth={720} onClose={onClose}>
      <View role="radiogroup" style={atoms.wrap}>
        {DASTRO_DOCUMENT_THEME_PRESETS.map(({ label, ...preset }) => {
          const isChosen = preset.primaryColor === form.values.documentPrimaryColor;
          return (
            <Tappable
              key={label}
              {...markChosen(isChosen)}
              onPress={() =>
                form.change({
                  documentPrimaryColor: preset.primaryColor,
                  documentSoftColor: preset.softColor,
                })
              }
              style={[styles.color, isChosen && atoms.chosen]}
            >
              <View style={[styles.swatch, { backgroundColor: preset.primaryColor }]} />
              <AppText>{label}</AppText>
            </Tappable>
          );
        })}
      </View>
      <View style={atoms.wrapMd}>
        {NAMES.map(([name, label]) => (
          <View key={name} style={styles.cell}>
            <TextField label={label} {...form.text(name)} />
          </View>
        ))}
      </View>
      {TERMS.map(([name, label]) => (
        <TextField
          key={name}
          multiline
          label={label}
          hint={name === 'salesContractConformeTerms' ? 'PAYEE in braces becomes the name above.' : undefined}
          {...form.longText(name)}
        />
      ))}
    </FormDialog>
  );
}

const styles = StyleSheet.create({
  color: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  swatch: { width: 20, height: 20, borderRadius: 10, borderWidth: 1, borderColor: colors.borderStrong },
  cell: { flexGrow: 1, flexBasis: 200, minWidth: 0 },
});
