import { sameRecord } from './sameRecord';

type Fields = Record<string, unknown>;
interface Item extends Fields {
  id: string | number;
}

const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null;

const isItem = (value: unknown): value is Item =>
  isObject(value) && (typeof value.id === 'string' || typeof value.id === 'number');

const isRecord = (value: unknown): value is Fields | undefined =>
  value === undefined || (isObject(value) && !Array.isArray(value));

/** True for a list in which an id names one thing, such as an order's lines; a list that is missing may become one. */
const isListOfItems = (value: unknown): value is Item[] | undefined =>
  value === undefined ||
  (Array.isArray(value) && value.every(isItem) && new Set(value.map(({ id }) => id)).size === value.length);

const byId = (items: readonly Item[]) => new Map(items.map((item) => [item.id, item]));

function mergeItems(base: readonly Item[], mine: readonly Item[], theirs: readonly Item[]): Item[] {
  const [before, own, others] = [byId(base), byId(mine), byId(theirs)];
  const idsWithin = (items: readonly Item[], among: ReadonlyMap<unknown, Item>) =>
    items.flatMap(({ id }) => (among.has(id) ? [id] : []));
  const iReordered = !sameRecord(idsWithin(mine, before), idsWithin(base, own));
  const [first, second] = iReordered ? [own, others] : [others, own];
  return [...new Set([...first.keys(), ...second.keys()])].flatMap((id) => {
    const [known, ownItem, otherItem] = [before.get(id), own.get(id), others.get(id)];
    if (ownItem && otherItem) return mergeFields(known, ownItem, otherItem);
    // An item that either side removed stays away, whatever the other did to it.
    return known ? [] : (ownItem ?? otherItem ?? []);
  });
}

function mergeField(base: unknown, mine: unknown, theirs: unknown): unknown {
  if (sameRecord(mine, base)) return theirs;
  if (sameRecord(theirs, base)) return mine;
  if (mine && theirs && [base, mine, theirs].every(isRecord)) {
    return mergeFields(base as Fields | undefined, mine, theirs);
  }
  if (Array.isArray(mine) && Array.isArray(theirs) && [base, mine, theirs].every(isListOfItems)) {
    return mergeItems((base ?? []) as Item[], mine, theirs);
  }
  return mine;
}

/**
 * One record out of two that were changed apart: what I changed since `base` is mine, everything else theirs. Records
 * inside of it are merged likewise, and lists of things with ids thing by thing. A total of such a list is worked out anew by whoever knows it: a field
 * alone can't tell that both sides added to it.
 */
export function mergeFields<R extends object>(base: R | null | undefined, mine: R, theirs: R): R {
  const [before, own, others] = [base ?? {}, mine, theirs] as Fields[];
  const merged: Fields = {};
  for (const field of new Set([...Object.keys(others ?? {}), ...Object.keys(own ?? {})])) {
    const value = mergeField(before?.[field], own?.[field], others?.[field]);
    if (value !== undefined) merged[field] = value;
  }
  return merged as R;
}
