import { OwnerPinField } from '@/apps/korvel/components/attendance/OwnerPinField';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { exportPatient, needsPassword } from '@/apps/korvel/services/clinic/patientExport';
import type { Patient } from '@/apps/korvel/services/clinic/patients';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';

interface ExportApprovalProps {
  patient: Patient;
  onClose: () => void;
}

/** Two people's secrets stand before a file that can't be taken back. */
export function ExportApproval({ patient, onClose }: ExportApprovalProps) {
  const { value: asksPassword = true, error } = useLoaded({ of: patient.id, load: needsPassword });
  const form = useForm({
    start: { password: '', pin: '' },
    check: ({ password, pin }) => ({
      password: password || !asksPassword ? undefined : 'Enter your password.',
      pin: pin ? undefined : 'Enter the Owner PIN.',
    }),
    save: (given) => exportPatient(patient, given),
    onSaved: onClose,
    failedTitle: 'Export approval failed.',
  });
  const title = fillText('Approve export · {name}', { name: patient.displayName });
  if (error) {
    return (
      <KeyboardSafeFormModal visible title={title} onClose={onClose} preferredHeight="content">
        <UserFacingErrorCard {...classifyUserFacingError(error)} />
      </KeyboardSafeFormModal>
    );
  }
  return (
    <FormDialog
      form={form}
      title={title}
      subtitle="Patient exports include billing, forms, Rx, visit history, and an attachment manifest. This action is recorded in the privacy audit log."
      saveLabel="Approve & export"
      onClose={onClose}
    >
      {asksPassword ? (
        <TextField
          label="Your account password"
          required
          secureTextEntry
          autoFocus
          autoCapitalize="none"
          autoComplete="off"
          placeholder="Re-enter your password"
          {...form.text('password')}
        />
      ) : null}
      <OwnerPinField
        branch={patient}
        label="Owner PIN"
        required
        placeholder="4–6 digit PIN"
        {...form.text('pin')}
      />
    </FormDialog>
  );
}
