/** An answer of the cloud to a request that writes rows. */
export interface WriteAnswer {
  error: { message: string; code?: string } | null;
  status: number;
}

/** PostgreSQL's own words for a row that cannot be stored or may not be; anything else concerns the whole request. */
const ROW_REFUSAL = /^(22|23|42501|P0)/;

export const isRowRefusal = ({ error, status }: WriteAnswer): boolean =>
  error !== null && (status === 413 || ROW_REFUSAL.test(error.code ?? ''));

/** Beyond this many requests in search of refused rows, the rest of the batch waits for the next push. */
const MAX_SPLITS = 24;

/**
 * Sends rows as one request. When the cloud refuses it for a row, halves are sent until the refused rows stand alone
 * and all others are through. Answers the message of every item that did not get through, and whether the cloud could
 * not be reached at all.
 */
export async function sendSplittingRefusals<T>(
  items: readonly T[],
  send: (items: readonly T[]) => Promise<WriteAnswer>,
): Promise<{ failed: Map<T, string>; refused: Set<T>; isCutOff: boolean }> {
  const failed = new Map<T, string>();
  const refused = new Set<T>();
  const parts: Array<readonly T[]> = [items];
  let splits = 0;
  let isCutOff = false;
  for (let part = parts.shift(); part; part = parts.shift()) {
    const answer = await send(part);
    if (!answer.error) continue;
    isCutOff ||= answer.status === 0;
    if (isRowRefusal(answer) && part.length > 1 && splits < MAX_SPLITS) {
      splits += 1;
      const middle = Math.ceil(part.length / 2);
      parts.push(part.slice(0, middle), part.slice(middle));
      continue;
    }
    for (const item of part) failed.set(item, answer.error.message);
    if (isRowRefusal(answer) && part.length === 1) for (const item of part) refused.add(item);
  }
  return { failed, refused, isCutOff };
}
