/**
 * Completes a stored value from its defaults. A field that has to be a list is one afterwards: a reset goes through
 * the records of every cache, and must not stop at one of them. A value that is no object counts as damaged.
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
