import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { PlenboQuotation, QuotationTaxMode } from '@/apps/korvel/offline/orders/quotations/quotation';
import { usualEnd } from '@/apps/korvel/offline/orders/quotations/termsOnPaper';
import { readPrice } from '@/apps/korvel/services/quotations/draftEdits';
import {
  loadPlenboPreparers,
  loadPlenboTermsTemplates,
  savePlenboPreparer,
  savePlenboTermsTemplate,
} from '@/apps/korvel/services/quotations/quotationPresets';
import { writeAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useAction } from '@/ui/useAction';
import type { StepProps } from './stepProps';

type Terms = PlenboQuotation['terms'];

const TEXTS = [
  ['paymentTerms', 'Payment'],
  ['completionSchedule', 'Completion and delivery'],
  ['warrantyNotes', 'Warranty'],
  ['customerVisibleNotes', 'Notes for the customer'],
  ['internalNotes', 'Notes for us, not on paper'],
] as const;

const TAX_MODES: ReadonlyArray<{ key: QuotationTaxMode; label: string }> = [
  { key: 'non_vat', label: 'No VAT' },
  { key: 'vat_inclusive', label: 'VAT is in the prices' },
  { key: 'vat_exclusive', label: 'VAT comes on top' },
];
const USUAL_VAT = 12;

/**
 * Sets what was agreed beside the prices. All of it may stay as it is: the branch's own terms are printed
 * then.
 */
export function TermsStep({ writing }: StepProps) {
  const { branchId, terms, taxMode, taxRate, quotationDate, preparedBy = '' } = writing.draft;
  const templates = useLoaded({ of: branchId, load: () => loadPlenboTermsTemplates(branchId) });
  const preparers = useLoaded({ of: branchId, load: () => loadPlenboPreparers(branchId) });
  const [name, setName] = useState('');
  const [rate, setRate] = useState<string>();
  const { action, act } = useAction<'terms' | 'preparer'>(sayFailure('This was not saved.'));
  const set = (fields: Partial<PlenboQuotation>) => writing.change((draft) => ({ ...draft, ...fields }));
  const setTerms = (fields: Partial<Terms>) =>
    writing.change((draft) => ({ ...draft, terms: { ...draft.terms, ...fields } }));
  const names = [...new Set([preparedBy, ...(preparers.value ?? [])])].filter(Boolean);
  return (
    <>
      <KitSectionCard title="Ready-made terms">
        <View style={atoms.wrap}>
          {templates.value?.map((template) => (
            <KitButton
              key={template.id}
              compact
              tone="secondary"
              label={template.name}
              onPress={() => setTerms(template.terms)}
            />
          ))}
        </View>
      </KitSectionCard>
      <KitSectionCard>
        <View style={atoms.gapMd}>
          <View style={atoms.wrapMd}>
            <View style={styles.half}>
              <DateInput
                label="Date"
                allowClear={false}
                value={quotationDate}
                onChange={(day) => {
                  if (!day) return;
                  const isUsual = terms.validUntil === usualEnd(quotationDate);
                  set({
                    quotationDate: day,
                    terms: isUsual ? { ...terms, validUntil: usualEnd(day) } : terms,
                  });
                }}
              />
            </View>
            <View style={styles.half}>
              <DateInput
                label="Valid until"
                value={terms.validUntil ?? ''}
                onChange={(day) => setTerms({ validUntil: day || undefined })}
              />
            </View>
          </View>
          <View style={atoms.wrapMd}>
            <View style={styles.half}>
              <AdaptiveOptionSelector
                label="VAT"
                options={TAX_MODES}
                selectedKey={taxMode}
                onSelect={(key) =>
                  set({
                    taxMode: key as QuotationTaxMode,
                    taxRate: key === 'non_vat' ? 0 : taxRate || USUAL_VAT,
                  })
                }
              />
            </View>
            {taxMode === 'non_vat' ? null : (
              <View style={styles.half}>
                <TextField
                  label="VAT rate, %"
                  inputMode="decimal"
                  selectTextOnFocus
                  value={rate ?? writeAmount(taxRate)}
                  onChangeText={(typed) => {
                    setRate(typed);
                    set({ taxRate: Math.min(100, readPrice(typed)) });
                  }}
                  onBlur={() => setRate(undefined)}
                  error={taxRate > 0 ? undefined : 'Enter the configured VAT rate.'}
                />
              </View>
            )}
            <View style={styles.half}>
              <AdaptiveOptionSelector
                label="Prepared by"
                options={names.map((key) => ({ key, label: key }))}
                selectedKey={preparedBy}
                onSelect={(key) => set({ preparedBy: key })}
                allowCreate
                onCreateOption={(typed) =>
                  act('preparer', async () => {
                    const [first] = await savePlenboPreparer(branchId, typed);
                    if (first) set({ preparedBy: first });
                    preparers.again();
                  })
                }
              />
            </View>
          </View>
          {TEXTS.map(([field, label]) => (
            <TextField
              key={field}
              label={label}
              multiline
              value={terms[field] ?? ''}
              onChangeText={(typed) => setTerms({ [field]: typed || undefined })}
            />
          ))}
        </View>
      </KitSectionCard>
      <KitSectionCard title="Keep these terms for other quotations">
        <View style={atoms.line}>
          <View style={atoms.fill}>
            <TextField
              aria-label="Name of these terms"
              placeholder="Name of these terms"
              maxLength={60}
              value={name}
              onChangeText={setName}
            />
          </View>
          <KitButton
            tone="secondary"
            label="Keep"
            busy={action === 'terms'}
            onPress={() =>
              act('terms', async () => {
                const { paymentTerms, completionSchedule, warrantyNotes, customerVisibleNotes } = terms;
                await savePlenboTermsTemplate(branchId, name, {
                  paymentTerms,
                  completionSchedule,
                  warrantyNotes,
                  customerVisibleNotes,
                });
                setName('');
                templates.again();
              })
            }
          />
        </View>
        <AppText muted variant="caption">
          They stay on this device.
        </AppText>
      </KitSectionCard>
    </>
  );
}

const styles = StyleSheet.create({ half: { flexGrow: 1, flexBasis: 180 } });
