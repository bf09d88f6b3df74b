import { useState } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { AppText } from '@/ui/AppText';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { MembershipRequest } from './MembershipRequest';

/** Who has asked for a membership, or for another plan. */
export function PendingMemberships({ branch }: { branch: BranchScope }) {
  const [outcome, setOutcome] = useState<string>();
  const { value: waiting = [] } = useLoaded({
    of: branch,
    domains: ['loyalty', 'customers'],
    load: () => rewardProgramService.listPendingMemberships(branch),
  });
  if (waiting.length === 0 && !outcome) return null;
  return (
    <KitSectionCard title="Membership requests awaiting approval">
      {outcome ? <AppText aria-live="polite">{outcome}</AppText> : null}
      {waiting.map((card) => (
        <MembershipRequest key={card.id} card={card} title={card.customerName} onReviewed={setOutcome} />
      ))}
    </KitSectionCard>
  );
}
