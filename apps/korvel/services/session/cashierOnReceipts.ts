import { getAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import { getKorvelSession } from './korvelSession';
import { cashierSeatService } from './till/cashierSeatService';

const none = () => null;

/** Whose name the receipts of this device bear now. */
export async function cashierOnReceipts(): Promise<string | undefined> {
  const [session, seat, assigned] = await Promise.all([
    getKorvelSession().catch(none),
    cashierSeatService.getActive().catch(none),
    getAssignedPosCashier(),
  ]);
  return (
    assigned?.name ||
    (seat?.userId === session?.userId && seat?.cashierName) ||
    session?.firstName ||
    session?.email?.split('@')[0] ||
    session?.userId
  );
}
