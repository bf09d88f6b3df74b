import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { withinTime } from '@/apps/korvel/services/workspace/withinTime';
import { openCloud } from '@/platform/openCloud';

/** What the cloud's clock said in this run, and this device's two clocks beside it. */
let measured: { cloud: number; wall: number; running: number } | undefined;

/** The latest time that this device has seen: a clock that shows an earlier one was set back. */
const latest = createJsonStore<{ time: number }>({
  key: 'korvel.businessClock.v1',
  defaults: () => ({ time: 0 }),
  deviceOnly: true,
});

const TOLERANCE_MS = 60_000;
/** What is remembered from further ahead was remembered by a clock that has been set right since. */
const BELIEVED_AHEAD_MS = 2 * 24 * 60 * 60 * 1000;
const ANSWER_MS = 1500;

/** Asks the cloud what time it is. Without an answer, this device's own clock goes on. */
export async function measureClock(): Promise<void> {
  const wall = Date.now();
  const before = performance.now();
  const cloud = await openCloud().catch(() => null);
  if (!cloud) return;
  const answer = await withinTime(cloud.rpc('korvel_time'), ANSWER_MS, 'late').catch(() => null);
  const time = Date.parse(String(answer?.data ?? ''));
  if (Number.isNaN(time)) return;
  const running = performance.now();
  measured = { cloud: time + (running - before) / 2, wall: wall + (running - before), running };
}

/** Where the device slept, or somebody set its clock, its two clocks disagree. */
function fromCloud(): number | undefined {
  if (!measured) return undefined;
  const ran = performance.now() - measured.running;
  return Math.abs(Date.now() - measured.wall - ran) < TOLERANCE_MS ? measured.cloud + ran : undefined;
}

export interface BusinessTime {
  now: number;
  /** The device's clock was set back, and nobody could say what time it is. */
  isDoubtful: boolean;
}

/** Hours are paid by this time. It goes neither back nor with whoever sets the clock of the till. */
export async function businessTime(): Promise<BusinessTime> {
  if (measured && fromCloud() === undefined) await measureClock();
  const exact = fromCloud();
  const { time } = await latest.load().catch(() => ({ time: 0 }));
  const own = Date.now();
  const isBehind = own < time - TOLERANCE_MS && time - own < BELIEVED_AHEAD_MS;
  const now = exact ?? (isBehind ? time : own);
  if (exact !== undefined || now > time || !isBehind) await latest.save({ time: now }).catch(() => undefined);
  return { now, isDoubtful: exact === undefined && isBehind };
}
