import { inBursts, type NoticeSource, stableId } from '@/apps/korvel/offline/notifications/notice';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { rewardProgramService } from './rewardProgramService';

/** Who joined by the link, or asks for another plan, may have paid already: it begins once somebody has seen the money. */
export const membershipReminders: NoticeSource = {
  for: ['membership.manage'],
  domains: ['customers', 'loyalty'],
  async list(branch) {
    const asking = await rewardProgramService.listPendingMemberships(branch);
    return inBursts(
      asking.map((card) => {
        const { id, customerId, customerName, requestedPlan, plan, program, paymentReference } = card;
        const asked = requestedPlan ?? plan;
        const askedAt = card.membershipPlanRequestedAt ?? card.joinedAt;
        return {
          id: stableId('membership-request', id, askedAt),
          category: 'sales',
          priority: 'warning',
          title: 'Membership request',
          message: joined(
            customerName,
            asked?.label,
            formatPeso(asked?.price ?? program.configuration.feeAmount ?? 0),
            paymentReference && `Ref ${paymentReference}`,
          ),
          relatedRoute: '/korvel/customers?tab=programs',
          relatedEntityId: customerId,
          createdAt: new Date(askedAt).toISOString(),
          details: { module: 'Loyalty' },
          isTask: true,
          subject: customerName,
        };
      }),
      (count) => fillText('{count} membership requests', { count }),
    );
  },
};
