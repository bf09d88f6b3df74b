import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { NumberField } from '@/apps/korvel/components/pos/checkout/NumberField';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { CartLine, TechnicianAssignment } from '@/apps/korvel/offline/pos/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { PanelSection } from '@/apps/korvel/screens/pos/PanelSection';
import { addTechnician } from '@/apps/korvel/services/pos/addTechnician';
import { toggleTechnician, withCommission } from '@/apps/korvel/services/pos/technicians';
import { fillText } from '@/platform/values/filledText';
import { readAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

export interface Technician {
  id: string;
  fullName: string;
}

interface TechnicianFieldProps {
  scope: BranchScope;
  line: CartLine;
  staff: readonly Technician[];
  onChange: (assigned: TechnicianAssignment[]) => void;
}

/** Who does the service, and is paid for it. */
export function TechnicianField({ scope, line, staff, onChange }: TechnicianFieldProps) {
  const mayAdd = useCan('payroll.create');
  const assigned = line.technicianAssignments ?? [];
  // Who has left since the service was parked can still be taken off it.
  const gone = assigned.filter(({ employeeId }) => staff.every(({ id }) => id !== employeeId));
  const people = [
    ...staff,
    ...gone.map(({ employeeId, employeeName }) => ({ id: employeeId, fullName: employeeName })),
  ];
  return (
    <PanelSection title="Technician">
      <View style={atoms.wrap}>
        {people.map((person) => {
          const isChosen = assigned.some(({ employeeId }) => employeeId === person.id);
          return (
            <Tappable
              key={person.id}
              {...markChosen(isChosen)}
              onPress={() => onChange(toggleTechnician(assigned, person))}
              style={[styles.person, isChosen && atoms.chosen]}
            >
              <AppText translate={false} style={atoms.semibold}>
                {person.fullName}
              </AppText>
            </Tappable>
          );
        })}
      </View>
      {mayAdd ? (
        <NewTechnician
          onAdd={async (name) => {
            const person = await addTechnician(scope, staff, name);
            if (!assigned.some(({ employeeId }) => employeeId === person.id)) {
              onChange(toggleTechnician(assigned, person));
            }
          }}
        />
      ) : null}
      {assigned.map(({ employeeId, employeeName, commissionAmount }) => (
        <NumberField
          key={employeeId}
          label={fillText('Commission of {name}', { name: employeeName })}
          placeholder="As set up"
          value={commissionAmount}
          read={readAmount}
          // Who does again what went wrong earns nothing by it.
          onChange={(amount, typed) =>
            onChange(withCommission(assigned, employeeId, typed ? amount : undefined))
          }
        />
      ))}
    </PanelSection>
  );
}

/** Who started today is not on file yet, and the client wants to pay. */
function NewTechnician({ onAdd }: { onAdd: (name: string) => Promise<void> }) {
  const [name, setName] = useState('');
  const [error, setError] = useState<string>();
  const { action, act } = useAction<'add'>();
  const add = () =>
    act('add', () =>
      onAdd(name).then(
        () => {
          setName('');
          setError(undefined);
        },
        (failure: unknown) =>
          setError(failure instanceof Error ? failure.message : 'Technician could not be added.'),
      ),
    );
  return (
    <View style={styles.add}>
      <View style={atoms.fill}>
        <TextField
          aria-label="New technician"
          placeholder="New technician"
          value={name}
          onChangeText={setName}
          onSubmitEditing={add}
          error={error}
          maxLength={80}
        />
      </View>
      <KitButton
        tone="secondary"
        label="Add"
        accessibilityLabel="Add technician"
        busy={action !== null}
        disabled={!name.trim()}
        onPress={add}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  add: { flexDirection: 'row', alignItems: 'flex-start', gap: spacing.sm },
  person: {
    minHeight: 48,
    justifyContent: 'center',
    paddingHorizontal: spacing.lg,
    borderRadius: radii.pill,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
});
