import { type Ref, useImperativeHandle, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { SearchField } from '@/apps/korvel/components/lists/SearchField';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type Patient, pageOfPatients, savePatient } from '@/apps/korvel/services/clinic/patients';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitNameMark } from '@/ui/kit/KitNameMark';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

export type ChosenPatient = Pick<Patient, 'id' | 'displayName' | 'phone'>;

/** Somebody who is being entered, and is not on the list yet. */
export interface NamedPatient {
  isNamed: boolean;
  /** None where somebody on the list may be the same: that is asked first. */
  enter: () => Promise<ChosenPatient | undefined>;
}

interface PatientPickerProps {
  /** Lets the form enter a new patient when somebody saves the visit first. */
  named?: Ref<NamedPatient>;
  branch: BranchScope;
  chosen: ChosenPatient | undefined;
  onChoose: (patient: ChosenPatient | undefined) => void;
  /** The visit exists and is changed: its patient stays. */
  isFixed?: boolean;
  /** The text that is looked for at first. */
  search?: string;
  error?: string;
}

/** Whom a visit is for: found by typing, or entered with a name and a number. */
export function PatientPicker({
  branch,
  chosen,
  onChoose,
  isFixed = false,
  search: first = '',
  error,
  named,
}: PatientPickerProps) {
  const [search, setSearch] = useState(first);
  const [isNew, setNew] = useState(false);
  const mayAdd = useCan('customers.add', 'pos.use');
  const { value: found } = useLoaded({
    of: chosen ? undefined : branch,
    by: search.trim(),
    domains: ['customers'],
    load: () =>
      pageOfPatients({ ...branch, search: search.trim() }, { after: null, limit: search.trim() ? 6 : 4 }),
  });
  if (chosen) {
    return (
      <View style={styles.chosen}>
        <KitNameMark name={chosen.displayName} />
        <View style={atoms.words}>
          <AppText translate={false} style={atoms.semibold}>
            {chosen.displayName}
          </AppText>
          <AppText muted translate={false}>
            {chosen.phone ?? ''}
          </AppText>
        </View>
        {isFixed ? null : (
          <KitButton compact tone="quiet" label="Change" onPress={() => onChoose(undefined)} />
        )}
      </View>
    );
  }
  return (
    <View style={styles.picker}>
      <SearchField placeholder="Name, phone, email or Messenger" value={search} onChange={setSearch} />
      {error ? <AppText style={styles.error}>{error}</AppText> : null}
      {found?.records.map((patient) => (
        <PatientChoice key={patient.id} patient={patient} onChoose={onChoose} />
      ))}
      {!mayAdd ? (
        found?.records.length === 0 ? (
          <AppText muted>New patients are added at the front desk.</AppText>
        ) : null
      ) : found && (isNew || found.records.length === 0) ? (
        <NewPatient
          key={isNew ? 'new' : search}
          branch={branch}
          name={search}
          onChoose={onChoose}
          named={named}
        />
      ) : (
        <KitButton compact tone="quiet" label="New patient" onPress={() => setNew(true)} />
      )}
    </View>
  );
}

const PatientChoice = ({
  patient,
  onChoose,
}: {
  patient: ChosenPatient & Partial<Patient>;
  onChoose: (patient: ChosenPatient) => void;
}) => (
  <Tappable onPress={() => onChoose(patient)} hoveredStyle={atoms.softer} style={styles.choice}>
    <AppText translate={false} style={[atoms.fill, atoms.semibold]}>
      {patient.displayName}
    </AppText>
    <AppText muted translate={false}>
      {patient.phone ?? patient.email ?? patient.messengerProfile ?? ''}
    </AppText>
  </Tappable>
);

interface NewPatientProps {
  branch: BranchScope;
  /** The name that was searched for in vain. */
  name: string;
  onChoose: (patient: ChosenPatient) => void;
  named?: Ref<NamedPatient>;
}

function NewPatient({ branch, name, onChoose, named }: NewPatientProps) {
  const [displayName, setName] = useState(/\d/.test(name) ? '' : name.trim());
  const [phone, setPhone] = useState(/^[\d\s+-]{7,}$/.test(name.trim()) ? name.trim() : '');
  const [messengerProfile, setMessenger] = useState('');
  const [mayBe, setMayBe] = useState<readonly Patient[]>([]);
  const { action, act } = useAction<'add'>(sayFailure('The patient was not added'));
  const enter = async (isSomebodyElse?: true) => {
    const saved = await savePatient({ ...branch, displayName, phone, messengerProfile, isSomebodyElse });
    if (saved.patient) onChoose(saved.patient);
    else setMayBe(saved.mayBe);
    return saved.patient;
  };
  const add = (isSomebodyElse?: true) => act('add', () => enter(isSomebodyElse));
  useImperativeHandle(named, () => ({ isNamed: displayName.trim() !== '', enter: () => enter() }));
  if (mayBe.length > 0) {
    return (
      <View style={styles.fresh}>
        <AppText style={atoms.semibold}>Is it one of them?</AppText>
        {mayBe.map((patient) => (
          <PatientChoice key={patient.id} patient={patient} onChoose={onChoose} />
        ))}
        <KitButton
          compact
          tone="secondary"
          label="No, somebody else"
          busy={action !== null}
          onPress={() => void add(true)}
        />
      </View>
    );
  }
  return (
    <View style={styles.fresh}>
      <TextField label="New patient name" autoCapitalize="words" value={displayName} onChangeText={setName} />
      <View style={atoms.wrapMd}>
        <View style={styles.half}>
          <TextField label="Phone (optional)" inputMode="tel" value={phone} onChangeText={setPhone} />
        </View>
        <View style={styles.half}>
          <TextField
            label="Messenger (optional)"
            autoCapitalize="none"
            value={messengerProfile}
            onChangeText={setMessenger}
          />
        </View>
      </View>
      <KitButton
        compact
        tone="secondary"
        label="Add & select patient"
        disabled={!displayName.trim()}
        busy={action !== null}
        onPress={() => void add()}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  picker: { gap: spacing.sm },
  chosen: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  choice: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  fresh: {
    gap: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.surfaceSubtle,
  },
  half: { flexGrow: 1, flexBasis: 180 },
  error: { color: colors.danger },
});
