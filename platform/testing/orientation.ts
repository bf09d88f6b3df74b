/*
 * Records the locks the app asks for and lets a test turn the device. The two are independent: a
 * lock never changes the current orientation, only a turn does, and that also tells the listeners.
 * Reset returns to portrait without telling them.
 */
import type { OrientationControl, ScreenOrientation } from '@/platform/device/orientation.types';
import { onReset } from './reset';

export type { OrientationControl, ScreenOrientation } from '@/platform/device/orientation.types';

let locks: Array<ScreenOrientation | 'default'> = [];
let now: ScreenOrientation = 'portrait';
const listeners = new Set<(orientation: ScreenOrientation) => void>();
let answer: () => Promise<void> = async () => undefined;

onReset(() => {
  locks = [];
  now = 'portrait';
  answer = async () => undefined;
});

export const orientation: OrientationControl = {
  lock(wanted) {
    // Noted before the device answers, so a lock that fails or never ends is listed too.
    locks.push(wanted);
    return answer();
  },
  current: async () => now,
  subscribe(listener) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};

export const testOrientation = {
  /** Every lock asked of the device, in order. */
  locks: (): ReadonlyArray<ScreenOrientation | 'default'> => locks,
  /** How the device answers a lock: at once, late, never or with a failure. */
  answerWith(next: () => Promise<void>): void {
    answer = next;
  },
  turn(next: ScreenOrientation): void {
    now = next;
    for (const listener of [...listeners]) listener(next);
  },
};
