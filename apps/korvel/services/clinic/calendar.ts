import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import { isCalledOff } from '@/apps/korvel/offline/orders/visitStages';
import { createSharedRun } from '@/apps/korvel/offline/store/sharedRun';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { getConnectedEmail, getValidAccessToken } from '@/apps/korvel/services/printing/google/googleAccount';
import { createOwnStore } from '@/apps/korvel/services/session/ownStores';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { request } from '@/platform/cloud/http';
import { openLink } from '@/platform/page/links';
import { fillText } from '@/platform/values/filledText';
import type { Visit } from './visit';
import { getVisit } from './visits';

export interface ClinicCalendarSettings {
  /** Visits are put into the calendar. */
  enabled: boolean;
  /** Sends visits as soon as there is a network. */
  syncAutomatically: boolean;
}

/** The visit's id alone: who comes, and for what, is read when it is sent. */
interface Queued extends BranchScope {
  id: string;
  queuedAt: string;
}

const OFF: ClinicCalendarSettings = { enabled: false, syncAutomatically: false };
const MOST = 500;

/** Both go with the account whose Google calendar is connected. */
const settings = createOwnStore<ClinicCalendarSettings>({
  key: 'korvel.clinic.calendar.settings.v1',
  owner: 'account',
  defaults: () => OFF,
  normalize: (stored) => ({ ...OFF, ...(stored as Partial<ClinicCalendarSettings>) }),
});
const queue = createOwnStore<readonly Queued[]>({
  key: 'korvel.clinic.calendar.queue.v1',
  owner: 'account',
  defaults: () => [],
  normalize: (stored) => (Array.isArray(stored) ? (stored as Queued[]) : []),
});

export interface CalendarSync {
  synced: number;
  remaining: number;
  /** Why something is left. */
  reason?: string;
}

const EVENTS = 'https://www.googleapis.com/calendar/v3/calendars/primary/events';
const TITLE = 'Clinic appointment';

const servicesOf = ({ lines }: Visit) =>
  lines.map(({ serviceName }) => serviceName).join(', ') || 'Clinic service';

/** Nothing in it says who the patient is. */
const eventOf = (visit: Visit) => ({
  summary: TITLE,
  description: `Solvani appointment · ${servicesOf(visit)}. Open Solvani for patient details.`,
  start: { dateTime: `${visit.date}T${visit.startTime}:00`, timeZone: 'Asia/Manila' },
  end: { dateTime: `${visit.date}T${visit.endTime}:00`, timeZone: 'Asia/Manila' },
  extendedProperties: { private: { solvaniAppointmentId: visit.id } },
});

const isSame = (a: Queued, b: Queued) => a.id === b.id && a.queuedAt === b.queuedAt;

/** Google knows the event by the visit's id: whoever is booked anew or moved has one, and who is called off has none. */
async function send(visit: Visit, token: string): Promise<boolean> {
  const id = visit.id.replaceAll('-', '');
  const ask = (method: string, url: string, body?: object) =>
    request(url, {
      method,
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
      ...(body && { body: JSON.stringify(body) }),
    }).catch(() => undefined);
  if (isCalledOff(visit.status)) {
    const answer = await ask('DELETE', `${EVENTS}/${id}`);
    return answer !== undefined && (answer.ok || answer.status === 404 || answer.status === 410);
  }
  const added = await ask('POST', EVENTS, { ...eventOf(visit), id });
  const answer = added?.status === 409 ? await ask('PUT', `${EVENTS}/${id}`, eventOf(visit)) : added;
  return answer?.ok === true;
}

async function sendAll(): Promise<CalendarSync> {
  const queued = await queue();
  const waiting = await queued.latest();
  const left = { synced: 0, remaining: waiting.length };
  if (waiting.length === 0) return left;
  const token = await getValidAccessToken();
  if (!token) {
    const wasConnected = (await getConnectedEmail()) !== null;
    const reason = wasConnected
      ? 'Google sign-in needs to be renewed.'
      : 'Connect the clinic Google account first.';
    return { ...left, reason };
  }
  const done: Queued[] = [];
  let synced = 0;
  for (const entry of waiting) {
    const visit = await getVisit({ ...entry, orderId: entry.id });
    // Gone with a reset.
    if (visit && !(await send(visit, token))) continue;
    if (visit && !isCalledOff(visit.status)) synced += 1;
    done.push(entry);
  }
  const rest = await queued.update((all) => all.filter((entry) => !done.some((one) => isSame(one, entry))));
  const remaining = waiting.length - done.length;
  return {
    synced,
    remaining: Math.max(remaining, rest.length),
    ...(remaining > 0 && { reason: 'Some appointments remain safely queued for the next sync.' }),
  };
}

const stamp = ({ date }: Visit, time: string) => `${date}T${time}:00`.replace(/[-:]/g, '');

/** Puts a clinic's visits into the Google calendar of this device's account, without a patient's name. */
export const clinicCalendar = {
  getSettings: async () => (await settings()).load(),
  saveSettings: async (next: ClinicCalendarSettings) => (await settings()).save(next),

  /** Queues visits after they were booked or changed. */
  async queue(...visits: ReadonlyArray<Pick<Visit, 'id' | keyof BranchScope>>): Promise<void> {
    const queuedAt = new Date().toISOString();
    // Who is booked for practice would stand in the clinic's own calendar.
    const real = visits.filter(({ businessId }) => !isPractice(businessId));
    const entries = real.map(({ id, businessId, branchId }) => ({ id, businessId, branchId, queuedAt }));
    const ids = new Set(entries.map(({ id }) => id));
    await (await queue()).update((all) =>
      [...entries, ...all.filter(({ id }) => !ids.has(id))].slice(0, MOST),
    );
  },
  /** Once Google has said yes: in a browser on another page than the one that asked. Tells what reached the calendar. */
  async connected(): Promise<string> {
    await requireRight(clinicRights.setHours);
    await clinicCalendar.saveSettings({ enabled: true, syncAutomatically: true });
    const { synced, remaining } = await clinicCalendar.syncPending();
    return remaining > 0
      ? fillText(
          '{synced} appointment(s) synced. {remaining} remain safely queued and will retry when online.',
          { synced, remaining },
        )
      : fillText('{synced} appointment(s) synced. New appointments will sync automatically.', { synced });
  },
  /**
   * Called after visits were booked, moved or called off: sends them where the calendar is on. Nobody waits
   * for it.
   */
  async note(visits: ReadonlyArray<Pick<Visit, 'id' | keyof BranchScope>>): Promise<void> {
    const { enabled, syncAutomatically } = await clinicCalendar.getSettings();
    if (!enabled) return;
    await clinicCalendar.queue(...visits);
    if (syncAutomatically) void clinicCalendar.syncPending().catch(() => undefined);
  },
  pendingCount: async (): Promise<number> => (await (await queue()).load()).length,
  /** Two presses send one event for each visit. */
  syncPending: createSharedRun('korvel.clinic.calendar', sendAll),

  /** Fills in a new event on Google's own page. */
  openInGoogleCalendar(visit: Visit): Promise<boolean> {
    const fields = new URLSearchParams({
      action: 'TEMPLATE',
      text: TITLE,
      dates: `${stamp(visit, visit.startTime)}/${stamp(visit, visit.endTime)}`,
      details: `Solvani appointment · ${servicesOf(visit)}. Patient details remain inside Solvani.`,
    });
    return openLink(`https://calendar.google.com/calendar/render?${fields}`);
  },
};
