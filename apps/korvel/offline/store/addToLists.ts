import { newUuid } from '@/platform/values/newUuid';
import type { Item } from './businessRecord';

/**
 * An item without the fields that `addToLists` sets. Where two devices may add the same thing at once, its
 * `id` follows from that thing.
 */
export type NewItem<I extends Item> = Omit<
  I,
  'id' | 'seq' | 'at' | 'deviceId' | 'sittingId' | 'toldBy' | 'sentBy'
> & {
  id?: string;
};

/** A record may be older than one of its lists, and lack it. */
type Lists<Name extends string> = { [List in Name]?: readonly Item[] };

export type AdditionsTo<R, Name extends keyof R> = {
  [List in Name]?: NonNullable<R[List]> extends ReadonlyArray<infer I extends Item>
    ? ReadonlyArray<NewItem<I>>
    : never;
};

/** Adds new items at the end of the record's lists. Answers the same object if it has them all already. */
export function addToLists<Name extends string, R extends Lists<Name>>(
  record: R,
  lists: readonly Name[],
  additions: AdditionsTo<R, Name>,
  deviceId: string,
): R {
  const at = new Date().toISOString();
  let seq = Math.max(0, ...lists.flatMap((list) => (record[list] ?? []).map((item) => item.seq)));
  let next = record;
  for (const list of lists) {
    const items: readonly Item[] = record[list] ?? [];
    const known = new Set(items.map(({ id }) => id));
    const given = (additions[list] ?? []) as ReadonlyArray<NewItem<Item>>;
    const fresh = given.flatMap((item) => {
      if (item.id !== undefined && known.has(item.id)) return [];
      seq += 1;
      return [{ ...item, id: item.id ?? newUuid(), seq, at, deviceId }];
    });
    if (fresh.length > 0) next = { ...next, [list]: [...items, ...fresh] };
  }
  return next;
}
