const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/** Equal as stored JSON, whatever the order of the fields: the cloud's database keeps its own. */
export function sameRecord(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (!isObject(a) || !isObject(b) || Array.isArray(a) !== Array.isArray(b)) return false;
  const fields = (value: Record<string, unknown>) =>
    Object.keys(value).filter((field) => value[field] !== undefined);
  const ofA = fields(a);
  return ofA.length === fields(b).length && ofA.every((field) => sameRecord(a[field], b[field]));
}
