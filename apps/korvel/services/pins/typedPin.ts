import type { Employee } from '@/apps/korvel/offline/employees/types';
import { fillText } from '@/platform/values/filledText';
import { matchesSharedPin } from './sharedPin';

/** Whether this is the employee's PIN. Rejects with a sentence when nobody can say. */
export const matchesTypedPin = (
  { id: holder, fullName: name, localPin: salt }: Employee,
  pin: string,
): Promise<boolean> =>
  matchesSharedPin(
    {
      holder,
      salt,
      texts: {
        locked: fillText('Too many wrong PINs for {name}. Try again later, or ask the owner for a new PIN.', {
          name,
        }),
        unknown: fillText(
          'This device cannot check the PIN of {name} offline yet. Connect it to the internet and type the PIN here once, or have a new PIN set.',
          { name },
        ),
      },
    },
    pin,
  );
