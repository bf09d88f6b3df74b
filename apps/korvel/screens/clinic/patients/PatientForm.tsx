import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type Patient, savePatient } from '@/apps/korvel/services/clinic/patients';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ChoiceChips } from '@/ui/forms/ChoiceChips';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitNameMark } from '@/ui/kit/KitNameMark';
import { SwitchTrack } from '@/ui/kit/KitSwitch';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';

const SEXES = ['Female', 'Male', 'Prefer not to say'];

interface PatientFormProps {
  branch: BranchScope;
  /** Absent: somebody new. */
  patient?: Patient;
  onSaved: (patient: Patient) => void;
  onClose: () => void;
}

/** Who a patient is and how they are reached. A name is enough. */
export function PatientForm({ branch, patient, onSaved, onClose }: PatientFormProps) {
  const userId = useVerifiedKorvelSession()?.userId;
  const [mayBe, setMayBe] = useState<readonly Patient[]>([]);
  /** Somebody has looked at those who may be meant. */
  const isSomebodyElse = useRef(false);
  /** The changes that were sent when that was asked: the form takes them for saved. */
  const asked = useRef({});
  const [showsInsurance, setShowsInsurance] = useState(Boolean(patient?.insuranceProvider));
  const form = useForm({
    start: {
      displayName: patient?.displayName ?? '',
      phone: patient?.phone ?? '',
      email: patient?.email ?? '',
      messengerProfile: patient?.messengerProfile ?? '',
      birthDate: patient?.birthDate ?? '',
      sex: patient?.sex ?? '',
      address: patient?.address ?? '',
      emergencyContactName: patient?.emergencyContactName ?? '',
      emergencyContactPhone: patient?.emergencyContactPhone ?? '',
      insuranceProvider: patient?.insuranceProvider ?? '',
      insuranceMemberId: patient?.insuranceMemberId ?? '',
      insurancePlan: patient?.insurancePlan ?? '',
      insuranceValidUntil: patient?.insuranceValidUntil ?? '',
      insuranceAuthorizationNumber: patient?.insuranceAuthorizationNumber ?? '',
      hasAccepted: Boolean(patient?.privacyNoticeAcceptedAt),
    },
    check: ({ displayName }) => ({
      displayName: displayName.trim() ? undefined : 'Patient name is required.',
    }),
    async save(values, changed) {
      const entered = patient ? { ...asked.current, ...changed } : values;
      const { hasAccepted, ...fields } = entered;
      const isOther = isSomebodyElse.current;
      isSomebodyElse.current = false;
      const saved = await savePatient({
        ...branch,
        ...fields,
        id: patient?.id,
        createdBy: userId,
        ...(hasAccepted !== undefined && {
          privacyNoticeAcceptedAt: hasAccepted ? new Date().toISOString() : undefined,
        }),
        ...(isOther && { isSomebodyElse: isOther }),
      });
      if (saved.patient) onSaved(saved.patient);
      else {
        asked.current = entered;
        setMayBe(saved.mayBe);
      }
    },
    failedTitle: 'Not saved',
  });
  const { hasAccepted, sex } = form.values;

  // The form stays filled in behind the question.
  const question =
    mayBe.length > 0 ? (
      <View style={styles.question}>
        <AppText style={atoms.semibold}>Is it one of them? A child may have its mother’s number.</AppText>
        {mayBe.map((other) => (
          <Tappable
            key={other.id}
            onPress={() => form.leave(() => onSaved(other))}
            hoveredStyle={atoms.softer}
            style={styles.other}
          >
            <KitNameMark name={other.displayName} />
            <View style={atoms.words}>
              <AppText translate={false} style={atoms.semibold}>
                {other.displayName}
              </AppText>
              <AppText muted translate={false}>
                {[other.phone, other.birthDate].filter(Boolean).join(' · ')}
              </AppText>
            </View>
            <AppText style={styles.same}>Same person</AppText>
          </Tappable>
        ))}
        <KitButton
          compact
          tone="secondary"
          label="No, somebody else"
          onPress={() => {
            isSomebodyElse.current = true;
            setMayBe([]);
            void form.submit();
          }}
        />
      </View>
    ) : undefined;
  return (
    <FormDialog
      form={form}
      title={patient ? fillText('Edit patient · {name}', { name: patient.displayName }) : 'Add patient'}
      subtitle="Profile changes save offline first and stay linked to appointments, billing, and clinical records."
      saveLabel={patient ? 'Save patient changes' : 'Add patient'}
      maxWidth={560}
      pinnedHeader={question}
      onClose={onClose}
    >
      <TextField
        label="Patient name"
        required
        autoFocus={!patient}
        autoCapitalize="words"
        placeholder="Full name"
        {...form.text('displayName')}
      />
      <View style={atoms.wrapMd}>
        <View style={styles.half}>
          <TextField label="Phone" inputMode="tel" placeholder="Optional" {...form.text('phone')} />
        </View>
        <View style={styles.half}>
          <TextField
            label="Email"
            inputMode="email"
            autoCapitalize="none"
            placeholder="Optional"
            {...form.text('email')}
          />
        </View>
      </View>
      <TextField
        label="Messenger name or link"
        autoCapitalize="none"
        placeholder="Optional"
        {...form.text('messengerProfile')}
      />
      <DateInput label="Birth date" placeholder="Choose birth date" {...form.choice('birthDate')} />
      <ChoiceChips
        label="Sex"
        options={SEXES}
        chosen={sex}
        onChoose={(next) => form.change({ sex: next === sex ? '' : next })}
      />
      <TextField
        label="Address"
        multiline
        placeholder="Home or mailing address"
        {...form.longText('address')}
      />
      <View style={atoms.wrapMd}>
        <View style={styles.half}>
          <TextField
            label="Emergency contact"
            autoCapitalize="words"
            placeholder="Whom to call"
            {...form.text('emergencyContactName')}
          />
        </View>
        <View style={styles.half}>
          <TextField
            label="Emergency phone"
            inputMode="tel"
            placeholder="Contact number"
            {...form.text('emergencyContactPhone')}
          />
        </View>
      </View>
      <Tappable
        role="checkbox"
        aria-checked={hasAccepted}
        onPress={() => form.change({ hasAccepted: !hasAccepted })}
        style={[styles.notice, hasAccepted && atoms.chosen]}
      >
        <View style={atoms.words}>
          <AppText style={atoms.semibold}>Patient accepted the clinic privacy notice</AppText>
          <AppText muted>Ask for it before you keep private forms, prescriptions and documents.</AppText>
        </View>
        <SwitchTrack isOn={hasAccepted} />
      </Tappable>
      {showsInsurance ? (
        <View style={atoms.gapMd}>
          <View style={atoms.gapXs}>
            <AppText role="heading" style={atoms.semibold}>
              Insurance preparation (optional)
            </AppText>
            <AppText muted>
              Saved offline with the patient. This prepares details for verification but does not submit an
              insurance claim.
            </AppText>
          </View>
          <TextField
            label="Insurance provider"
            placeholder="Company / HMO"
            {...form.text('insuranceProvider')}
          />
          <TextField
            label="Member ID"
            placeholder="Member or policy number"
            {...form.text('insuranceMemberId')}
          />
          <TextField label="Plan" placeholder="Plan name" {...form.text('insurancePlan')} />
          <DateInput
            label="Valid until"
            placeholder="Optional expiry date"
            {...form.choice('insuranceValidUntil')}
          />
          <TextField
            label="Authorization number"
            placeholder="Optional pre-authorization"
            {...form.text('insuranceAuthorizationNumber')}
          />
        </View>
      ) : (
        <KitButton
          compact
          tone="quiet"
          label="Insurance preparation (optional)"
          onPress={() => setShowsInsurance(true)}
          style={styles.start}
        />
      )}
    </FormDialog>
  );
}

const styles = StyleSheet.create({
  half: { flexGrow: 1, flexBasis: 180 },
  start: { alignSelf: 'flex-start' },
  question: { gap: spacing.sm, padding: spacing.md, backgroundColor: colors.warningSoft },
  other: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.sm,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  same: { color: colors.brandDark },
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
});
