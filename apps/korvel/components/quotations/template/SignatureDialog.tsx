import { useState } from 'react';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { TabletSignaturePad } from '@/apps/korvel/components/quotations/TabletSignaturePad';
import { savePlenboSavedSignature } from '@/apps/korvel/services/quotations/quotationPresets';
import type { PlenboSavedSignature } from '@/apps/korvel/services/quotations/quotationStores';
import { SignatureInk } from '@/ui/forms/SignatureField';
import { TextField } from '@/ui/forms/TextField';

interface SignatureDialogProps {
  branchId: string;
  /** Empty: a new one. */
  known: Partial<PlenboSavedSignature>;
  onSaved: (signature: PlenboSavedSignature) => void;
  onClose: () => void;
}

/** A signature that is drawn once, for whoever signs many papers. */
export function SignatureDialog({ branchId, known, onSaved, onClose }: SignatureDialogProps) {
  const [drawn, setDrawn] = useState<string>();
  const form = useForm({
    start: { name: known.name ?? '', title: known.title ?? '' },
    save: async (typed) =>
      onSaved(
        await savePlenboSavedSignature({
          id: known.id,
          branchId,
          ...typed,
          signatureFileRef: drawn ?? known.signatureFileRef ?? '',
        }),
      ),
    failedTitle: 'The signature could not be saved.',
  });
  return (
    <FormDialog form={form} title="Signature" saveLabel="Save signature" onClose={onClose}>
      <TextField label="Name" required autoCapitalize="words" {...form.text('name')} />
      <TextField label="Position" {...form.text('title')} />
      {known.signatureFileRef && !drawn ? <SignatureInk value={known.signatureFileRef} /> : null}
      <TabletSignaturePad
        title={known.signatureFileRef ? 'Sign anew' : 'Signature'}
        disclosure="It is kept on this device, and stands on the papers that you put it on."
        onChange={setDrawn}
      />
    </FormDialog>
  );
}
