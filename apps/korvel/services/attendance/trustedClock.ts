import { isClockDoubtful, NOTICED_MS, sayOfClock } from '@/apps/korvel/offline/store/believedClock';
import { BELIEVED_AHEAD_MS, latestChangeTime } from '@/apps/korvel/offline/store/changeClock';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { peekDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { openCloud } from '@/platform/cloud/openCloud';
import { withinTime } from '@/platform/values/withinTime';

/** The time that the cloud's clock told in this run, and this device's two clocks beside it. */
let measured: { cloud: number; wall: number; running: number } | undefined;

/** A device that sleeps falls behind this; only one whose clock was set back is ahead of it. */
const start = { wall: Date.now(), running: performance.now() };

/** When the app was opened, unless somebody has set the clock since. */
export const wentOnSince = (): number | undefined =>
  Math.abs(Date.now() - start.wall - (performance.now() - start.running)) < TOLERANCE_MS
    ? start.wall
    : undefined;

/** The latest time at which somebody clocked here. */
const latest = createJsonStore<{ time: number }>({
  key: 'korvel.businessClock.v1',
  defaults: () => ({ time: 0 }),
  owner: 'installation',
});

const TOLERANCE_MS = 60_000;
const ANSWER_MS = 1500;
const ASK_AGAIN_MS = 30_000;
let askedAt = Number.NEGATIVE_INFINITY;

/** Asks the cloud what time it is. Without an answer, this device's own clock goes on. */
export async function measureClock(): Promise<void> {
  const wall = Date.now();
  const before = performance.now();
  askedAt = before;
  const cloud = await openCloud().catch(() => null);
  if (!cloud) return;
  const answer = await withinTime(cloud.rpc('korvel_time'), ANSWER_MS, 'late').catch(() => null);
  const time = Date.parse(String(answer?.data ?? ''));
  if (Number.isNaN(time)) return;
  const running = performance.now();
  measured = { cloud: time + (running - before) / 2, wall: wall + (running - before), running };
}

/**
 * Answers the cloud's time, unless the device slept or somebody set its clock: then its two clocks disagree.
 */
function fromCloud(): number | undefined {
  if (!measured) return undefined;
  const ran = performance.now() - measured.running;
  return Math.abs(Date.now() - measured.wall - ran) < TOLERANCE_MS ? measured.cloud + ran : undefined;
}

const mayAsk = () => peekDeviceOnline() !== false && performance.now() - askedAt > ASK_AGAIN_MS;

/**
 * How far this device's clock can be trusted: it is right, the cloud has another time, or nobody can say and
 * it may be wrong.
 */
export type ClockStanding = { is: 'right' | 'doubtful' } | { is: 'wrong'; time: number };

export async function clockStanding(): Promise<ClockStanding> {
  if (fromCloud() === undefined && mayAsk()) await measureClock();
  const time = fromCloud();
  if (time === undefined) return { is: (await isClockDoubtful()) ? 'doubtful' : 'right' };
  const isRight = Math.abs(Date.now() - time) <= NOTICED_MS;
  await sayOfClock(isRight);
  return isRight ? { is: 'right' } : { is: 'wrong', time };
}

export interface BusinessTime {
  now: number;
  /** The device's clock was set back, and nobody could say what time it is. */
  isDoubtful: boolean;
}

/**
 * Hours are paid by this time. It goes neither back nor with whoever sets the clock of the till. Whoever clocks waits a
 * moment for the cloud's word (`isForPay`), a list on a screen does not.
 */
export async function businessTime({ isForPay = false } = {}): Promise<BusinessTime> {
  if (fromCloud() === undefined && mayAsk()) {
    const asked = measureClock();
    if (isForPay) await asked;
  }
  const exact = fromCloud();
  const { time: clocked } = await latest.load().catch(() => ({ time: 0 }));
  // A clock that shows an earlier time than this device has seen was set back.
  const time = Math.max(clocked, await latestChangeTime(), start.wall + performance.now() - start.running);
  const own = Date.now();
  const isBehind = own < time - TOLERANCE_MS && time - own < BELIEVED_AHEAD_MS;
  const now = exact ?? (isBehind ? time : own);
  if (exact !== undefined || now > time || !isBehind) await latest.save({ time: now }).catch(() => undefined);
  return { now, isDoubtful: exact === undefined && isBehind };
}
