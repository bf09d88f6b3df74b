import { createJsonStore } from './jsonStore';

// Three files remember a time of this device, each for a question of its own. `changeClock` has the time of the last change, by which
// changes are ordered, also those of a wrong clock. `trustedClock` has the time at which somebody last clocked in or out, by which hours
// are paid. This one has the last time that was known to be right, and tells whether today's date may be wrong.

interface Believed {
  /** The last time that this device believes: its clock went on from there, or somebody has said that it is right. */
  time: number;
  /** The cloud has said so, and nobody has said since that the clock was put right. */
  isWrong?: boolean;
}

const believed = createJsonStore<Believed>({
  key: 'korvel.believedClock.v1',
  defaults: () => ({ time: 0 }),
  owner: 'installation',
});

/** A clock that is wrong by less than this isn't doubted: hardly a sale ends up on another day. */
export const NOTICED_MS = 10 * 60_000;
/** A shop may be closed for a few days. After a longer pause somebody has to say that the date is right. */
const LONGEST_REST_MS = 7 * 24 * 60 * 60_000;
/** A clock that shows an earlier time than this has lost its time with an empty battery. */
export const APP_BEGAN = Date.UTC(2026, 0, 1);

let isKnownWrong = false;

const load = (): Promise<Believed> => believed.load().catch(() => ({ time: 0 }));
const save = (next: Believed): Promise<unknown> => believed.save(next).catch(() => undefined);

export const believedTime = async (): Promise<number> => (await load()).time;

/** Notes whether the clock is right, as the cloud says, or whoever looked at a calendar. */
export async function sayOfClock(isRight: boolean): Promise<void> {
  isKnownWrong = !isRight;
  const { time, isWrong = false } = await load();
  if (!isRight) {
    if (!isWrong) await save({ time, isWrong: true });
  } else if (isWrong || Math.abs(Date.now() - time) > NOTICED_MS) await save({ time: Date.now() });
}

/**
 * Whether the date may be wrong: somebody typed another month, or the battery was flat. What is sold meanwhile lies on another day. The
 * time in between is not believed later either, so that it stays doubtful until somebody says what day it is.
 */
export async function isClockDoubtful(): Promise<boolean> {
  const now = Date.now();
  const { time: before, isWrong } = await load();
  if (isKnownWrong || isWrong || now < APP_BEGAN) return true;
  if (before > 0 && (now < before - NOTICED_MS || now > before + LONGEST_REST_MS)) return true;
  if (now > before + NOTICED_MS) await save({ time: now });
  return false;
}
