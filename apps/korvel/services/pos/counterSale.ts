import type { PaymentMethodKey, TransactionDraft } from '@/apps/korvel/offline/pos/records';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { goodsText, onUtang } from '@/apps/korvel/services/customers/creditRules';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { rewardSale } from '@/apps/korvel/services/customers/saleRewards';
import { takeSaleFromStock } from '@/apps/korvel/services/inventory/saleStock';
import { advanceOrderService } from '@/apps/korvel/services/orders/advanceOrderService';
import { receiptService } from '@/apps/korvel/services/printing/receiptService';
import { tenderKey } from '@/apps/korvel/services/sales/paymentIntents';
import type { SettledSale } from '@/apps/korvel/services/sales/settlement';
import { transactionService } from '@/apps/korvel/services/sales/transactionService';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { peekDeviceOnline } from '@/apps/korvel/services/sync/connectivity';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, isSameMoney } from '@/platform/values/money';
import { soldLineOf } from './cart/soldLine';
import { billOfSale, serveSale } from './openBills';
import { orderTypeIn } from './orderTypes';
import type { UtangTerms } from './payments/paymentEntry';
import { chargeStaffMeal, staffOfSale } from './payments/staffMeals';
import { storedValueService } from './payments/storedValue';
import { auditReward } from './rewards/auditReward';
import { redeemRewards } from './rewards/rewardOnSale';

/** What the counter takes, the usual first. */
export const COUNTER_METHODS: readonly PaymentMethodKey[] = [
  'cash',
  'gcash',
  'utang',
  'maya',
  'card',
  'qrph',
  'check',
  'bank_transfer',
  'store_credit',
  'gift_card',
];

export interface SalePlace {
  businessId: string;
  branchId: string;
  businessVertical: BusinessVerticalId;
}

const contentOf = (items: ReadonlyArray<{ catalogItemId: string; qty: number }>) =>
  items
    .map(({ catalogItemId, qty }) => `${catalogItemId}×${qty}`)
    .sort()
    .join();

const isSaleOf = (draft: TransactionDraft, sale: SaleTransaction) =>
  isSameMoney(sale.total, draft.total) && contentOf(sale.items) === contentOf(draft.items);

/** What the sale brings with it is stored with it: refused by the customer's limit, there is no sale either. */
async function storeWithSale(
  sale: SaleTransaction,
  draft: TransactionDraft,
  together: Together,
  utang?: UtangTerms,
) {
  const amount = onUtang(sale);
  if (amount > 0) {
    const { businessId, branchId, customerId = '', customerName = '', creditDueDate: dueDate } = sale;
    const charge = { businessId, branchId, customerId, customerName, amount, dueDate };
    await creditService.chargePosSale(
      {
        ...charge,
        customerPhone: utang?.phone,
        customerEmail: utang?.email,
        description: goodsText(sale.items) || `POS sale ${sale.transactionNumber}`,
        sourceId: sale.id,
        referenceNumber: sale.receiptNumber,
        createdBy: sale.userId,
      },
      together,
    );
  }
  await chargeStaffMeal(sale, together);
  await rewardSale(sale, together);
  // A bill's goods leave the stock when the kitchen gets them.
  if (sale.operationalOrderId) await serveSale(sale, draft, together);
  else await takeSaleFromStock(sale, together);
  if (sale.advanceOrderId) await advanceOrderService.complete(sale, together);
  const { id: transactionId, userId: createdBy } = sale;
  await receiptService.createReceiptMetadata({ ...sale, transactionId, createdBy }, together);
}

