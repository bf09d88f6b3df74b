import { keepQuickPin, knownPinHash } from '@/apps/korvel/offline/employees/quickPins';
import type { Employee } from '@/apps/korvel/offline/employees/records';
import { slowWrongTries } from '@/apps/korvel/services/session/slowWrongTries';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { withinTime } from '@/apps/korvel/services/workspace/withinTime';
import { fillText } from '@/platform/filledText';
import { openCloud } from '@/platform/openCloud';
import { hashQuickPin, isSameHash, newPinSalt } from './quickPin';

const ANSWER_MS = 8000;

/** Begins with the number of digits: keypads ask after the fourth, the fifth and the sixth, which is one try. */
export const saltFor = (pin: string): string => `${pin.length}.${newPinSalt()}`;
const lengthOf = (salt: string) => Number(salt.split('.')[0]);

type Answer = 'right' | 'wrong' | 'locked' | 'unknown';

async function askCloud(employeeId: string, salt: string, hash: string): Promise<Answer> {
  const cloud = await openCloud().catch(() => null);
  if (!cloud) return 'unknown';
  const request = cloud.rpc('korvel_check_quick_pin', {
    p_employee_id: employeeId,
    p_pin_salt: salt,
    p_pin_hash: hash,
  });
  const answer = await withinTime(request, ANSWER_MS, 'late').catch(() => null);
  return (answer?.data as Answer | null | undefined) ?? 'unknown';
}

/**
 * Whether this is the employee's PIN. A device on which it has not been typed yet has to ask the cloud, and rejects when
 * that gives no answer.
 */
export async function matchesTypedPin(employee: Employee, pin: string): Promise<boolean> {
  const { id, fullName: name, localPin: salt } = employee;
  if (!salt || pin.length !== lengthOf(salt)) return false;
  return slowWrongTries(async () => {
    const hash = await hashQuickPin(pin, salt);
    const known = await knownPinHash(employee);
    if (known) return isSameHash(hash, known);
    const answer = await askCloud(id, salt, hash);
    if (answer === 'locked') {
      throw new UserActionError(
        fillText('Too many wrong PINs for {name}. Try again later, or ask the owner for a new PIN.', {
          name,
        }),
      );
    }
    if (answer === 'unknown') {
      throw new UserActionError(
        fillText(
          'This device does not know the PIN of {name} yet. Connect it to the internet, or have a new PIN set.',
          {
            name,
          },
        ),
      );
    }
    if (answer === 'right') await keepQuickPin({ employeeId: id, salt, hash }).catch(() => undefined);
    return answer === 'right';
  }, `pin:${id}`);
}
