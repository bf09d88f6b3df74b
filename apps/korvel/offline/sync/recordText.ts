const texts = new WeakMap<object, string>();

/** The JSON text of a record that never changes in place, worked out once. */
export function recordText(record: object): string {
  const known = texts.get(record);
  if (known !== undefined) return known;
  const text = JSON.stringify(record);
  texts.set(record, text);
  return text;
}

const valueText = (value: unknown): string =>
  typeof value === 'object' && value !== null ? recordText(value) : (JSON.stringify(value) ?? 'null');

/** The JSON text of lists of records. After one change only that record is worked out anew. */
export function listsText(lists: object): string {
  // One text that grows: engines append in place, where joined parts would be copied again and again.
  let text = '';
  for (const [name, value] of Object.entries(lists)) {
    if (value === undefined) continue;
    text += `${text ? ',' : '{'}${JSON.stringify(name)}:`;
    if (!Array.isArray(value)) {
      text += JSON.stringify(value);
      continue;
    }
    text += '[';
    for (let index = 0; index < value.length; index += 1) {
      if (index > 0) text += ',';
      text += valueText(value[index]);
    }
    text += ']';
  }
  return `${text || '{'}}`;
}
