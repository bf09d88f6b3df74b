import { createPaymentIntent, updatePaymentIntent } from './paymentIntents';
import { issueRefund, refundTransaction, updateCheckStatus, voidTransaction } from './saleChanges';
import {
  countWaitingSales,
  findSaleByReference,
  getShiftSummary,
  pageRefunds,
  pageSales,
  refundsOfSale,
  summaryOfDay,
} from './saleLists';
import { findSettled, reserveIdentity, settleLocal } from './settlement';

/** Everything that is done with sales, wherever money is taken. */
export const transactionService = {
  settleLocal,
  findSettled,
  reserveIdentity,
  createPaymentIntent,
  updatePaymentIntent,
  voidTransaction,
  issueRefund,
  refundTransaction,
  updateCheckStatus,
  pageLocal: pageSales,
  findLocalReference: findSaleByReference,
  listRefunds: pageRefunds,
  refundsOfSale,
  getTodaySummary: summaryOfDay,
  getShiftSummary,
  getPendingCount: countWaitingSales,
};
