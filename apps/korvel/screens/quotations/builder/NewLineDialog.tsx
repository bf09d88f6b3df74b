import { useState } from 'react';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import {
  customLine,
  type LineFields,
  noteLine,
  serviceFeeLine,
} from '@/apps/korvel/services/quotations/draftEdits';
import {
  loadPlenboServicePresets,
  savePlenboServicePreset,
} from '@/apps/korvel/services/quotations/quotationPresets';
import { readAmount } from '@/platform/values/money';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { CheckRow } from '@/ui/forms/CheckRow';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';

interface NewLineDialogProps {
  kind: 'service' | 'custom';
  branchId: string;
  onAdd: (line: LineFields) => void;
  onClose: () => void;
}

const OWN = 'Custom';

/** Work, or what is in no catalogue. */
export function NewLineDialog({ kind, branchId, onAdd, onClose }: NewLineDialogProps) {
  const isService = kind === 'service';
  const { value: services = [] } = useLoaded({
    of: isService ? branchId : undefined,
    load: () => loadPlenboServicePresets(branchId),
  });
  const [chosen, setChosen] = useState<string>();
  const [isKept, setKept] = useState(false);
  const [isNote, setNote] = useState(false);
  const service = chosen ?? services[0] ?? OWN;
  const isTyped = !isService || service === OWN;
  const form = useForm({
    start: { description: '', price: '' },
    check: ({ description, price }) => ({
      description: isService || description.trim() ? undefined : 'Say what it is.',
      price: isNote || readAmount(price) >= 0 ? undefined : 'Enter an amount like 5 or 12.50.',
    }),
    async save({ description, price }) {
      if (isService) {
        if (isTyped && isKept && description.trim()) await savePlenboServicePreset(branchId, description);
        onAdd(serviceFeeLine(isTyped ? description : service, price));
      } else {
        onAdd(isNote ? noteLine(description) : customLine(description, price));
      }
    },
    onSaved: onClose,
  });
  return (
    <FormDialog
      form={form}
      title={isService ? 'Service fee' : 'Custom line'}
      saveLabel="Add line"
      onClose={onClose}
    >
      {isService ? (
        <AdaptiveOptionSelector
          label="Service"
          options={[...services, OWN].map((key) => ({ key, label: key }))}
          selectedKey={service}
          onSelect={setChosen}
        />
      ) : null}
      {isTyped ? <TextField label="Description" autoFocus {...form.text('description')} /> : null}
      {isService && isTyped ? (
        <CheckRow label="Keep for other quotations" checked={isKept} onChange={setKept} />
      ) : null}
      {isService ? null : (
        <CheckRow label="Only a note, without a price" checked={isNote} onChange={setNote} />
      )}
      {isNote ? null : <MoneyField label="Price" {...form.text('price')} />}
    </FormDialog>
  );
}
