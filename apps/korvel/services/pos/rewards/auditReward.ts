import type { RewardClaim } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';

/** Who gave which reward to whom: told once, however often a claim is repeated. */
export function auditReward(
  claim: RewardClaim,
  sale: Pick<SaleTransaction, 'businessId' | 'branchId'> & Partial<SaleTransaction>,
  together?: Together,
  cashier = 'Cashier',
): Promise<unknown> {
  const { id, claimCode, rewardName, programType, customerId } = claim;
  const { businessId, branchId, customerName = 'Member', receiptNumber, userId } = sale;
  return mutationAuditService.record(
    {
      id: `reward-claim:${id}:pos`,
      eventType: 'reward.claimed',
      module: 'POS',
      action: 'Claim reward',
      summary: `${rewardName} claimed by ${customerName}`,
      businessId,
      branchId,
      entityType: 'customer_program_claim',
      entityId: id,
      relatedRoute: '/korvel/customers',
      relatedIds: { customerId, transactionId: sale.id, receiptNumber },
      actor: { id: userId, name: cashier },
      source: 'online',
      outcome: 'success',
      priority: 'important',
      after: { claimCode, rewardName, programType, receiptNumber, processedByName: cashier },
    },
    together,
  );
}
