import { explanationsOf } from '@/apps/korvel/offline/cash/cashRules';
import type { Remittance, RemittanceVarianceItem } from '@/apps/korvel/offline/cash/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';

/** Books the explained parts of a difference once the owner has approved them. */
export interface VarianceLedger {
  /** Fails with what the owner has to put right, before anything is booked. */
  check?(items: readonly RemittanceVarianceItem[], remittance: Remittance, together: Together): Promise<void>;
  /**
   * Answers the id of the record. It is derived from the item's, so that two devices that approve book once. The hand-over's items
   * before it say where they are booked.
   */
  post(item: RemittanceVarianceItem, remittance: Remittance, together: Together): Promise<string>;
}

type BookedType = 'expense' | 'bill' | 'employee_cash_advance' | 'customer_utang';

const ledgers: Partial<Record<BookedType, VarianceLedger>> = {};

export function registerVarianceLedger(type: BookedType, ledger: VarianceLedger): void {
  ledgers[type] = ledger;
}

const ledgerOf = ({ type }: RemittanceVarianceItem): VarianceLedger | undefined =>
  Object.hasOwn(ledgers, type) ? ledgers[type as BookedType] : undefined;

/** Checks all of them first: either every part is booked, or none. Answers the items as they stand then. */
export async function postApprovedRemittanceVarianceLedgers(
  remittance: Remittance,
  together: Together,
): Promise<RemittanceVarianceItem[]> {
  const held = new Set(explanationsOf(remittance.difference, remittance.varianceItems));
  for (const ledger of new Set(Object.values(ledgers))) {
    const items = [...held].filter((item) => ledgerOf(item) === ledger);
    if (items.length > 0) await ledger.check?.(items, remittance, together);
  }
  const posted: RemittanceVarianceItem[] = [];
  for (const item of remittance.varianceItems) {
    const ledger = item.linkedLedgerId || !held.has(item) ? undefined : ledgerOf(item);
    const varianceItems = [...posted, ...remittance.varianceItems.slice(posted.length)];
    const linkedLedgerId = ledger
      ? await ledger.post(item, { ...remittance, varianceItems }, together)
      : item.linkedLedgerId;
    posted.push(linkedLedgerId ? { ...item, linkedLedgerId, postingStatus: 'posted' } : item);
  }
  return posted;
}
