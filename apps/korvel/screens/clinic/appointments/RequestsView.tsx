import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import { WAITING_PRIORITIES } from '@/apps/korvel/offline/clinic/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  changeRequest,
  listRequests,
  type RequestRow,
  type RequestStatus,
  saveRequest,
} from '@/apps/korvel/services/clinic/schedule';
import { dayText, philippineBusinessDate } from '@/platform/values/businessDate';
import { clockText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { TimeDropdown } from '@/ui/forms/TimeDropdown';
import { Plus } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitStatusChip, type KitStatusTone } from '@/ui/kit/KitStatusChip';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import type { ClinicLists } from './BookingForm';
import type { BookingStart } from './bookingStart';
import { type ChosenPatient, PatientPicker } from './PatientPicker';

type Kind = RequestRow['kind'];

const WORDS = {
  booking: {
    title: 'Booking requests, intake, and confirmation',
    hint: 'Who called or wrote for a time. Confirming one opens the booking form.',
    empty: 'No booking or intake requests yet.',
    formTitle: 'Add booking request',
    formHint: 'Note down who asked for which day, and confirm it later.',
    save: 'Save booking request',
    failed: 'Booking request not saved',
    chips: {
      waiting: ['Pending', 'warning'],
      booked: ['Confirmed', 'success'],
      cancelled: ['Declined', 'neutral'],
    },
  },
  waitlist: {
    title: 'Appointment waitlist',
    hint: 'Stored offline and ready to fill cancellations.',
    empty: 'No patients are waiting for an opening.',
    formTitle: 'Add to waitlist',
    formHint: 'Save a preferred date range so staff can fill an opening quickly.',
    save: 'Save waitlist request',
    failed: 'Waitlist entry not saved',
    chips: {
      waiting: ['Waiting', 'warning'],
      booked: ['Booked', 'success'],
      cancelled: ['Cancelled', 'neutral'],
    },
  },
} as const satisfies Record<
  Kind,
  Record<string, unknown> & { chips: Record<RequestStatus, readonly [string, KitStatusTone]> }
>;

const PRIORITIES = { normal: 'Normal', priority: 'Priority', urgent: 'Urgent' } as const;

interface RequestsViewProps extends ClinicLists {
  branch: BranchScope;
  kind: Kind;
  onBook: (start: BookingStart) => void;
}

/** Who asked for a time, or waits until one is free. */
export function RequestsView({ branch, kind, onBook, ...lists }: RequestsViewProps) {
  const words = WORDS[kind];
  const mayBook = useCan(clinicRights.manage);
  const [isAdding, setAdding] = useState(false);
  const { action, act } = useAction<string>(sayFailure('The request was not changed'));
  const { value: requests } = useLoaded({
    of: [branch, kind],
    domains: ['clinic', 'operations'],
    load: () => listRequests(branch, kind),
  });
  const change = (id: string, what: 'close' | 'intakeCompleted') =>
    void act(id, () => changeRequest(branch, id, what));
  const book = ({
    id,
    patientId,
    patientName,
    patientPhone,
    serviceIds,
    providerId,
    from,
    startTime,
  }: RequestRow) =>
    onBook({
      requestId: id,
      patient: patientId ? { id: patientId, displayName: patientName, phone: patientPhone } : undefined,
      search: patientName,
      lines: serviceIds.map((serviceId) => ({ serviceId, providerId })),
      date: from < philippineBusinessDate() ? philippineBusinessDate() : from,
      startTime,
    });
  return (
    <ScrollView style={atoms.grow} contentContainerStyle={styles.page}>
      <View style={atoms.lineWrap}>
        <View style={styles.head}>
          <AppText role="heading" variant="heading">
            {words.title}
          </AppText>
          <AppText muted>{words.hint}</AppText>
        </View>
        {mayBook ? (
          <KitButton
            compact
            label="Add request"
            icon={<Plus size={18} color={colors.textOnBrand} />}
            onPress={() => setAdding(true)}
          />
        ) : null}
      </View>
      {!requests ? (
        <LoadingSpinner />
      ) : requests.length === 0 ? (
        <KitEmptyState title={words.empty} />
      ) : (
        requests.map((request) => {
          const [label, tone] = words.chips[request.status];
          const isWaiting = request.status === 'waiting';
          const days = [...new Set([request.from, request.until])].map(dayText).join(' – ');
          return (
            <View key={request.id} style={styles.request}>
              <View style={atoms.lineWrap}>
                <AppText translate={false} style={[atoms.fill, atoms.semibold]}>
                  {`${request.patientName} · ${request.serviceNames.join(', ')}`}
                </AppText>
                {request.priority && request.priority !== 'normal' ? (
                  <KitStatusChip tone="danger" label={PRIORITIES[request.priority]} />
                ) : null}
                <KitStatusChip label={label} tone={tone} />
              </View>
              <AppText muted>
                {[
                  days,
                  request.startTime && clockText(request.startTime),
                  request.providerName,
                  request.patientPhone,
                ]
                  .filter(Boolean)
                  .join(' · ')}
              </AppText>
              {request.note ? <AppText translate={false}>{request.note}</AppText> : null}
              {mayBook ? (
                <View style={atoms.lineWrap}>
                  {isWaiting ? (
                    <KitButton
                      compact
                      tone="secondary"
                      label={kind === 'booking' ? 'Confirm' : 'Book'}
                      onPress={() => book(request)}
                    />
                  ) : null}
                  {kind === 'booking' && !request.intakeCompletedAt && request.status !== 'cancelled' ? (
                    <KitButton
                      compact
                      tone="quiet"
                      label="Mark intake complete"
                      busy={action === request.id}
                      onPress={() => change(request.id, 'intakeCompleted')}
                    />
                  ) : null}
                  {isWaiting ? (
                    <KitButton
                      compact
                      tone="quiet"
                      label={kind === 'booking' ? 'Decline' : 'Close'}
                      busy={action === request.id}
                      onPress={() => change(request.id, 'close')}
                    />
                  ) : null}
                </View>
              ) : null}
            </View>
          );
        })
      )}
      {isAdding ? (
        <RequestForm branch={branch} kind={kind} {...lists} onClose={() => setAdding(false)} />
      ) : null}
    </ScrollView>
  );
}

