import type { RewardClaim } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';

/** Who gave which reward to whom: told once, however often a claim is repeated. It holds up no sale. */
export function auditReward(claim: RewardClaim, sale: SaleTransaction, cashier = 'Cashier'): void {
  const { id, claimCode, rewardName, programType, customerId } = claim;
  const { businessId, branchId, customerName = 'Member', receiptNumber, userId } = sale;
  void mutationAuditService
    .record({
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
    })
    .catch(() => undefined);
}
