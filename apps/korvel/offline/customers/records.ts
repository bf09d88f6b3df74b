import type { BranchOwned } from '@/apps/korvel/offline/store/branchOwned';

// Stand-in: what the credit cache needs to know of these records. The credit service adds the rest.

/** Stand-in: what the counter reads of a customer. The customers' own service adds the rest. */
export interface Customer extends BranchOwned {
  id: string;
  customerName: string;
  phone?: string;
  email?: string;
  priceTier?: 'retail' | 'wholesale';
}

/** A customer's utang account. */
export interface CreditAccount extends BranchOwned {
  id: string;
}

/** One charge or payment of an account. */
export interface CreditTransaction {
  id: string;
  creditAccountId: string;
}
