import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** The last number that this device gave to an order. */
const stored = createJsonStore<number>({
  key: 'korvel.pos.orderSequence.v1',
  defaults: () => 0,
  normalize: (value) => Number(value) || 0,
});

let last = 0;
const known = () => Math.max(last, stored.peek() ?? 0);

const monthAndYear = (time: Date) =>
  String(time.getMonth() + 1).padStart(2, '0') + String(time.getFullYear()).slice(-2);

/** "ORD-000042-0725": numbers go on, whatever the month. */
export function nextPosOrderNumber(): string {
  skipPosOrderNumbers(known() + 1);
  return `ORD-${String(last).padStart(6, '0')}-${monthAndYear(new Date())}`;
}

/** Open bills count by themselves, and are called out at the same counter: neither takes a number that the other gave. */
export const lastPosOrderSequence = known;

export function skipPosOrderNumbers(upTo: number): void {
  if (upTo <= known()) return;
  last = upTo;
  stored.update((current) => Math.max(current, upTo)).catch(() => undefined);
}

/** To be read before the first number is asked for. */
export async function loadOrderSequence(usedNumbers: readonly string[]): Promise<void> {
  const used = usedNumbers.map((number) => Number(/^ord-(\d+)(-\d{4})?$/i.exec(number)?.[1] ?? 0));
  await stored.load();
  last = Math.max(known(), ...used);
}

/** Numbers of before had no month. */
export function withMonth(number: string, createdAt: string | undefined): string {
  if (!/^ord-\d+$/i.test(number)) return number;
  const time = new Date(createdAt ?? '');
  return `${number}-${monthAndYear(Number.isNaN(time.getTime()) ? new Date() : time)}`;
}
