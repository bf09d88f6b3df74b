/**
 * Joins items that are alike into one, in the place of the first: five cups of rice that were tapped one by
 * one are read as five. One of which `alike` answers nothing is like no other.
 */
export function gather<T>(
  items: readonly T[],
  alike: (item: T) => unknown,
  join: (first: T, more: T) => T,
): T[] {
  const found = new Map<unknown, T>();
  for (const item of items) {
    const likeness = alike(item);
    const key = likeness === undefined ? Symbol() : JSON.stringify(likeness);
    const first = found.get(key);
    found.set(key, first === undefined ? item : join(first, item));
  }
  return [...found.values()];
}
