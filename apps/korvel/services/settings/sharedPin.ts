import { knownPinHash, lastPinSalt, learnPinHash } from '@/apps/korvel/offline/settings/sharedPins';
import { hashQuickPin, isSameHash, newPinSalt } from '@/apps/korvel/services/employees/quickPin';
import { slowWrongTries } from '@/apps/korvel/services/session/login/slowWrongTries';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { withinTime } from '@/apps/korvel/services/workspace/withinTime';
import { openCloud } from '@/platform/cloud/openCloud';

const ANSWER_MS = 8000;

/** Begins with the number of digits: keypads ask after the fourth, the fifth and the sixth, which is one try. */
export const saltFor = (pin: string): string => `${pin.length}.${newPinSalt()}`;
const lengthOf = (salt: string) => Number(salt.split('.')[0]);

type Answer = 'right' | 'wrong' | 'locked' | 'unknown';

async function askCloud(holder: string, salt: string, hash: string): Promise<Answer> {
  const cloud = await openCloud().catch(() => null);
  if (!cloud) return 'unknown';
  const request = cloud.rpc('korvel_check_quick_pin', {
    p_holder: holder,
    p_pin_salt: salt,
    p_pin_hash: hash,
  });
  const answer = await withinTime(request, ANSWER_MS, 'late').catch(() => null);
  return (answer?.data as Answer | null | undefined) ?? 'unknown';
}

export interface PinHolder {
  holder: string;
  salt: string | null | undefined;
  /** What is said when the cloud takes no more tries, or when nobody can say whether the PIN is right. */
  texts: Readonly<Record<'locked' | 'unknown', string>>;
}

/**
 * Whether this is the holder's PIN. A device on which it has not been typed yet has to ask the cloud, and rejects when
 * that gives no answer.
 */
export async function matchesSharedPin({ holder, salt, texts }: PinHolder, pin: string): Promise<boolean> {
  if (!salt || pin.length !== lengthOf(salt)) return false;
  return slowWrongTries(async () => {
    const hash = await hashQuickPin(pin, salt);
    const known = await knownPinHash(holder, salt);
    if (known) return isSameHash(hash, known);
    const lastSalt = await lastPinSalt(holder);
    const answer = await askCloud(holder, salt, hash);
    if (answer === 'locked' || answer === 'unknown') throw new UserActionError(texts[answer]);
    if (answer === 'right') await learnPinHash({ holder, salt, hash }, lastSalt).catch(() => undefined);
    return answer === 'right';
  }, `pin:${holder}`);
}
