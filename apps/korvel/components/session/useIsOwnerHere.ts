import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { useVerifiedKorvelSession } from './KorvelAccessProvider';
import { useCan } from './useCan';

/** Whether an owner stands here who may set up the shop: in Cashier View, staff do. */
export function useIsOwnerHere(): boolean {
  const role = useVerifiedKorvelSession()?.role;
  return useCan('settings.manage') && isOwnerHere(role);
}
