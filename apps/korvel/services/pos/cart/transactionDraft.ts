import type { TransactionDraft } from '@/apps/korvel/offline/pos/types';
import { randomLetters } from '@/platform/values/randomLetters';

let lastTime = 0;

/** Answers a time for ids: no two drafts of this device begin in the same millisecond. */
export function nextDraftTime(): number {
  lastTime = Math.max(Date.now(), lastTime + 1);
  return lastTime;
}

/** Two tills of a branch may begin a cart in the same millisecond, and must not share its settlement. */
export const newActiveDraftId = (): string => `active-${nextDraftTime()}-${randomLetters(6)}`;

/** The key of the receipt with which a cart is kept as an order for another day. */
export const depositKeyOf = (settlementKey: string): string => `advance-order:${settlementKey}:deposit`;

type Given = 'id' | 'receiptNumber' | 'createdAt' | 'status';

export function createTransactionDraft(
  input: Omit<TransactionDraft, Given> & Partial<Pick<TransactionDraft, Given>>,
): TransactionDraft {
  const time = nextDraftTime();
  return {
    ...input,
    id: `local-tx-${time}`,
    receiptNumber: `LOCAL-${String(time).slice(-6)}`,
    status: input.status ?? 'completed',
    createdAt: new Date().toISOString(),
  };
}
