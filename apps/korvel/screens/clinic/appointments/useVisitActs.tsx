import { useState } from 'react';
import { ReasonDialog } from '@/apps/korvel/components/forms/ReasonDialog';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { PaidStays } from '@/apps/korvel/components/orders/PaidStays';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import type { VisitStatus } from '@/apps/korvel/offline/orders/visitStages';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { useVisitCheckout } from '@/apps/korvel/screens/clinic/useVisitCheckout';
import { moveVisit } from '@/apps/korvel/services/clinic/bookings';
import { clinicCalendar } from '@/apps/korvel/services/clinic/calendar';
import { depositDueOf, isCalledOff, nextStatusOf, type Visit } from '@/apps/korvel/services/clinic/visit';
import { openLink } from '@/platform/page/links';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { clockText, shortDayText } from '@/platform/values/timeTexts';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { useAction } from '@/ui/useAction';
import { type BookingStart, followUpOf } from './bookingStart';

const NEXT: Readonly<Partial<Record<VisitStatus, string>>> = {
  checked_in: 'Check in',
  in_service: 'Start',
  completed: 'Complete',
};

/** Called off, or seen and paid: money that was taken goes back by its receipt. */
const isOver = (visit: Visit) =>
  isCalledOff(visit) || (visit.status === 'completed' && visit.paid > 0 && visit.balance <= 0);

const openPatient = (id = '') => void pushRoute(`/korvel/clinic?patientId=${encodeURIComponent(id)}`);

/** Offers what can be done with a visit, from whatever list it stands in. */
export function useVisitActs(branch: BranchScope, onBook: (start: BookingStart) => void) {
  const mayBook = useCan(clinicRights.manage);
  const mayCharge = useCan('pos.use');
  const [open, setOpen] = useState<{ visit: Visit; next?: ReturnType<typeof nextOf> }>();
  const [cancelled, setCancelled] = useState<Visit>();
  const checkout = useVisitCheckout(branch);
  const { action: moving, act } = useAction<string>(sayFailure('The visit was not changed'));
  const move = (visit: Visit, status: VisitStatus) =>
    act(visit.id, async () => {
      await moveVisit({ ...branch, orderId: visit.id }, status, undefined, visit);
      await clinicCalendar.note([visit]);
    });

  /** The one that comes next, as its button has it. */
  function nextOf(visit: Visit): { label: string; onPress: () => void } | undefined {
    if (visit.status === 'completed' && visit.balance > 0) {
      if (!mayCharge) return undefined;
      return { label: 'Checkout', onPress: () => void checkout.charge(visit.id) };
    }
    const status = nextStatusOf(visit);
    const label = status && NEXT[status];
    return status && label && mayBook ? { label, onPress: () => void move(visit, status) } : undefined;
  }

  const choicesOf = (visit: Visit) => [
    // A deposit that leaves nothing to pay is the payment below: its receipt names what the visit uses up.
    ...(mayCharge && depositDueOf(visit) > 0 && depositDueOf(visit) < visit.balance
      ? [
          {
            key: 'deposit',
            label: fillText('Take deposit of {amount}', { amount: formatPeso(depositDueOf(visit)) }),
            onPress: () => void checkout.takeDeposit(visit.id, depositDueOf(visit)),
          },
        ]
      : []),
    // Many clinics charge before the doctor calls: with a senior's discount, and each service on the receipt.
    ...(mayCharge && nextStatusOf(visit) && visit.balance > 0
      ? [
          {
            key: 'ahead',
            label: fillText('Take payment · {amount}', { amount: formatPeso(visit.balance) }),
            onPress: () => void checkout.charge(visit.id),
          },
        ]
      : []),
    ...(visit.patientId
      ? [{ key: 'patient', label: 'Patient record', onPress: () => openPatient(visit.patientId) }]
      : []),
    ...(mayBook
      ? [
          { key: 'edit', label: 'Reschedule or edit', onPress: () => onBook({ visit }) },
          { key: 'follow', label: 'Follow-up', onPress: () => onBook(followUpOf(visit)) },
        ]
      : []),
    {
      key: 'calendar',
      label: 'Google Calendar',
      onPress: () => void clinicCalendar.openInGoogleCalendar(visit),
    },
    ...(visit.telehealthMeetingUrl
      ? [
          {
            key: 'telehealth',
            label: 'Join telehealth',
            onPress: () => void openLink(visit.telehealthMeetingUrl ?? ''),
          },
        ]
      : []),
    ...(mayBook && visit.status === 'scheduled'
      ? [{ key: 'no_show', label: 'Did not come', onPress: () => void move(visit, 'no_show') }]
      : []),
    ...(mayBook && visit.status !== 'scheduled'
      ? [{ key: 'back', label: 'Back to scheduled', onPress: () => void move(visit, 'scheduled') }]
      : []),
    ...(mayBook && !isOver(visit)
      ? [{ key: 'cancel', label: 'Cancel appointment', onPress: () => setCancelled(visit) }]
      : []),
  ];

  return {
    moving,
    nextOf,
    /** Offers everything else. */
    showMore: (visit: Visit) => setOpen({ visit }),
    /**
     * Offers also what comes next, where the visit has no button for it: one that was forgotten yesterday is
     * ended and paid so.
     */
    showAll: (visit: Visit) => setOpen({ visit, next: nextOf(visit) }),
    element: (
      <>
        {open ? (
          <ChoiceMenu
            visible
            title={open.visit.patientName}
            asTyped="title"
            closeName="Close menu"
            closeLabel="Close"
            onClose={() => setOpen(undefined)}
            choices={[...(open.next ? [{ key: 'next', ...open.next }] : []), ...choicesOf(open.visit)].map(
              (choice) => ({
                ...choice,
                onPress() {
                  setOpen(undefined);
                  choice.onPress();
                },
              }),
            )}
          />
        ) : null}
        {cancelled ? (
          <CancelVisit branch={branch} visit={cancelled} onClose={() => setCancelled(undefined)} />
        ) : null}
        {checkout.dialog}
      </>
    ),
  };
}

export type VisitActs = ReturnType<typeof useVisitActs>;

interface CancelVisitProps {
  branch: BranchScope;
  visit: Visit;
  onClose: () => void;
}

function CancelVisit({ branch, visit, onClose }: CancelVisitProps) {
  return (
    <ReasonDialog
      title="Cancel appointment"
      subtitle={joined(visit.patientName, shortDayText(visit.date), clockText(visit.startTime))}
      label="Reason"
      placeholder="Required cancellation reason"
      missing="Enter the cancellation reason."
      saveLabel="Cancel appointment"
      failedTitle="The visit was not cancelled"
      onGiven={async (reason) => {
        await moveVisit({ ...branch, orderId: visit.id }, 'cancelled', reason, visit);
        await clinicCalendar.note([visit]);
      }}
      onClose={onClose}
    >
      <PaidStays amount={visit.paid} />
    </ReasonDialog>
  );
}
