import type { ClockTime, Day } from '@/apps/korvel/offline/clinic/types';
import { servicesIn, type Visit } from '@/apps/korvel/services/clinic/visit';
import { dayAfter } from '@/platform/values/businessDate';

/** The values that the booking form opens with. */
export interface BookingStart {
  /** The visit that is changed, and not booked anew. */
  visit?: Visit;
  patient?: { id: string; displayName: string; phone?: string };
  lines?: ReadonlyArray<{ serviceId: string; providerId?: string }>;
  date?: Day;
  startTime?: ClockTime;
  followUpOfId?: string;
  /** The patient is here, and has no time: they wait in the queue. */
  isWalkIn?: true;
  /** The text to look for a patient with, who is not on file yet. */
  search?: string;
  /** Who waited, or asked for a time: they are booked with it. */
  requestId?: string;
}

/** The same again, a week later. */
export const followUpOf = (visit: Visit): BookingStart => {
  const { id, date, startTime, patientId, patientName, patientPhone } = visit;
  return {
    followUpOfId: id,
    date: dayAfter(date, 7),
    startTime,
    lines: servicesIn(visit),
    patient: patientId ? { id: patientId, displayName: patientName, phone: patientPhone } : undefined,
  };
};