function RequestForm({
  branch,
  kind,
  services,
  providers,
  onClose,
}: Pick<RequestsViewProps, 'branch' | 'kind' | 'services' | 'providers'> & { onClose: () => void }) {
  const words = WORDS[kind];
  const isWaiting = kind === 'waitlist';
  const form = useForm({
    start: {
      patient: undefined as ChosenPatient | undefined,
      serviceId: '',
      providerId: '',
      from: philippineBusinessDate(),
      until: philippineBusinessDate(),
      startTime: '',
      priority: 'normal',
      note: '',
    },
    check: ({ patient, serviceId, from, until }) => ({
      patient: patient ? undefined : 'Choose a patient.',
      serviceId: serviceId ? undefined : 'Choose a service.',
      until: !isWaiting || until >= from ? undefined : 'The last day is before the first one.',
    }),
    async save({ patient, serviceId, providerId, from, until, startTime, priority, note }) {
      const service = services.find(({ id }) => id === serviceId);
      const provider = providers.find(({ id }) => id === providerId);
      await saveRequest({
        ...branch,
        kind,
        patientId: patient?.id,
        patientName: patient?.displayName ?? '',
        patientPhone: patient?.phone,
        serviceIds: service ? [service.id] : [],
        serviceNames: service ? [service.name] : [],
        providerId: provider?.id,
        providerName: provider?.displayName,
        from,
        until: isWaiting ? until : from,
        startTime: startTime || undefined,
        priority: isWaiting ? WAITING_PRIORITIES.find((each) => each === priority) : undefined,
        note: note.trim() || undefined,
      });
    },
    onSaved: onClose,
    failedTitle: words.failed,
  });
  const { values } = form;
  return (
    <FormDialog
      form={form}
      title={words.formTitle}
      subtitle={words.formHint}
      saveLabel={words.save}
      onClose={onClose}
    >
      <PatientPicker
        branch={branch}
        chosen={values.patient}
        onChoose={(patient) => form.change({ patient })}
        error={form.errors.patient}
      />
      <AdaptiveOptionSelector
        label="Service"
        options={services.map(({ id, name, durationMinutes }) => ({
          key: id,
          label: name,
          isName: true,
          description: `${durationMinutes} min`,
        }))}
        {...form.selection('serviceId')}
      />
      <AdaptiveOptionSelector
        label="Preferred provider (optional)"
        options={providers.map(({ id, displayName, title }) => ({
          key: id,
          label: displayName,
          isName: true,
          description: title,
        }))}
        {...form.selection('providerId')}
      />
      <View style={atoms.wrapMd}>
        <View style={styles.half}>
          <DateInput label={isWaiting ? 'From' : 'Wanted day'} allowClear={false} {...form.choice('from')} />
        </View>
        <View style={styles.half}>
          {isWaiting ? (
            <DateInput label="To" allowClear={false} {...form.choice('until')} />
          ) : (
            <TimeDropdown label="Wanted time" compact {...form.choice('startTime')} />
          )}
        </View>
      </View>
      {isWaiting ? (
        <AdaptiveOptionSelector
          label="Priority"
          options={WAITING_PRIORITIES.map((key) => ({ key, label: PRIORITIES[key] }))}
          {...form.selection('priority')}
        />
      ) : null}
      <TextField label="Preferred hours or notes" multiline {...form.longText('note')} />
    </FormDialog>
  );
}

const styles = StyleSheet.create({
  page: { width: '100%', maxWidth: 900, alignSelf: 'center', padding: spacing.lg, gap: spacing.md },
  head: { flexGrow: 1, flexShrink: 1, flexBasis: 240 },
  request: { gap: spacing.xs, padding: spacing.md, borderRadius: radii.md, ...cardSurface },
  half: { flexGrow: 1, flexBasis: 180 },
});
