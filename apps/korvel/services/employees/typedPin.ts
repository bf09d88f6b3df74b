import type { Employee } from '@/apps/korvel/offline/employees/records';
import { slowWrongTries } from '@/apps/korvel/services/session/slowWrongTries';
import { matchesQuickPin } from './quickPin';

const lastTried = new Map<string, string>();

/** Whether this is the employee's PIN. Keypads ask after the fourth, the fifth and the sixth digit: that is one try. */
export async function matchesTypedPin({ id, localPin }: Employee, pin: string): Promise<boolean> {
  const last = lastTried.get(id);
  const isSameTry = last !== undefined && pin.length > last.length && pin.startsWith(last);
  lastTried.set(id, pin);
  const isRight = () => matchesQuickPin(pin, localPin);
  return isSameTry && !(await isRight()) ? false : slowWrongTries(isRight, `pin:${id}`);
}
