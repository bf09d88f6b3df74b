/**
 * A stored value over its defaults. A list that it lacks is empty: whoever goes through the records of every cache, as
 * the reset of a branch does, must not stop at one of them. What is no such value at all counts as damaged.
 */
export function overDefaults<T extends object>(defaults: T, stored: unknown): T {
  if (typeof stored !== 'object' || Array.isArray(stored))
    throw new TypeError('The stored value has no fields.');
  const value: T = { ...defaults, ...stored };
  for (const field of Object.keys(defaults) as Array<keyof T>) {
    if (Array.isArray(defaults[field]) && !Array.isArray(value[field])) value[field] = defaults[field];
  }
  return value;
}
