import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { countsBlind } from '@/apps/korvel/services/cash/countsBlind';

/** Whether the reader must not learn what should be in the drawer. Until that is known, they don't. */
export function useCountsBlind(businessId: string): boolean {
  const maySettle = useCan('remittance.approve');
  const { value = true } = useLoaded({
    of: { businessId, maySettle },
    domains: ['workspace', 'settings'],
    load: () => countsBlind(businessId, maySettle),
  });
  return !maySettle && value;
}
