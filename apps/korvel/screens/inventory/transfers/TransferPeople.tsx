import { useState } from 'react';
import { EditorSection, FieldRow, RowField } from '@/apps/korvel/components/catalog/editor/EditorSection';
import type { InventoryTransfer } from '@/apps/korvel/offline/inventory/transfers/types';
import { useTypedFields } from '@/apps/korvel/screens/inventory/useTypedFields';
import {
  nameTransferParticipants,
  type TransferParticipants,
} from '@/apps/korvel/services/inventory/transfers/transferNotes';
import { TextField } from '@/ui/forms/TextField';

const people: ReadonlyArray<{ name: keyof TransferParticipants; label: string }> = [
  { name: 'requestedByName', label: 'Requested by' },
  { name: 'approvedByName', label: 'Approved by' },
  { name: 'receivedByName', label: 'Received by' },
];

/** Who signs the slip. A name is kept when its field is left. */
export function TransferPeople({ transfer }: { transfer: InventoryTransfer }) {
  const [typed, setTyped] = useState<Partial<Record<keyof TransferParticipants, string>>>({});
  const fields = useTypedFields();
  function type(name: keyof TransferParticipants, text: string) {
    setTyped((others) => ({ ...others, [name]: text }));
    const save = async () => {
      await nameTransferParticipants(transfer.id, { [name]: text });
      // Meanwhile it may have been typed anew.
      setTyped((others) => (others[name] === text ? { ...others, [name]: undefined } : others));
    };
    const isNew = text.trim() !== (transfer[name] ?? '');
    fields.type(name, isNew ? { save, failedTitle: 'Participant could not be saved.' } : undefined);
  }
  return (
    <EditorSection title="People" description="Their names stand on the slip">
      <FieldRow>
        {people.map(({ name, label }) => (
          <RowField key={name}>
            <TextField
              label={label}
              placeholder="Name"
              autoCapitalize="words"
              value={typed[name] ?? transfer[name] ?? ''}
              onChangeText={(text) => type(name, text)}
              onBlur={fields.leave}
            />
          </RowField>
        ))}
      </FieldRow>
    </EditorSection>
  );
}
