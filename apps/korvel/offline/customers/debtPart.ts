import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

/**
 * Writes a SELECT of debts: `customer`, `amount` in centavos, and `due`, "YYYY-MM-DD" or null. `of` says whose debts they are, and has to
 * stand in its condition; ?3 is today. `ofSome`: a page of customers is asked for, and not a whole branch.
 */
export type DebtQuery = (of: (table: string, customer: string) => string, ofSome: boolean) => string;

/**
 * One of the ways in which customers come to owe a branch. Each peso stands in one of them: an order owes nothing of what it has put on
 * utang.
 */
export interface DebtPart {
  /** What the sum is said to be made of: "Laundry". */
  label: string;
  /** Any one of these rights shows it. */
  for: readonly PermissionKey[];
  /** Any one of these rights is reminded of it: absent where whoever sees the part may see it of every customer. */
  reminds?: readonly PermissionKey[];
  debts: DebtQuery;
  /** The page on which the money is taken: without a customer, the list of all of them. */
  collectedAt(customerId: string, branch: BranchScope): string;
  /** Its domain reminds of it, by terms that were agreed on. */
  hasReminders?: true;
  /** A statement lists what it is for, line by line; of the others it has the sum. */
  isItemized?: true;
}

/**
 * Declares what customers owe a domain, in a file beside it that is called `…DebtPart.ts`, by which it is found, and exports nothing
 * else.
 */
export const declareDebtPart = (part: DebtPart): DebtPart => part;
