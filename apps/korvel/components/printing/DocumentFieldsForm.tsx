import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { ProjectPickerSection } from '@/apps/korvel/components/hardware/ProjectPickerSection';
import { SearchField } from '@/apps/korvel/components/lists/SearchField';
import { CustomerPickerSection } from '@/apps/korvel/components/pos/checkout/CustomerPickerSection';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type {
  DocumentField,
  DocumentFieldEdits,
} from '@/apps/korvel/services/printing/documents/documentFields';
import { fillText } from '@/platform/values/filledText';
import { searchForm } from '@/platform/values/searchForm';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';

export interface DocumentFieldsFormProps {
  fields: readonly DocumentField[];
  edits: DocumentFieldEdits;
  onChange: (edits: DocumentFieldEdits) => void;
  /** The branch whose customers are looked for; absent for a document of no branch. */
  place?: BranchScope;
}

/** More than these nobody reads through, and a phone takes seconds to draw them. */
const SHOWN = 40;

/** Shows what may be changed in a document, in its order. */
export function DocumentFieldsForm({ fields, edits, onChange, place }: DocumentFieldsFormProps) {
  const [isPicking, setIsPicking] = useState(false);
  const [query, setQuery] = useState('');
  const words = searchForm(query).split(' ');
  const found = query
    ? fields.filter(({ label }) => words.every((word) => searchForm(label).includes(word)))
    : fields;
  const [customer, setCustomer] = useState<Customer>();
  const { sellsForProjects } = useBusinessWorkspace().vertical;
  const has = (key: string) => fields.some((field) => field.key === key);

  function choose(chosen: Customer | undefined) {
    setCustomer(chosen);
    setIsPicking(false);
    onChange({
      ...edits,
      customerName: chosen?.customerName ?? '',
      ...(has('customerNumber') && { customerNumber: chosen?.id ?? '' }),
    });
  }

  return (
    <ScrollView contentContainerStyle={styles.form} keyboardShouldPersistTaps="handled">
      {place && has('customerName') ? (
        <View style={atoms.gapSm}>
          <KitButton
            compact
            tone="secondary"
            label="Search / add Customer ▾"
            onPress={() => setIsPicking(!isPicking)}
          />
          {isPicking ? (
            <CustomerPickerSection {...place} total={0} selected={customer} onSelect={choose} />
          ) : null}
        </View>
      ) : null}
      {fields.length > SHOWN ? (
        <SearchField placeholder="Find what to change" value={query} onChange={setQuery} />
      ) : null}
      {found.slice(0, SHOWN).map(({ key, label, value }) => {
        const text = edits[key] ?? value;
        const change = (next: string) => onChange({ ...edits, [key]: next });
        return place && sellsForProjects && key === 'projectName' ? (
          <ProjectPickerSection
            key={key}
            {...place}
            selected={text ? { id: text, name: text } : null}
            onSelect={(project) => change(project?.name ?? '')}
          />
        ) : (
          <TextField key={key} label={label} value={text} onChangeText={change} />
        );
      })}
      {found.length > SHOWN ? (
        <AppText muted>{fillText('and {count} more', { count: found.length - SHOWN })}</AppText>
      ) : null}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  form: { width: '100%', maxWidth: 640, alignSelf: 'center', gap: spacing.md, padding: spacing.lg },
});
