import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import type { DraftPayment, PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import { paymentIntents } from '@/apps/korvel/offline/sales/salesLedger';
import type { PaymentIntent } from '@/apps/korvel/offline/sales/types';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { randomLetters } from '@/platform/values/randomLetters';

export interface TenderContext {
  settlementKey: string;
  /** Whether the device counts as online: a card is confirmed through the network. */
  online: boolean;
  orderId?: string;
  draftId?: string;
  createdBy?: string;
  receiptPrefix?: string;
}

/** A card is confirmed by its bank, and so needs the network. */
export const isOfflineMethod = (method: PaymentMethodKey): boolean => method !== 'card';

const intentOfKey = async (businessId: string, key: string, together?: Together) =>
  (
    await paymentIntents.find({ businessId }, { where: 'payment_key = ?', params: [key], limit: 1 }, together)
  )[0];

/** Names a tender of a settlement, so that a card can be confirmed before the sale is stored. */
export const tenderKey = (settlementKey: string, index: number, { method, amount }: DraftPayment): string =>
  `${settlementKey}:tender:${index}:${method}:${amount.toFixed(2)}`;

/** People need something to find such a payment by later. */
function referenceOf({ method, referenceNumber }: DraftPayment): string | undefined {
  const given = referenceNumber?.trim();
  if (given) return given;
  const hasNone = method === 'cash' || method === 'gcash' || method === 'maya' || !isOfflineMethod(method);
  return hasNone ? undefined : `POS-${Date.now().toString(36).toUpperCase()}`;
}

interface DraftTender {
  businessId: string;
  branchId: string;
  deviceId: string;
  createdAt: string;
  index: number;
  payment: DraftPayment;
  tenderContext: TenderContext;
}

/** The confirmation that a tender has already, or a new one. */
export async function paymentIntentFor(tender: DraftTender, together: Together): Promise<PaymentIntent> {
  const { businessId, branchId, deviceId, createdAt, index, payment, tenderContext } = tender;
  const idempotencyKey = tenderKey(tenderContext.settlementKey, index, payment);
  const known = await intentOfKey(businessId, idempotencyKey, together);
  if (known) return known;
  const offlineAllowed = isOfflineMethod(payment.method);
  return {
    id: `pay-${Date.parse(createdAt)}-${index}-${randomLetters(5)}`,
    idempotencyKey,
    businessId,
    branchId,
    orderId: tenderContext.orderId,
    draftId: tenderContext.draftId,
    method: payment.method,
    amount: payment.amount,
    status: offlineAllowed ? 'confirmed' : 'pending',
    referenceNumber: referenceOf(payment),
    offlineAllowed,
    createdBy: tenderContext.createdBy,
    deviceId,
    createdAt,
    updatedAt: createdAt,
  };
}

export interface NewPaymentIntent {
  idempotencyKey: string;
  businessId: string;
  branchId: string;
  orderId?: string;
  draftId?: string;
  method: PaymentMethodKey;
  amount: number;
  referenceNumber?: string;
  online: boolean;
  createdBy?: string;
  deviceId?: string;
}

/** A tender that is to be confirmed before its sale is settled. */
export async function createPaymentIntent({ online, ...given }: NewPaymentIntent): Promise<PaymentIntent> {
  if (!given.idempotencyKey.trim()) throw new Error('Payment idempotency key is required.');
  if (!(Number.isFinite(given.amount) && given.amount > 0)) {
    throw new Error('Payment amount must be greater than zero.');
  }
  const offlineAllowed = isOfflineMethod(given.method);
  const deviceId = given.deviceId ?? (await getOrCreateDeviceId());
  return writeTogether(async (together) => {
    const known = await intentOfKey(given.businessId, given.idempotencyKey, together);
    if (known) return known;
    if (!online && !offlineAllowed) {
      throw new Error(`${given.method.replaceAll('_', ' ')} payment requires a connection for confirmation.`);
    }
    const createdAt = new Date().toISOString();
    const isConfirmed = given.method === 'cash' || (offlineAllowed && !online);
    const intent: PaymentIntent = {
      ...given,
      id: `pay-${Date.now()}-${randomLetters(6)}`,
      status: isConfirmed ? 'confirmed' : 'pending',
      offlineAllowed,
      deviceId,
      createdAt,
      updatedAt: createdAt,
    };
    const [saved = intent] = await paymentIntents.save([intent], together);
    return saved;
  });
}

export async function updatePaymentIntent(
  businessId: string,
  id: string,
  status: PaymentIntent['status'],
  details: Pick<PaymentIntent, 'referenceNumber' | 'failureReason'> = {},
): Promise<PaymentIntent> {
  return writeTogether(async (together) => {
    const intent = await paymentIntents.get({ businessId }, id, together);
    if (!intent) throw new Error('Payment intent was not found.');
    if (status === 'confirmed' && intent.status === 'confirmed') return intent;
    if (status === 'confirmed' && (intent.status === 'reversed' || intent.status === 'chargeback')) {
      throw new Error('A reversed or charged-back payment cannot be reconfirmed.');
    }
    const { referenceNumber = intent.referenceNumber, failureReason } = details;
    const changed = { ...intent, status, referenceNumber, failureReason };
    const [saved = changed] = await paymentIntents.save([changed], together);
    return saved;
  });
}
