import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import {
  countedTo,
  dealt,
  nextNumber,
  type OrderNumbers,
  openStretches,
  withoutNumber,
} from '@/apps/korvel/offline/orders/orderNumbers';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { getDeviceModeSync } from '@/apps/korvel/services/workspace/deviceMode';
import { peekSelectedBusinessBranch } from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { openCloud } from '@/platform/cloud/openCloud';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { createTaskQueue } from '@/platform/values/taskQueue';

type ByBranch = Readonly<Record<string, OrderNumbers>>;

/** The key for what a device has counted before its numbers were kept by branch. */
const EARLIER = '';

const stored = createJsonStore<ByBranch>({
  key: 'korvel.pos.orderSequence.v1',
  defaults: () => ({}),
  normalize: (value) =>
    typeof value === 'object' ? (value as ByBranch) : { [EARLIER]: countedTo(Number(value) || 0) },
  owner: 'installation',
});

/** Given to orders and not stored yet. */
let given: ReadonlyArray<{ branchId: string; number: number }> = [];

const known = (all: ByBranch, branchId: string): OrderNumbers =>
  all[branchId] ?? all[EARLIER] ?? countedTo(0);

const numbersOf = (branchId: string): OrderNumbers =>
  given
    .filter((each) => each.branchId === branchId)
    .reduce((left, { number }) => withoutNumber(left, number), known(stored.peek() ?? {}, branchId));

/** "0725" in July 2025, by the shop's day. Of a time that doesn't read as one: those of today. */
function monthAndYear(time?: string): string {
  const day = philippineBusinessDate(time) || philippineBusinessDate();
  return day.slice(5, 7) + day.slice(2, 4);
}

/** "ORD-000042-0725", which staff call "42". Whoever sells has their numbers in memory, and waits for nothing. */
export function nextPosOrderNumber(): string {
  const branchId = peekSelectedBusinessBranch()?.branchId ?? EARLIER;
  const taken = { branchId, number: nextNumber(numbersOf(branchId)) };
  given = [...given, taken];
  stored
    .update((all) => ({ ...all, [branchId]: withoutNumber(known(all, branchId), taken.number) }))
    .then(() => {
      given = given.filter((each) => each !== taken);
    })
    // The number stays in memory all the same.
    .catch(() => undefined);
  return `ORD-${String(taken.number).padStart(6, '0')}-${monthAndYear()}`;
}

/** Answers a number for an order that no cart has numbered. */
export async function reserveFoodOrderNumber(): Promise<string> {
  await stored.load();
  return nextPosOrderNumber();
}

/** Loads the numbers. To be awaited before the first one is asked for. */
export const loadOrderSequence = (): Promise<unknown> => stored.load();

const AGAIN_MS = 60_000;
let refusedAt = 0;

/** Two requests at once would each be dealt numbers of their own, and those of the first were lost. */
const inTurn = createTaskQueue();

/** Keeps some hundred numbers of the branch in store, for when there is no network. */
export const fetchOrderNumbers = (branchId: string): Promise<void> => inTurn(() => fetchInTurn(branchId));

async function fetchInTurn(branchId: string): Promise<void> {
  const mode = getDeviceModeSync();
  // A kitchen's screen, a rider's phone and an owner who only watches open no orders.
  if (mode !== 'auto' && mode !== 'order_taker') return;
  await stored.load();
  // Somebody who may open no orders gets none, and the device asks again when somebody else may sit here.
  if (Math.abs(Date.now() - refusedAt) < AGAIN_MS) return;
  const own = numbersOf(branchId);
  const open = openStretches(own);
  if (own.isDealt && open.length > 1) return;
  const cloud = await openCloud().catch(() => null);
  if (!cloud) return;
  const { data, error } = await cloud.rpc('korvel_take_order_numbers', {
    p_branch_id: branchId,
    p_device_id: await getOrCreateDeviceId(),
    // A device that has counted alone also names its last stretch: the next begin after it.
    p_held: (own.isDealt ? open : own.stretches).map(({ place }) => place),
  });
  if (error?.code === '42501') refusedAt = Date.now();
  if (!error) await stored.update((all) => ({ ...all, [branchId]: dealt(known(all, branchId), data) }));
}

/** Numbers of before had no month. */
export const withMonth = (number: string, createdAt: string | undefined): string =>
  /^ord-\d+$/i.test(number) ? `${number}-${monthAndYear(createdAt)}` : number;
