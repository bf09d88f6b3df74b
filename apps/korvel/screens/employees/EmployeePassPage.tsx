import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ATTENDANCE_STATUS_META, clockText } from '@/apps/korvel/components/attendance/attendanceTexts';
import { PublicPage } from '@/apps/korvel/components/customers/PublicPage';
import { UnopenedPass } from '@/apps/korvel/components/customers/UnopenedPass';
import { EmployeeBadge } from '@/apps/korvel/components/employees/EmployeeBadge';
import { LEAVE_STATUS } from '@/apps/korvel/components/employees/staffTexts';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { AttendanceStatus } from '@/apps/korvel/offline/attendance/records';
import type { LeaveStatus } from '@/apps/korvel/offline/employees/records';
import {
  type EmployeePortalView,
  employeePublicPassService,
  type PublicEmployeeCard,
} from '@/apps/korvel/services/employees/employeePublicPassService';
import { notify } from '@/platform/device/dialogs';
import { dayText, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { spacing } from '@/ui/tokens';
import { OwnPayslips } from './OwnPayslips';

/** What an employee sees of themselves: their ID with the link alone, pay, hours and leave with their PIN. */
export function EmployeePassPage({ pass }: { pass: string }) {
  const card = useLoaded({
    of: pass,
    load: async () => ({ found: await employeePublicPassService.lookup(pass) }),
  });
  /** In memory alone: whoever opens the page again types the PIN again. */
  const [open, setOpen] = useState<{ view: EmployeePortalView; pin: string }>();
  const found = card.value?.found;
  const isKnown = Boolean(found);
  useEffect(() => {
    if (isKnown) employeePublicPassService.rememberPass(pass);
  }, [isKnown, pass]);

  if (!found) {
    return (
      <UnopenedPass
        pass={card}
        missing={{
          title: 'This employee ID was not found.',
          subtitle: 'Ask the owner for your link: it may have changed.',
        }}
        failure="Your ID could not be opened."
      />
    );
  }
  return (
    <PublicPage title={found.business_name}>
      <IdCard card={found} identity={open?.view.identity} />
      {open ? (
        <>
          <OwnPayslips view={open.view} />
          <Hours view={open.view} />
          <Leave pass={pass} {...open} onChange={(view) => setOpen({ ...open, view })} />
        </>
      ) : (
        <Unlock pass={pass} card={found} onOpen={(view, pin) => setOpen({ view, pin })} />
      )}
    </PublicPage>
  );
}

interface IdCardProps {
  card: PublicEmployeeCard;
  /** What the business has on file, for its owner to be told when it is wrong. */
  identity?: EmployeePortalView['identity'];
}

function IdCard({ card, identity }: IdCardProps) {
  const employee = {
    fullName: card.employee_name,
    role: 'cashier' as const,
    position: card.position_label ?? undefined,
    employeeNumber: card.employee_number ?? undefined,
    ...(card.photo_url && { photoMetadata: { path: card.photo_url } }),
  };
  return (
    <KitSectionCard>
      <EmployeeBadge employee={employee} />
      <AppText translate={false} muted style={styles.branch}>
        {card.branch_name}
      </AppText>
      {[identity?.phone, identity?.email, identity?.address].filter(Boolean).map((fact) => (
        <AppText key={fact} translate={false} variant="caption">
          {fact}
        </AppText>
      ))}
    </KitSectionCard>
  );
}

interface UnlockProps {
  pass: string;
  card: PublicEmployeeCard;
  onOpen: (view: EmployeePortalView, pin: string) => void;
}

function Unlock({ pass, card, onOpen }: UnlockProps) {
  const form = useForm({
    start: { pin: '' },
    check: ({ pin }) => ({
      pin: /^\s*\d{4,6}\s*$/.test(pin) ? undefined : 'Enter the 4–6 digit employee PIN.',
    }),
    save: async ({ pin }) => onOpen(await employeePublicPassService.unlock(pass, pin), pin),
    failedTitle: 'Employee PIN could not be verified.',
  });
  if (!card.pin_configured) {
    return (
      <KitSectionCard>
        <AppText muted>Ask the owner for a PIN to see your pay and hours, and to ask for leave here.</AppText>
      </KitSectionCard>
    );
  }
  return (
    <KitSectionCard title="Your pay, hours and leave">
      <View style={styles.part}>
        <TextField
          label="Your PIN for this page"
          inputMode="numeric"
          secureTextEntry
          maxLength={8}
          {...form.text('pin')}
        />
        <KitButton label="Open" onPress={form.submit} busy={form.isSaving} />
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      </View>
    </KitSectionCard>
  );
}

function Hours({ view: { attendance } }: { view: EmployeePortalView }) {
  return (
    <KitSectionCard title="Your hours">
      {attendance.length === 0 ? <AppText muted>No hours in the last 30 days.</AppText> : null}
      {attendance.map(({ date, status, time_in, time_out }, index) => {
        const { label, color, soft } = ATTENDANCE_STATUS_META[status as AttendanceStatus];
        return (
          <KitListRow
            // Whoever helped out in a second branch has worked twice on one day.
            key={`${date} ${time_in}`}
            translate={false}
            title={dayText(date)}
            subtitle={
              time_in
                ? [time_in, time_out].map((time) => clockText(time ?? undefined)).join(' – ')
                : undefined
            }
            chip={<KitStatusChip label={label} color={color} soft={soft} />}
            last={index === attendance.length - 1}
          />
        );
      })}
    </KitSectionCard>
  );
}

interface LeaveProps {
  pass: string;
  pin: string;
  view: EmployeePortalView;
  onChange: (view: EmployeePortalView) => void;
}

function Leave({ pass, pin, view, onChange }: LeaveProps) {
  const say = useVisibleText();
  const today = philippineBusinessDate();
  const form = useForm({
    start: { typeId: view.leave_types[0]?.id ?? '', from: today, to: today, reason: '' },
    check: ({ typeId, from, to }) => ({
      typeId: typeId && from && to ? undefined : 'Choose a leave type and both dates.',
      to: to >= from ? undefined : 'The last day of leave is before the first.',
    }),
    async save(leave) {
      onChange(await employeePublicPassService.submitLeave(pass, pin, leave));
      form.restart({ ...leave, reason: '' });
      await notify('Leave request sent to the owner and Payroll.');
    },
    failedTitle: 'Leave request was not sent.',
  });
  return (
    <KitSectionCard title="Leave requests">
      <View style={styles.part}>
        {view.leave_requests.map((request) => (
          <KitListRow
            key={request.id}
            translate={false}
            title={request.leave_type_name ?? ''}
            subtitle={[
              [...new Set([request.from_date, request.to_date])].map(dayText).join(' – '),
              say(request.days === 1 ? '1 day' : fillText('{count} days', { count: request.days })),
            ].join(' · ')}
            chip={<KitStatusChip {...LEAVE_STATUS[request.status as LeaveStatus]} />}
          />
        ))}
        {view.leave_types.length > 0 ? (
          <>
            <AdaptiveOptionSelector
              label="Kind of leave"
              options={view.leave_types.map(({ id, name }) => ({ key: id, label: name }))}
              {...form.selection('typeId')}
            />
            <DateInput label="First day" {...form.choice('from')} />
            <DateInput label="Last day" {...form.choice('to')} />
            <TextField label="Reason" {...form.text('reason')} />
            <KitButton label="Ask for leave" onPress={form.submit} busy={form.isSaving} />
          </>
        ) : (
          <AppText muted>The business has listed no kinds of leave yet.</AppText>
        )}
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({ part: { gap: spacing.md }, branch: { marginTop: spacing.sm } });
