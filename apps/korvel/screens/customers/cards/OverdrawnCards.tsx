import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { overdrawnCards } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useVisibleText } from '@/ui/language/useVisibleText';

export interface OverdrawnCardsProps {
  branch: BranchScope;
  onOpen: (customerId: string) => void;
}

/** Who got more than was on the card, while two tills knew nothing of each other. */
export function OverdrawnCards({ branch: { businessId }, onOpen }: OverdrawnCardsProps) {
  const say = useVisibleText();
  const maySettle = useCan('membership.manage');
  const { value: cards = [] } = useLoaded({
    of: maySettle ? businessId : undefined,
    domains: ['loyalty', 'customers'],
    load: () => overdrawnCards(businessId),
  });
  if (cards.length === 0) return null;
  return (
    <KitSectionCard title="More was given out than was on the card">
      <AppText muted variant="caption">
        What had earned them was brought back later, or two tills gave something out while they were apart.
        Next purchases make up for it, or you give the points.
      </AppText>
      {cards.map(({ customerId, customerName, programId, missing }, index) => (
        <KitListRow
          key={`${customerId} ${programId}`}
          translate={false}
          title={customerName}
          right={say(fillText(programId ? '{count} stamps' : '{count} points', { count: `−${missing}` }))}
          rightColor="#B91C1C"
          onPress={() => onOpen(customerId)}
          last={index === cards.length - 1}
        />
      ))}
    </KitSectionCard>
  );
}
