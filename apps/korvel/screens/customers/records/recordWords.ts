const WORDS: Readonly<Record<string, string>> = {
  quotation: 'Quotation',
  job_order: 'Job order',
  statement: 'Statement of account',
  accounts_receivable: 'Sales Receipt',
  sales_receipt: 'Sales Receipt',
  transaction_history: 'Account history',
  receivable: 'Receivable',
  payment: 'Payment',

  'quotation.pdf_generated': 'Quotation put on paper',
  'quotation.sent': 'Quotation sent',
  'quotation.viewed': 'Quotation seen by the customer',
  'quotation.accepted': 'Quotation accepted',
  'quotation.rejected': 'Quotation rejected',
  'quotation.cancelled': 'Quotation cancelled',
  'quotation.revision_begun': 'Revision begun',
  'quotation.revision_given_up': 'Revision given up',
  'quotation.revised': 'Quotation revised',
  'quotation.converted_to_job_order': 'Job order made',
  'reservation.issue': 'Stock could not be put aside',
  'receivable.created': 'Receivable created',
  'receivable.payment': 'Payment recorded',
  'receivable.credit': 'Credit memo recorded',
  'receivable.adjustment': 'Adjustment recorded',
  'receivable.check_returned': 'Check returned',
  'receivable.payment_taken_back': 'Customer payment taken back',
  'receivable.cancelled': 'Receivable cancelled',
  'receivable.owed_again': 'Receivable owed again',
  'statement.acknowledged': 'Statement acknowledged',
  'statement.cancelled': 'Statement cancelled',
};

/** "partially_paid": "Partially paid". */
export const wordsOf = (key: string): string =>
  WORDS[key] ?? key.charAt(0).toUpperCase() + key.slice(1).replace(/[_.]/g, ' ');
