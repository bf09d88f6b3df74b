import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Prescription, Provider } from '@/apps/korvel/offline/clinic/types';
import {
  type KnownMedicine,
  knownMedicines,
  lastSheetOf,
  medicineOf,
} from '@/apps/korvel/services/clinic/knownMedicines';
import { prescribe } from '@/apps/korvel/services/clinic/medicalRecords';
import { type Patient, patientSummary } from '@/apps/korvel/services/clinic/patients';
import { listProviders, ownProvider } from '@/apps/korvel/services/clinic/providers';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { ChoiceChips } from '@/ui/forms/ChoiceChips';
import { TextField } from '@/ui/forms/TextField';
import { X } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import { medicineName, medicineUse } from './recordTexts';

const FREQUENCIES = ['once daily', 'twice daily', '3 times a day', 'every night', 'as needed'];

const EMPTY = { medication: '', strength: '', dosage: '', frequency: '', duration: '', instructions: '' };

interface PrescriptionFormProps {
  patient: Patient;
  /** The prescription that is corrected: the new one takes its place. */
  amends?: Prescription;
  onSaved: (written: Prescription) => void;
  onClose: () => void;
}

export function PrescriptionForm({ patient, amends, onSaved, onClose }: PrescriptionFormProps) {
  const { businessId, branchId } = patient;
  const branch = { businessId, branchId };
  const { value: writers } = useLoaded({
    of: patient.id,
    async load() {
      const [own, all, { nextVisit }] = await Promise.all([
        ownProvider(branch),
        listProviders(branch, { active: true }),
        patientSummary(branch, patient),
      ]);
      // Who enters it for a doctor does so while the patient is with them.
      const seenBy = nextVisit?.lines.find(({ providerId }) => providerId)?.providerId;
      return {
        all,
        isOwn: own !== undefined,
        usualId: own?.id ?? seenBy ?? (all.length === 1 ? all[0]?.id : ''),
      };
    },
  });
  if (!writers) return <LoadingSpinner />;
  return (
    <Medicines patient={patient} amends={amends} writers={writers} onSaved={onSaved} onClose={onClose} />
  );
}

interface MedicinesProps extends PrescriptionFormProps {
  writers: { all: readonly Provider[]; isOwn: boolean; usualId?: string };
}