/** The cashier completes the sale once the terminal has approved the card: that is the bank's answer. */
export async function confirmCards(
  draft: TransactionDraft,
  { businessId, branchId }: SalePlace,
  userId?: string,
): Promise<void> {
  const { settlementIdempotencyKey: key, payments, operationalOrderId: orderId, id: draftId } = draft;
  const online = peekDeviceOnline() ?? true;
  for (const [index, payment] of payments.entries()) {
    if (payment.method !== 'card') continue;
    if (!online) throw new UserActionError('Cards need a connection. Take another payment for now.');
    const { method, amount, referenceNumber } = payment;
    const intent = await transactionService.createPaymentIntent({
      idempotencyKey: tenderKey(key, index, payment),
      businessId,
      branchId,
      orderId,
      draftId,
      method,
      amount,
      referenceNumber,
      online,
      createdBy: userId,
    });
    await transactionService.updatePaymentIntent(businessId, intent.id, 'confirmed', { referenceNumber });
  }
}

/** Turns a paid cart into a sale, with its stock and its receipt, on this device alone. */
export async function settleCounterSale(
  draft: TransactionDraft,
  place: SalePlace,
  utang?: UtangTerms,
): Promise<SettledSale> {
  const session = await getKorvelSession();
  await confirmCards(draft, place, session?.userId);
  const rewards = await redeemRewards(draft);
  const payments = await storedValueService.payWithCodes(draft, place);
  const { settlementIdempotencyKey: key, operationalOrderNumber, orderNumber } = draft;
  const bill = await billOfSale(draft, place);
  const { transaction: sale } = await transactionService.settleLocal(
    {
      ...place,
      sessionContext: session ?? undefined,
      userId: session?.userId,
      sourceDeviceLabel: draft.sourceDeviceLabel,
      orderType: orderTypeIn(place.businessVertical, draft.orderType),
      items: draft.items.map(soldLineOf),
      payments,
      ...(await staffOfSale(payments, key)),
      subtotal: draft.subtotal,
      discountTotal: draft.discountTotal,
      discountType: draft.discountType,
      discountIdRef: draft.discountIdRef,
      serviceChargeTotal: draft.serviceChargeTotal,
      serviceChargeName: draft.serviceChargeName,
      serviceChargeRate: draft.serviceChargeRate,
      taxTotal: draft.taxTotal,
      taxInclusive: draft.taxInclusive,
      total: draft.total,
      note: [draft.tableLabel, draft.note].filter(Boolean).join(' · ') || undefined,
      ...(draft.orderType === 'delivery' && {
        deliveryAddress: draft.deliveryAddress,
        deliveryContact: draft.deliveryContact,
        deliveryTime: draft.deliveryTime,
      }),
      additionalCharges: draft.additionalCharges,
      projectId: draft.projectId,
      projectName: draft.projectName,
      customerId: draft.customerId,
      customerName: draft.customerName,
      customerPriceTier: draft.customerPriceTier,
      creditDueDate: utang?.dueDate,
      operationalOrderId: bill?.id,
      ...(draft.advanceOrderId && {
        advanceOrderId: draft.advanceOrderId,
        advanceOrderNumber: draft.orderNumber,
        advanceOrderPaymentKind: 'settlement' as const,
      }),
      operationalOrderNumber: bill?.orderNumber ?? operationalOrderNumber ?? orderNumber,
      idempotencyKey: key,
      recordIdentity: draft.transactionIdentity,
      tenderContext: {
        settlementKey: key,
        orderId: bill?.id,
        draftId: draft.id,
        createdBy: session?.userId,
        online: peekDeviceOnline() ?? true,
      },
    },
    (stored, together) => storeWithSale(stored, draft, together, utang),
  );
  storedValueService.settled(key);
  if (sale.replayed && !isSaleOf(draft, sale)) {
    // Something was added after a payment whose answer got lost: those goods are not paid.
    throw new UserActionError(
      fillText('{amount} of this cart is already paid, on receipt {receipt}. Clear it and enter the rest.', {
        amount: formatPeso(sale.total),
        receipt: sale.receiptNumber,
      }),
    );
  }
  for (const claim of rewards) auditReward(claim, sale, session?.firstName);
  return sale;
}
