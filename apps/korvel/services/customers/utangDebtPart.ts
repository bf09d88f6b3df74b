import { declareDebtPart } from '@/apps/korvel/offline/customers/debtPart';
import { accountIdOf } from '@/apps/korvel/offline/customers/saleDebts';

export const utangDebtPart = declareDebtPart({
  label: 'Utang',
  isItemized: true,
  for: ['credit.manage'],
  hasReminders: true,
  // Most have paid: who owes is found by the balances, and the accounts of some by whose they are.
  debts: (of, ofSome) => `SELECT account.customer, kept.sum AS amount, account.due_date AS due
    FROM ${ofSome ? 'credit_accounts account CROSS JOIN credit_balances kept' : 'credit_balances kept CROSS JOIN credit_accounts account'}
      ON kept.business_id = account.business_id AND kept.account = account.id
    WHERE kept.sum <> 0 AND kept.sum > 0 AND ${of('account', 'customer')}`,
  collectedAt: (customerId, branch) => `/korvel/credit?account=${accountIdOf(branch, customerId)}`,
});
