import { useState } from 'react';
import { EditorSection, FieldRow, RowField } from '@/apps/korvel/components/catalog/editor/EditorSection';
import type { InventoryTransfer } from '@/apps/korvel/offline/inventory/transfers/types';
import {
  nameTransferParticipants,
  type TransferParticipants,
} from '@/apps/korvel/services/inventory/transfers/transferNotes';
import { notify } from '@/platform/device/dialogs';
import { TextField } from '@/ui/forms/TextField';

const fields: ReadonlyArray<{ name: keyof TransferParticipants; label: string }> = [
  { name: 'requestedByName', label: 'Requested by' },
  { name: 'approvedByName', label: 'Approved by' },
  { name: 'receivedByName', label: 'Received by' },
];

/** Who signs the slip. A name is kept when its field is left. */
export function TransferPeople({ transfer }: { transfer: InventoryTransfer }) {
  const [typed, setTyped] = useState<Partial<Record<keyof TransferParticipants, string>>>({});
  async function keep(name: keyof TransferParticipants) {
    const text = typed[name];
    if (text === undefined || text.trim() === (transfer[name] ?? '')) return;
    await nameTransferParticipants(transfer.id, { [name]: text })
      // Meanwhile another name may have been begun.
      .then(() => setTyped((others) => ({ ...others, [name]: undefined })))
      .catch((error: Error) => notify('Participant could not be saved.', error.message));
  }
  return (
    <EditorSection title="People" description="Their names stand on the slip">
      <FieldRow>
        {fields.map(({ name, label }) => (
          <RowField key={name}>
            <TextField
              label={label}
              placeholder="Name"
              autoCapitalize="words"
              value={typed[name] ?? transfer[name] ?? ''}
              onChangeText={(next) => setTyped((others) => ({ ...others, [name]: next }))}
              onBlur={() => void keep(name)}
            />
          </RowField>
        ))}
      </FieldRow>
    </EditorSection>
  );
}