/** One sheet of paper: what was written before is offered while one types, and the last sheet again in a tap. */
function Medicines({ patient, amends, writers, onSaved, onClose }: MedicinesProps) {
  const { businessId, branchId, id: patientId } = patient;
  const branch = { businessId, branchId };
  /** How many of the sheet are stored: pressed again after a failure, only the rest is. */
  const written = useRef<Prescription[]>([]);
  const form = useForm({
    start: {
      ...EMPTY,
      ...(amends && withoutGaps(amends)),
      sheet: [] as readonly KnownMedicine[],
      providerId: amends?.providerId ?? writers.usualId ?? '',
    },
    check: ({ medication, dosage, frequency, sheet, providerId }) => {
      const isNeeded = medication.trim() !== '' || sheet.length === 0;
      return {
        medication: isNeeded && !medication.trim() ? 'Enter the medicine.' : undefined,
        dosage: isNeeded && !dosage.trim() ? 'Enter how much is taken.' : undefined,
        frequency: isNeeded && !frequency.trim() ? 'Enter how often.' : undefined,
        providerId: writers.all.length > 0 && !providerId ? 'Choose who prescribes.' : undefined,
      };
    },
    async save({ sheet, providerId, ...typed }) {
      const all = typed.medication.trim() ? [...sheet, typed] : sheet;
      const provider = writers.all.find(({ id }) => id === providerId);
      for (const medicine of all.slice(written.current.length)) {
        const input = { ...trimmed(medicine), provider, amendedFromId: amends?.id };
        written.current.push(await prescribe({ ...branch, patientId }, input));
      }
      const [first] = written.current;
      if (first) onSaved(first);
    },
    failedTitle: 'Not saved',
  });
  const { medication, sheet, ...use } = form.values;
  const isPicked = use.dosage !== '';
  const { value: known = [] } = useLoaded({
    of: branch,
    by: medication.trim(),
    domains: ['patient_records'],
    load: () => knownMedicines(branch, medication.trim()),
  });
  const offered = known.filter((medicine) => sheet.every((each) => keyOf(each) !== keyOf(medicine)));
  const { value: last = [] } = useLoaded({
    of: patient.id,
    load: () => lastSheetOf({ ...branch, patientId }),
  });

  // A prescription that was written today stands on today's sheet already.
  const mayRepeat = last.some(({ issuedAt }) => issuedAt !== philippineBusinessDate());
  return (
    <FormDialog
      form={form}
      title={fillText(amends ? 'Correct Rx · {name}' : 'Add Rx · {name}', { name: patient.displayName })}
      subtitle="Record the prescription exactly as issued. This does not provide clinical recommendations."
      saveLabel="Save Rx"
      maxWidth={560}
      onClose={onClose}
    >
      {sheet.length > 0 ? (
        <View style={styles.sheet}>
          {sheet.map((medicine) => (
            <View key={keyOf(medicine)} style={atoms.line}>
              <Medicine medicine={medicine} />
              <KitIconButton
                aria-label={fillText('Remove {name}', { name: medicineName(medicine) })}
                icon={<X size={18} color={colors.textMuted} />}
                onPress={() => form.change({ sheet: sheet.filter((each) => each !== medicine) })}
              />
            </View>
          ))}
        </View>
      ) : null}
      {mayRepeat && !amends && sheet.length === 0 && !medication ? (
        <Tappable
          onPress={() => form.change({ sheet: last.map(medicineOf) })}
          hoveredStyle={atoms.softer}
          style={[styles.known, atoms.soft]}
        >
          <View style={atoms.words}>
            <AppText style={atoms.semibold}>Repeat the last prescription</AppText>
            <AppText muted translate={false}>
              {last.map(medicineName).join(', ')}
            </AppText>
          </View>
        </Tappable>
      ) : null}
      <TextField
        label="Medication"
        required={sheet.length === 0}
        autoFocus
        placeholder="Medication name"
        {...form.text('medication')}
      />
      {!isPicked && offered.length > 0 ? (
        <View style={atoms.gapXs}>
          {offered.map((medicine) => (
            <Tappable
              key={keyOf(medicine)}
              onPress={() => form.change(withoutGaps(medicine))}
              hoveredStyle={atoms.softer}
              style={styles.known}
            >
              <Medicine medicine={medicine} />
            </Tappable>
          ))}
        </View>
      ) : null}
      <View style={atoms.wrapMd}>
        <View style={styles.half}>
          <TextField label="Strength" placeholder="Optional" {...form.text('strength')} />
        </View>
        <View style={styles.half}>
          <TextField label="Dosage" required placeholder="e.g. 1 tablet" {...form.text('dosage')} />
        </View>
      </View>
      <TextField label="Frequency" required placeholder="e.g. twice daily" {...form.text('frequency')} />
      <ChoiceChips
        translate={false}
        options={FREQUENCIES}
        chosen={use.frequency}
        onChoose={(frequency) => form.change({ frequency })}
      />
      <TextField label="Duration" placeholder="Optional" {...form.text('duration')} />
      <TextField label="Instructions" multiline placeholder="Optional" {...form.longText('instructions')} />
      {writers.isOwn || writers.all.length < 2 ? null : (
        <AdaptiveOptionSelector
          label="Prescribed by"
          options={writers.all.map(({ id, displayName }) => ({ key: id, label: displayName, isName: true }))}
          {...form.selection('providerId')}
        />
      )}
      {amends ? null : (
        <KitButton
          compact
          tone="secondary"
          label="Another medicine"
          onPress={() => {
            if (!medication.trim() || !form.areRight()) return;
            const { sheet: before, providerId: _, ...typed } = form.values;
            form.change({
              ...EMPTY,
              sheet: [...before.filter((each) => keyOf(each) !== keyOf(typed)), typed],
            });
          }}
          disabled={!medication.trim()}
          style={styles.start}
        />
      )}
    </FormDialog>
  );
}

const keyOf = (medicine: KnownMedicine) => [medicineName(medicine), medicineUse(medicine)].join();

const withoutGaps = (medicine: KnownMedicine): typeof EMPTY => ({
  medication: medicine.medication,
  strength: medicine.strength ?? '',
  dosage: medicine.dosage,
  frequency: medicine.frequency,
  duration: medicine.duration ?? '',
  instructions: medicine.instructions ?? '',
});

/** Drops what was left empty, and spaces around the rest. */
function trimmed(medicine: KnownMedicine): KnownMedicine {
  const { strength, duration, instructions } = medicine;
  return {
    medication: medicine.medication.trim(),
    dosage: medicine.dosage.trim(),
    frequency: medicine.frequency.trim(),
    strength: strength?.trim() || undefined,
    duration: duration?.trim() || undefined,
    instructions: instructions?.trim() || undefined,
  };
}

const Medicine = ({ medicine }: { medicine: KnownMedicine }) => (
  <View style={atoms.words}>
    <AppText translate={false} style={atoms.semibold}>
      {medicineName(medicine)}
    </AppText>
    <AppText muted translate={false}>
      {medicineUse(medicine)}
    </AppText>
  </View>
);

const styles = StyleSheet.create({
  half: { flexGrow: 1, flexBasis: 150 },
  start: { alignSelf: 'flex-start' },
  sheet: {
    gap: spacing.xs,
    paddingLeft: spacing.md,
    paddingVertical: spacing.sm,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  known: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: spacing.md,
    paddingVertical: 6,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
});
