/** Makes one line of what was thrown, which can be read out over the phone. */
export function compactErrorMessage(thrown: unknown): string {
  if (thrown === null || thrown === undefined) return 'Unknown screen error';
  const { message } = thrown as { message?: unknown };
  const text = typeof message === 'string' ? message : String(thrown);
  return text.replace(/[\r\n]+/g, ' ').slice(0, 180);
}
