import { createJsonStore } from './jsonStore';

/** The last time that this device believes: its clock went on from there, or somebody has said that it is right. */
const believed = createJsonStore<{ time: number }>({
  key: 'korvel.believedClock.v1',
  defaults: () => ({ time: 0 }),
  owner: 'installation',
});

/** Nobody's sales end up on another day for a few minutes. */
export const NOTICED_MS = 10 * 60_000;
/** A shop is closed for a few days. After a longer while it costs one press to say that the date is right. */
const LONGEST_REST_MS = 7 * 24 * 60 * 60_000;
const APP_BEGAN = Date.UTC(2026, 0, 1);

let isKnownWrong = false;

export const believedTime = async (): Promise<number> =>
  (await believed.load().catch(() => undefined))?.time ?? 0;

const believe = (time: number): Promise<unknown> => believed.save({ time }).catch(() => undefined);

/** Notes whether the clock is right, as the cloud says, or whoever looked at a calendar. */
export async function sayOfClock(isRight: boolean): Promise<void> {
  isKnownWrong = !isRight;
  if (isRight && Math.abs(Date.now() - (await believedTime())) > NOTICED_MS) await believe(Date.now());
}

/**
 * Whether the date may be wrong: somebody typed another month, or the battery was flat. What is sold meanwhile lies on another day. The
 * time in between is not believed later either, so that it stays doubtful until somebody says what day it is.
 */
export async function isClockDoubtful(): Promise<boolean> {
  const now = Date.now();
  if (isKnownWrong || now < APP_BEGAN) return true;
  const before = await believedTime();
  if (before > 0 && (now < before - NOTICED_MS || now > before + LONGEST_REST_MS)) return true;
  if (now > before + NOTICED_MS) await believe(now);
  return false;
}
