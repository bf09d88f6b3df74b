import { useState } from 'react';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { GymMember } from '@/apps/korvel/services/fitness/fitnessEntitlements';
import { updateFitnessEntitlement } from '@/apps/korvel/services/fitness/gymDoor';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';
import { newUuid } from '@/platform/values/newUuid';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { USUAL_DAYS, usesOf } from './EntitlementForm';

const DAY_MS = 86_400_000;

/**
 * Answers when a renewal usually ends: a month after the days that are left. Of what was taken back none are.
 */
function usualEnd({ expiresAt, status }: GymMember): string {
  const today = philippineBusinessDate();
  if (status === 'cancelled' || !expiresAt || expiresAt <= today) return businessDateIn(USUAL_DAYS);
  return philippineBusinessDate(Date.parse(`${expiresAt}T12:00:00+08:00`) + USUAL_DAYS * DAY_MS);
}

export function RenewForm({ member, onClose }: { member: GymMember; onClose: () => void }) {
  const { id, businessId, branchId, customerName, planName, remainingUses, includedUses } = member;
  const [formId] = useState(newUuid);
  const isCounted = remainingUses !== undefined;
  const form = useForm({
    start: {
      until: member.expiresAt === undefined ? '' : usualEnd(member),
      uses: isCounted ? String(includedUses || '') : '',
    },
    check: ({ until }) => ({
      until: until && until < philippineBusinessDate() ? 'Choose a day that is still to come.' : undefined,
    }),
    save: ({ until, uses }) =>
      updateFitnessEntitlement({
        id: formId,
        businessId,
        branchId,
        entitlementId: id,
        action: 'renew',
        renewUntil: until || undefined,
        uses: isCounted ? usesOf(uses) : undefined,
        seen: member.changes,
      }),
    onSaved: onClose,
    failedTitle: 'Not renewed',
  });
  return (
    <FormDialog
      form={form}
      title={customerName}
      subtitle={planName}
      asTyped="both"
      saveLabel="Renew"
      onClose={onClose}
    >
      <DateInput label="Valid until" allowClear={false} {...form.choice('until')} />
      {isCounted ? <TextField label="More uses" inputMode="numeric" {...form.text('uses')} /> : null}
    </FormDialog>
  );
}
