import type { RewardClaim } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { SalePlace } from '@/apps/korvel/offline/pos/types';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { peekDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import type { SaleCustomer } from '@/apps/korvel/services/pos/cart/posLocalState';
import { soldLineOf } from '@/apps/korvel/services/pos/cart/soldLine';
import { forgetUses, noteUse } from '@/apps/korvel/services/pos/payments/usedAhead';
import { settleLocal } from '@/apps/korvel/services/sales/settlement';
import { cashierOnReceipts } from '@/apps/korvel/services/session/cashierOnReceipts';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { auditReward } from './auditReward';
import { goodsOfReward, rewardOfClaim } from './rewardOnSale';

/** A claim on the counter: nothing is used up before the cashier gives the reward out. */
export interface CounterClaim {
  claim: RewardClaim;
  customer: SaleCustomer;
  /** Comes off a bill: without one it is worth nothing. */
  needsSale: boolean;
}

export async function withMember(claim: RewardClaim): Promise<CounterClaim> {
  const customer = await customerService.getCustomer(claim.customerId).catch(() => null);
  const { rewardType } = await rewardOfClaim(claim);
  return {
    claim,
    customer: customer ?? { id: claim.customerId, customerName: 'Member' },
    needsSale: rewardType === 'discount',
  };
}

export const lookUpClaim = async (code: string): Promise<CounterClaim> =>
  withMember(await rewardProgramService.previewClaim(code));

/** Uses the code up and keeps a receipt of nothing, so that the reward is among the till's sales. */
export async function giveReward(
  { claim, customer: { customerName } }: CounterClaim,
  place: SalePlace,
): Promise<SaleTransaction> {
  // Without a login, the claim would use up the points and give no receipt.
  if (!(await getKorvelSession())) throw new UserActionError('Sign in again before completing this claim.');
  const session = await requireRight('pos.use');
  const { claimCode, rewardName, customerId, programType = 'points' } = claim;
  const cashier = (await cashierOnReceipts()) ?? 'Cashier';
  const id = `claim-${claim.id}`;
  const number = `CLM-${claimCode.replace(/^VAL-/, '')}`;
  const sale = { transactionId: id, receiptNumber: number, processedByName: cashier };
  const goods = await goodsOfReward(claim, place);
  await noteUse({ ...place, usedFor: id, claimCode });
  await rewardProgramService.redeemClaim(claimCode, sale);
  const line = `reward:${claim.id}`;
  const idempotencyKey = `reward-claim:${claim.id}`;
  const { transaction } = await settleLocal(
    {
      ...place,
      sessionContext: session,
      userId: session.userId,
      orderType: 'take_out',
      items: [
        {
          ...(goods
            ? soldLineOf(goods)
            : {
                catalogItemId: line,
                productId: line,
                price: 0,
                qty: 1,
                itemKind: 'service',
                inventoryPolicy: 'none' as const,
              }),
          name: rewardName,
          note: `${programType} reward · ${claimCode}`,
        },
      ],
      payments: [{ method: 'gift_card', amount: 0, referenceNumber: claimCode }],
      subtotal: 0,
      discountTotal: 0,
      taxTotal: 0,
      taxInclusive: true,
      total: 0,
      note: `Reward claim ${claimCode} processed by ${cashier}`,
      customerId,
      customerName,
      idempotencyKey,
      recordIdentity: { id, transactionNumber: number, receiptNumber: number },
      transactionKind: 'reward_claim',
      rewardClaim: {
        claimId: claim.id,
        claimCode,
        programType,
        rewardName,
        customerId,
        processedByUserId: session.userId,
        processedByName: cashier,
      },
      tenderContext: {
        settlementKey: idempotencyKey,
        createdBy: session.userId,
        online: peekDeviceOnline() ?? true,
        receiptPrefix: 'CLM',
      },
    },
    (stored, together) => auditReward(claim, stored, together, cashier),
  );
  await forgetUses((use) => use.claimCode === claimCode);
  return transaction;
}
