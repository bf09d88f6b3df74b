/**
 * Joins items that are alike into one, in the place of the first: five cups of rice that were tapped one by
 * one are read as five.
 */
export function gather<T>(
  items: readonly T[],
  alike: (item: T) => unknown,
  join: (first: T, more: T) => T,
): T[] {
  const found = new Map<string, T>();
  for (const item of items) {
    const key = JSON.stringify(alike(item));
    const first = found.get(key);
    found.set(key, first === undefined ? item : join(first, item));
  }
  return [...found.values()];
}
