import { placeOfPins } from '@/apps/korvel/offline/settings/placeOfPins';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { createOutbox, type OutboxEntry } from '@/apps/korvel/offline/store/outbox';
import { refusalOf } from '@/apps/korvel/offline/store/uploadFailures';
import { openCloud } from '@/platform/openCloud';
import type { Employee } from './records';

// Four digits are found in no time by whoever holds their hash. So hashes stay apart from all records: a device has those
// of the PINs that were typed or set on it, and an owner's device all.

/** `salt` is the `localPin` of the employee: it says which of their PINs this is the hash of. */
export interface QuickPin {
  employeeId: string;
  salt: string;
  hash: string;
}

const keyOf = (employeeId: string) => `korvel.quickPin.v1:${employeeId}`;

/** Undefined while this device does not know the employee's PIN. */
export async function knownPinHash({
  id,
  localPin,
}: Pick<Employee, 'id' | 'localPin'>): Promise<string | undefined> {
  const [salt, hash] = (await (await placeOfPins()).getItem(keyOf(id)))?.split(' ') ?? [];
  return salt === localPin ? hash : undefined;
}

export const keepQuickPin = async ({ employeeId, salt, hash }: QuickPin): Promise<void> =>
  (await placeOfPins()).setItem(keyOf(employeeId), `${salt} ${hash}`);

type WaitingPin = OutboxEntry & { salt: string };

const waitingPins = createOutbox<WaitingPin>({
  key: 'quick_pin_hashes',
  // After the people whose PINs they are.
  order: 24,
  groupOf: () => '',
  async upload(batch) {
    const found = await Promise.all(
      batch.map(async ({ id, salt }) => ({
        employee_id: id,
        pin_salt: salt,
        pin_hash: await knownPinHash({ id, localPin: salt }),
      })),
    );
    // One that has been replaced is of no use to anybody.
    const pins = found.filter(({ pin_hash }) => pin_hash);
    if (pins.length === 0) return;
    const client = await openCloud();
    if (!client) throw new Error('Network request failed');
    const { error, status } = await client.rpc('korvel_set_quick_pins', {
      p_business_id: batch[0]?.businessId,
      p_pins: pins,
    });
    if (error) throw refusalOf(error, status);
  },
  failureText: 'The cloud did not take this PIN.',
});

/** A PIN that was set here is soon known to the cloud, which other devices ask. */
export async function setQuickPin(
  { id, businessId, branchId }: Employee,
  salt: string,
  hash: string,
  together: Together,
): Promise<void> {
  await keepQuickPin({ employeeId: id, salt, hash });
  await waitingPins.enqueue([{ id, businessId, branchId, salt }], together);
}
