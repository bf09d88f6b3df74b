import { APP_BEGAN } from './believedClock';
import { createJsonStore } from './jsonStore';

const stored = createJsonStore<{ time: number }>({
  key: 'korvel.changeClock.v1',
  defaults: () => ({ time: 0 }),
  owner: 'installation',
});

const STORED_EVERY_MS = 60_000;
/** A time that is further ahead than this comes from a clock that has been set right since. */
export const BELIEVED_AHEAD_MS = 2 * 24 * 60 * 60 * 1000;

let base: { time: number } | undefined;
let last = 0;

/** When this device last changed anything, also before a restart: now has to be later than that. */
export const latestChangeTime = async (): Promise<number> =>
  Math.max(last, (await stored.load().catch(() => undefined))?.time ?? 0);

/**
 * The time of a change: now, but later than any change before, and than the one that it replaces. Devices settle by
 * these times which copy of a record is the newer one, so that a clock that was set back would make today's changes
 * lose against yesterday's.
 */
export async function nextChangeTime(after = 0): Promise<string> {
  const known = await stored.load().catch(() => base);
  const now = Date.now();
  if (known && known !== base) {
    // The time is only stored now and then: after a restart, changes since then are not known.
    const unstored = !base && known.time > now ? STORED_EVERY_MS : 0;
    last = known.time === 0 ? 0 : Math.max(last, known.time + unstored);
    base = known;
  }
  const isBelieved = now < APP_BEGAN || last - now < BELIEVED_AHEAD_MS;
  last = isBelieved ? Math.max(now, last + 1) : now;
  if (Math.abs(last - (base?.time ?? 0)) > STORED_EVERY_MS) {
    base = { time: last };
    await stored.save(base).catch(() => undefined);
  }
  return new Date(Math.max(last, after + 1)).toISOString();
}
