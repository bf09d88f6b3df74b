const WORDS: Readonly<Record<string, string>> = {
  quotation: 'Quotation',
  job_order: 'Job order',
  statement: 'Statement of account',
  accounts_receivable: 'Sales Receipt',
  sales_receipt: 'Sales Receipt',
  transaction_history: 'Account history',
  receivable: 'Receivable',
  payment: 'Payment',
};

/** "partially_paid": "Partially paid". */
export const wordsOf = (key: string): string =>
  WORDS[key] ?? key.charAt(0).toUpperCase() + key.slice(1).replace(/[_.]/g, ' ');
