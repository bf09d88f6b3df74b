import { createPaymentIntent, updatePaymentIntent } from './paymentIntents';
import { issueRefund, updateCheckStatus, voidTransaction } from './saleChanges';
import { findSaleByReference, pageRefunds, pageSales, refundsOfSale, summaryOfDay } from './saleLists';
import { findSettled, settleLocal } from './settlement';

/** Everything that is done with sales, wherever money is taken. */
export const transactionService = {
  settleLocal,
  findSettled,
  createPaymentIntent,
  updatePaymentIntent,
  voidTransaction,
  issueRefund,
  updateCheckStatus,
  pageLocal: pageSales,
  findLocalReference: findSaleByReference,
  listRefunds: pageRefunds,
  refundsOfSale,
  getTodaySummary: summaryOfDay,
};
