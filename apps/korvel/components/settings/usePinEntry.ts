import { useRef, useState } from 'react';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';

export const PIN_LENGTH = 6;
export const SHORTEST_PIN = 4;
export const DELETE_KEY = '⌫';

interface PinEntryOptions {
  /** True for the right PIN. Rejects with a sentence when nobody can say. */
  verify: (pin: string) => Promise<boolean>;
  onAuthorized: () => unknown;
  /** Somebody tried a PIN that was wrong: six digits, or fewer that they took back. */
  onWrong?: () => void;
}

export interface PinEntry {
  digits: number;
  error: string;
  verifying: boolean;
  /** Rises with each wrong PIN. */
  wrongTimes: number;
  press: (key: string) => void;
  /** No digit follows: whoever typed fewer than six hears at once that they are wrong. */
  finish: () => void;
  clear: () => void;
}

interface TypedPin {
  pin: string;
  isRefused: boolean;
  isVerifying: boolean;
  isFinished?: boolean;
  /** Nobody could say whether it is right. Whoever still types its last digits reads why. */
  isUnanswered?: boolean;
}

const NOTHING: TypedPin = { pin: '', isRefused: false, isVerifying: false };
const START = { digits: 0, error: '', verifying: false };

/** A PIN that opens with its last digit, of which nobody says how many there are. */
export function usePinEntry({ verify, onAuthorized, onWrong }: PinEntryOptions): PinEntry {
  const [shown, setShown] = useState({ ...START, wrongTimes: 0 });
  // Quick fingers press again before the last press is drawn.
  const typed = useRef<TypedPin>({ ...NOTHING });

  const show = (next: Partial<typeof shown>) => setShown((before) => ({ ...before, ...next }));

  function countRefused() {
    if (typed.current.isRefused) onWrong?.();
    typed.current.isRefused = false;
  }

  /** A check takes its time, and fingers don't wait for it: afterwards, what stands by then is checked. */
  async function check() {
    typed.current.isVerifying = true;
    show({ verifying: true });
    let pin: string;
    let isRight: boolean;
    let failure: unknown;
    do {
      pin = typed.current.pin;
      failure = undefined;
      isRight = await verify(pin).catch((error: unknown) => {
        failure = error;
        return false;
      });
    } while (
      !isRight &&
      !(failure instanceof UserActionError) &&
      typed.current.pin !== pin &&
      typed.current.pin.length >= SHORTEST_PIN
    );
    typed.current.isVerifying = false;
    if (isRight) {
      typed.current = { ...NOTHING };
      await onAuthorized();
      // Somebody who is still here, because the action itself failed, types the PIN again.
      return show(START);
    }
    if (failure instanceof UserActionError) {
      typed.current = { ...NOTHING, isUnanswered: true };
      return show({ ...START, error: failure.message });
    }
    typed.current.isRefused = true;
    const isWhole = pin.length === PIN_LENGTH || typed.current.isFinished;
    if (typed.current.pin !== pin || !isWhole) return show({ verifying: false, error: '' });
    refuse();
  }

  function refuse() {
    countRefused();
    typed.current = { ...NOTHING };
    setShown(({ wrongTimes }) => ({
      ...START,
      error: 'Incorrect PIN. Try again.',
      wrongTimes: wrongTimes + 1,
    }));
  }

  return {
    ...shown,
    press(key) {
      const { pin, isVerifying, isUnanswered } = typed.current;
      if (key === DELETE_KEY) {
        countRefused();
        typed.current.pin = pin.slice(0, -1);
        typed.current.isFinished = false;
        return show({ digits: typed.current.pin.length, error: '' });
      }
      if (!/^\d$/.test(key) || pin.length >= PIN_LENGTH) return;
      typed.current.pin = pin + key;
      typed.current.isFinished = false;
      show({ digits: pin.length + 1, ...(!isUnanswered && { error: '' }) });
      if (pin.length + 1 >= SHORTEST_PIN && !isVerifying) void check();
    },
    finish() {
      typed.current.isFinished = true;
      if (typed.current.isRefused && !typed.current.isVerifying) refuse();
    },
    clear() {
      countRefused();
      typed.current = { pin: '', isRefused: false, isVerifying: typed.current.isVerifying };
      show(START);
    },
  };
}
