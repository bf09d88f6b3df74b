import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { createOutbox, type OutboxEntry, outboxOf } from '@/apps/korvel/offline/store/outbox';
import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { refusalOf } from '@/apps/korvel/offline/store/uploadFailures';
import { keepWaiting } from '@/apps/korvel/offline/store/waitingRows';
import { readers } from '@/apps/korvel/offline/sync/readers';
import { openCloud } from '@/platform/cloud/openCloud';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { secretPlace } from '@/platform/storage/secretPlace';

// Four digits are found in no time by whoever holds their hash. So hashes stay apart from all records: a device has those
// of the PINs that were typed or set on it, and an owner's device all.

/** A branch's PIN: the owner lets somebody void a sale with it, on every till. */
export interface BranchPin extends BusinessRecord {
  branchId: string;
  /** Null: it was removed. */
  salt: string | null;
}

/** Each PIN is kept under the id of its branch. */
export const branchPins = declareRecords<BranchPin>({
  name: 'branch_pins',
  survivesRestore: true,
  domains: ['settings'],
  survivesReset: true,
  access: { ...readers.employees, add: ['settings.manage'], change: ['settings.manage'], remove: [] },
  cloud: {
    table: 'korvel_branch_pins',
    order: 20,
    toRow: ({ branchId, salt, updatedAt }) => ({
      branch_id: branchId,
      pin_salt: salt,
      updated_at: updatedAt,
    }),
    fromRow: (row) => ({
      id: String(row.id),
      businessId: String(row.business_id),
      branchId: String(row.branch_id),
      salt: typeof row.pin_salt === 'string' ? row.pin_salt : null,
      updatedAt: String(row.updated_at),
    }),
  },
});

/** `holder` is an employee or a branch; their record has the salt, which changes with the PIN. */
export interface SharedPin {
  holder: string;
  salt: string;
  hash: string;
}

const keyOf = (holder: string) => `korvel.pinHash.v1:${holder}`;

/** Salts with their hashes, the newest first. */
const readKept = async (holder: string) =>
  (await (await secretPlace()).getItem(keyOf(holder)))?.split(' ') ?? [];

/** Undefined while this device does not know that PIN. */
export async function knownPinHash(holder: string, salt: string): Promise<string | undefined> {
  const kept = await readKept(holder);
  const place = kept.indexOf(salt);
  return place < 0 ? undefined : kept[place + 1];
}

/** The salt of the PIN that was typed or set here last. */
export const lastPinSalt = async (holder: string): Promise<string | undefined> => (await readKept(holder))[0];

export const forgetPinHash = async (holder: string): Promise<void> =>
  (await secretPlace()).removeItem(keyOf(holder));

const write = async ({ holder, salt, hash }: SharedPin, others: readonly string[] = []) =>
  (await secretPlace()).setItem(keyOf(holder), [salt, hash, ...others].join(' '));

export const keepPinHash = (pin: SharedPin): Promise<void> =>
  keyValueStore.withLock(keyOf(pin.holder), () => write(pin));

/**
 * Takes over what the cloud says of a PIN. It stays out when another was set here since `lastSalt` was read:
 * nobody else knows that one yet.
 */
export const learnPinHash = (pin: SharedPin, lastSalt: string | undefined): Promise<void> =>
  keyValueStore.withLock(keyOf(pin.holder), async () => {
    if ((await lastPinSalt(pin.holder)) === lastSalt) await write(pin);
  });

/** The same PIN under another salt. The one before holds until this device hears that the record has the new one. */
export const renewPinHash = (pin: SharedPin, before: string): Promise<void> =>
  keyValueStore.withLock(keyOf(pin.holder), async () => {
    const kept = await readKept(pin.holder);
    if (kept[0] === before) await write(pin, kept.slice(0, 2));
  });

type WaitingPin = OutboxEntry & { salt: string };

const waitingPins = createOutbox<WaitingPin>({
  key: 'pin_hashes',
  // PINs go up after the people whose they are.
  order: 24,
  groupOf: () => '',
  prepare: async () => outboxOf('employees')?.flush(),
  async upload(batch) {
    const found = await Promise.all(
      batch.map(async ({ id, salt }) => ({
        holder: id,
        pin_salt: salt,
        pin_hash: await knownPinHash(id, salt),
      })),
    );
    // A PIN that has been replaced is of no use to anybody.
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

keepWaiting(waitingPins.key);

/** A PIN that was set here is soon known to the cloud, which other devices ask. */
export async function sharePin(
  { businessId, branchId }: BranchScope,
  pin: SharedPin,
  together: Together,
): Promise<void> {
  await keepPinHash(pin);
  await waitingPins.enqueue([{ id: pin.holder, businessId, branchId, salt: pin.salt }], together);
}
