import { forgetWrongTries, slowWrongTries } from './slowWrongTries';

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
