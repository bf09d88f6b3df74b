/**
 * The acts of people at the tills, through the services' own operations, and what has to come out of them.
 */
export interface Subject<Own> {
  load(): Own;
  /** Called before the first act on a device, and after each restart of it. */
  open?(own: Own): Promise<void>;
  act(own: Own, random: () => number): Promise<void>;
  /** Begins something that the device's end cuts off. The next `open` finds out what became of it. */
  die?(own: Own, random: () => number): Promise<void>;
  read(own: Own): Promise<readonly string[]>;
  expected(own: Own): readonly string[] | Promise<readonly string[]>;
  /** Answers what the cloud has to say of it as well. */
  inCloud?(): Promise<readonly string[]>;
  /** The tables that tell why, where devices end up apart. */
  evidence?: { onDevice: readonly string[]; inCloud: readonly string[] };
  /** How far clocks are wrong at most, in either direction. */
  hoursWrong?: number;
  /** Whatever a device does here, it tells all others: it may be lost, and the cloud put back, and nothing is missing. */
  isToldWhole?: true;
  /** The branch was reset in the cloud, which deletes these tables' rows: nothing of before may come back. */
  reset?: { tables: readonly string[]; forget(): void };
}

/** A till that was restored may have paid the same back itself, and says so: then nothing has happened. */
export const unlessBehind = <T>(takenBack: Promise<T>): Promise<T | undefined> =>
  takenBack.catch((error: Error) => {
    if (!error.message.startsWith('This device was restored from a backup')) throw error;
    return undefined;
  });

/** The same numbers for the same seed, so that a schedule that failed can be run again. */
export function seeded(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}
