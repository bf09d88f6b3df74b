import { newUuid } from '@/platform/values/newUuid';
import type { Item } from './businessRecord';

/**
 * An item without what every one is given. Two devices that may do the same at once name it by its matter.
 */
export type NewItem<I extends Item> = Omit<
  I,
  'id' | 'seq' | 'at' | 'deviceId' | 'sittingId' | 'toldBy' | 'sentBy'
> & {
  id?: string;
};

/** A record of before a list came lacks it. */
type Lists<Name extends string> = { [List in Name]?: readonly Item[] };

export type AdditionsTo<R, Name extends keyof R> = {
  [List in Name]?: NonNullable<R[List]> extends ReadonlyArray<infer I extends Item>
    ? ReadonlyArray<NewItem<I>>
    : never;
};

/** The record with these items behind all that are known; the very same where it has them already. */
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
