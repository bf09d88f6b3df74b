import type { BlockedTime, ClockTime, Day, Provider } from '@/apps/korvel/offline/clinic/types';
import type { VisitTime } from '@/apps/korvel/offline/orders/types';
import { fillText } from '@/platform/values/filledText';

/** A visit as far as it takes up somebody or something. */
export interface TakenTimes {
  id: string;
  branchId: string;
  times: readonly VisitTime[];
}

export interface Clash {
  kind: 'provider' | 'resource' | 'blocked';
  /** Whose or what: empty where nobody was chosen. */
  name: string;
  from: string;
  to: string;
  /** The other visit. Absent for blocked hours. */
  visitId?: string;
}

type Span = Pick<VisitTime, 'from' | 'to'>;
/** Who comes as the other leaves meets nobody. */
const overlap = (a: Span, b: Span) => a.from < b.to && a.to > b.from;

const sharedSpan = (a: Span, b: Span): Span => {
  const [, from = a.from] = [a.from, b.from].sort();
  const [to = a.to] = [a.to, b.to].sort();
  return { from, to };
};

/**
 * Finds what a visit meets: another one with the same doctor or room, or hours that are blocked. Saving asks
 * it, and so do the free times of a day, the day itself and each pull: two patients whom two desks have
 * promised the same hour are red on both.
 */
export function clashesOf(
  visit: TakenTimes,
  others: readonly TakenTimes[],
  blocked: ReadonlyArray<Pick<BlockedTime, 'date' | 'startTime' | 'endTime' | 'providerId' | 'providerName'>>,
): Clash[] {
  return visit.times.flatMap((time): Clash[] => {
    const { taken, lineId, name = '' } = time;
    const kind = lineId ? 'provider' : 'resource';
    const met = others
      .filter(({ id }) => id !== visit.id)
      .flatMap(({ id, times }) =>
        times
          .filter((other) => other.taken === taken && overlap(time, other))
          .map((other): Clash => ({ kind, name, visitId: id, ...sharedSpan(time, other) })),
      );
    const closed = lineId ? blocked : [];
    return [
      ...met,
      ...closed.flatMap(({ date, startTime, endTime, providerId }): Clash[] => {
        const hours = { from: `${date}T${startTime}`, to: `${date}T${endTime}` };
        const isMeant = !providerId || providerId === taken;
        return isMeant && overlap(time, hours) ? [{ kind: 'blocked', name, ...sharedSpan(time, hours) }] : [];
      }),
    ];
  });
}

const SENTENCES: Readonly<Record<Clash['kind'], string>> = {
  provider: 'That provider/time slot already has an appointment.',
  blocked: 'That provider is unavailable during a blocked time. Choose another time or provider.',
  resource: 'A selected room or resource is already reserved at this time.',
};

/** The sentence that refuses it, the most important first. */
export function refusalOf(clashes: readonly Clash[]): string | undefined {
  const kind = (['provider', 'blocked', 'resource'] as const).find((each) =>
    clashes.some((clash) => clash.kind === each),
  );
  return kind && SENTENCES[kind];
}

/** One line of a visit that is being booked. */
export interface PlannedLine {
  id: string;
  durationMinutes: number;
  providerId?: string;
  providerName?: string;
}

const minutesOf = (time: ClockTime): number => {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  return hours * 60 + minutes;
};
export const timeAfter = (time: ClockTime, minutes: number): ClockTime => {
  const all = minutesOf(time) + minutes;
  return `${String(Math.floor(all / 60)).padStart(2, '0')}:${String(all % 60).padStart(2, '0')}`;
};

/** A day ends at midnight: what would last longer is booked for two. */
export const isWithinDay = (time: ClockTime): boolean => minutesOf(time) <= 24 * 60 - 1;

/**
 * Works out when a visit takes whom and what. Its lines follow one another from the start; rooms are taken
 * for the whole of it.
 */
