import type { VerticalRecord } from './verticalRecords';

/**
 * When the copy of a record that this process holds was made. A record that changes becomes a new object, so the
 * object itself tells which change it stands for; after a restart nothing is known until records are compared.
 */
const madeAt = new WeakMap<VerticalRecord, number>();

export const changeTimeOf = (record: VerticalRecord): number | undefined => madeAt.get(record);

export function rememberChangeTime(record: VerticalRecord, time: number): void {
  if (Number.isFinite(time)) madeAt.set(record, time);
}
