/**
 * While developing, makes a value that many share throw when somebody changes it in place: such a change would be
 * seen everywhere and stored nowhere. In a released app it costs nothing and does nothing.
 */
export function forbidChanges<T>(value: T): T {
  if (typeof __DEV__ === 'undefined' || !__DEV__) return value;
  if (typeof value !== 'object' || value === null || Object.isFrozen(value) || ArrayBuffer.isView(value)) {
    return value;
  }
  Object.freeze(value);
  for (const part of Object.values(value)) forbidChanges(part);
  return value;
}
