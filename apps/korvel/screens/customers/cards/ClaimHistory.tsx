import { useState } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { ProgramKind } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type NamedClaim, rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip, type KitStatusChipProps } from '@/ui/kit/KitStatusChip';

const FEW = 3;

const CHIPS: Readonly<Record<string, KitStatusChipProps>> = {
  pending: { label: 'Not given out yet', tone: 'warning' },
  redeemed: { label: 'Given out', tone: 'success' },
  cancelled: { label: 'Cancelled', tone: 'neutral' },
};

const chipOf = ({ status, expiresAt }: NamedClaim): KitStatusChipProps =>
  (status === 'pending' && expiresAt < new Date().toISOString()
    ? { label: 'Expired', tone: 'danger' }
    : CHIPS[status]) ?? { label: status };

function detailOf({ snapshot, customerName, createdAt, claimCode }: NamedClaim): string {
  const sale = snapshot?.posClaim;
  return [customerName, dayText(createdAt), claimCode, sale?.receiptNumber, sale?.processedByName]
    .filter(Boolean)
    .join(' · ');
}

/** Reads the claims of one kind of card; without a kind those of all cards, and of what points buy without one. */
export const useClaims = (branch: BranchScope, kind?: ProgramKind) =>
  useLoaded({
    of: [branch, kind],
    domains: ['loyalty', 'customers'],
    load: () => rewardProgramService.listNamedClaims(branch, kind),
  });

/** Lists what was asked for and given out. Draws nothing, as long as there is nothing. */
export function ClaimHistory({ claims = [] }: { claims: readonly NamedClaim[] | undefined }) {
  const [isWhole, setWhole] = useState(false);
  if (claims.length === 0) return null;
  const shown = isWhole ? claims : claims.slice(0, FEW);
  return (
    <KitSectionCard
      title="Claimed rewards"
      actionLabel={
        claims.length <= FEW
          ? undefined
          : isWhole
            ? 'Show fewer'
            : fillText('All {count}', { count: claims.length })
      }
      onAction={() => setWhole(!isWhole)}
    >
      {shown.map((claim, index) => (
        <KitListRow
          key={claim.id}
          translate={false}
          title={claim.rewardName}
          subtitle={detailOf(claim)}
          chip={<KitStatusChip {...chipOf(claim)} />}
          last={index === shown.length - 1}
        />
      ))}
    </KitSectionCard>
  );
}
