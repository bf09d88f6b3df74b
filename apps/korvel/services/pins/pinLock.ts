import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** Counted for each secret apart: whoever guesses somebody else's must not begin anew with their own. */
const wrongTries = createJsonStore<Record<string, number>>({
  key: 'korvel.auth.wrongTries.v1',
  defaults: () => ({}),
  owner: 'installation',
  normalize: (stored) =>
    typeof stored === 'number' ? { password: stored } : ((stored as Record<string, number> | null) ?? {}),
});

const secondsAfter = (wrong: number) => (wrong < 3 ? 0 : Math.min(2 ** (wrong - 3), 30));

/** Forgets the wrong tries at a secret that is new, or was right in a way that was not counted. */
export const forgetWrongTries = (secret: string): Promise<unknown> =>
  wrongTries.update(({ [secret]: _, ...others }) => others).catch(() => undefined);

/**
 * Checks a password or a PIN that only this device can check. Whoever guesses waits longer each time, also after a
 * restart; whoever mistypes is never locked out.
 */
export async function slowWrongTries<Answer extends boolean | null>(
  check: () => Promise<Answer>,
  secret = 'password',
): Promise<Answer> {
  const { [secret]: wrong = 0 } = await wrongTries.load().catch((): Record<string, number> => ({}));
  const seconds = secondsAfter(wrong);
  if (seconds > 0) await new Promise((resolve) => setTimeout(resolve, seconds * 1000));
  const answer = await check();
  if (answer === false || wrong > 0) {
    // Tries in two tabs at once count as two.
    const after = (known = 0) => (answer === false ? known + 1 : 0);
    // A full device must not keep anybody out.
    await wrongTries
      .update((counts) => ({ ...counts, [secret]: after(counts[secret]) }))
      .catch(() => undefined);
  }
  return answer;
}

const lastTried = new Map<string, string>();

/** Checks a PIN. Keypads ask after the fourth, the fifth and the sixth digit: that is one try. */
export async function tryPin(secret: string, pin: string, check: () => Promise<boolean>): Promise<boolean> {
  const last = lastTried.get(secret);
  const isSameTry = last !== undefined && pin.length > last.length && pin.startsWith(last);
  lastTried.set(secret, pin);
  const isRight = isSameTry ? await check() : await slowWrongTries(check, secret);
  if (isRight) lastTried.delete(secret);
  if (isRight && isSameTry) await forgetWrongTries(secret);
  return isRight;
}
