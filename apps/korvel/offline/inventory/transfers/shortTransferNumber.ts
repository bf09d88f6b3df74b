/** The number by which people call a transfer. Two transfers can have the same: code goes by the id. */
export function shortTransferNumber({ id }: { id: string }): string {
  let hash = 0;
  for (const letter of id) hash = (hash * 31 + letter.charCodeAt(0)) % 2 ** 32;
  return `TR-${String(hash % 100_000).padStart(5, '0')}`;
}
