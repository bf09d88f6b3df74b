import type { SalePlace, TransactionDraft } from '@/apps/korvel/offline/pos/types';
import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';

/** What the till knows when it sells and no receipt keeps. Absent where the sale came from no cart. */
export interface AtTill extends Pick<SalePlace, 'insteadOf'> {
  cart?: TransactionDraft;
  /** How to reach the customer about what they owe. */
  debtor?: { phone?: string; email?: string };
}

/**
 * What changes with a sale: its goods, its utang, its points. Each of the three is part of the transaction that stores the
 * sale, the void or the refund: what fails here has not happened at all, and nobody has to clean up after it. Parts come in
 * no particular order, and none relies on another.
 */
export interface SalePart {
  sold(sale: SaleTransaction, together: Together, till: AtTill): unknown;
  /** Who voided it and why stands in the sale. */
  voided(sale: SaleTransaction, together: Together): unknown;
  /** The sale as it is after the refund. */
  returned(refund: TransactionRefund, sale: SaleTransaction, together: Together): unknown;
  /** One of its dated checks has cleared, bounced or was called off. */
  checkDecided?(sale: SaleTransaction, together: Together): unknown;
}

/** For a part that has nothing to do when that happens. */
export const nothing = (): undefined => undefined;

/**
 * Declares a part of every sale, beside the domain that it belongs to. The file is called `…SalePart.ts`, by which it is
 * found, and exports nothing else.
 */
export const declareSalePart = (part: SalePart): SalePart => part;