export function timesOf(
  { date, startTime, branchId }: { date: Day; startTime: ClockTime; branchId: string },
  lines: readonly PlannedLine[],
  resources: ReadonlyArray<{ id: string; name: string }> = [],
): VisitTime[] {
  let from = startTime;
  const times = lines.map(({ id, durationMinutes, providerId, providerName }): VisitTime => {
    const begun = from;
    from = timeAfter(from, durationMinutes);
    return {
      taken: providerId ?? branchId,
      lineId: id,
      ...(providerName && { name: providerName }),
      from: `${date}T${begun}`,
      to: `${date}T${from}`,
    };
  });
  const whole = { from: `${date}T${startTime}`, to: `${date}T${from}` };
  return [...times, ...resources.map(({ id, name }): VisitTime => ({ taken: id, name, ...whole }))];
}

const weekdayOf = (day: Day) => new Date(`${day}T12:00:00Z`).getUTCDay();

export const worksOn = (day: Day, { availability }: Pick<Provider, 'availability'>): boolean =>
  availability.some(({ weekday }) => weekday === weekdayOf(day));

/** Whose working hours it does not fit; undefined where it fits all. */
export function outsideHours(
  times: readonly VisitTime[],
  providers: ReadonlyArray<Pick<Provider, 'id' | 'displayName' | 'availability'>>,
): string | undefined {
  const away = times.find(({ taken, from, to }) => {
    const provider = providers.find(({ id }) => id === taken);
    if (!provider) return false;
    const weekday = weekdayOf(from.slice(0, 10));
    return !provider.availability.some(
      (hours) =>
        hours.weekday === weekday && hours.startsAt <= from.slice(11) && hours.endsAt >= to.slice(11),
    );
  });
  return away && providers.find(({ id }) => id === away.taken)?.displayName;
}

export const notAvailable = (name: string): string =>
  fillText('{name} is not available on that day and time. Choose another provider or schedule.', { name });

export interface SlotQuery {
  date: Day;
  branchId: string;
  /** The id of a visit that is moved: it does not stand in its own way. */
  visitId?: string;
  lines: readonly PlannedLine[];
  resources?: ReadonlyArray<{ id: string; name: string }>;
  opensAt: ClockTime;
  closesAt: ClockTime;
  slotMinutes: number;
  /** Kept free behind the visit; nobody is refused for it. */
  bufferMinutes: number;
}

/** A visit of the day, and how long its services need whoever did them afterwards. */
export type RestedTimes = TakenTimes & { restMinutes?: number };

export interface Slot {
  startTime: ClockTime;
  endTime: ClockTime;
  isFree: boolean;
}

const withRest = (times: readonly VisitTime[], minutes: number): VisitTime[] =>
  times.map((time) => ({
    ...time,
    to: `${time.to.slice(0, 11)}${timeAfter(time.to.slice(11), Math.max(0, minutes))}`,
  }));

/** Every start of the day at which those who do it work, and whether all of its lines fit there. */
export function suggestedSlots(
  {
    date,
    branchId,
    visitId = '',
    lines,
    resources,
    opensAt,
    closesAt,
    slotMinutes,
    bufferMinutes,
  }: SlotQuery,
  known: {
    visits: readonly RestedTimes[];
    blocked: readonly BlockedTime[];
    providers: ReadonlyArray<Pick<Provider, 'id' | 'displayName' | 'availability'>>;
  },
): Slot[] {
  const step = Math.max(5, Math.round(slotMinutes) || 30);
  const length = lines.reduce((sum, { durationMinutes }) => sum + durationMinutes, 0);
  const held = known.visits.map(({ restMinutes = 0, ...visit }) => ({
    ...visit,
    times: withRest(visit.times, restMinutes),
  }));
  const slots: Slot[] = [];
  for (let start = opensAt; timeAfter(start, length) <= closesAt; start = timeAfter(start, step)) {
    const times = timesOf({ date, startTime: start, branchId }, lines, resources);
    if (outsideHours(times, known.providers)) continue;
    const isFree =
      clashesOf({ id: visitId, branchId, times: withRest(times, bufferMinutes) }, held, []).length === 0 &&
      clashesOf({ id: visitId, branchId, times }, [], known.blocked).length === 0;
    slots.push({ startTime: start, endTime: timeAfter(start, length), isFree });
  }
  return slots;
}
