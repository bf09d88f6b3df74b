import { getAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import { drawAfter } from '@/platform/page/firstAnswers';
import { getKorvelSession } from './korvelSession';
import { cashierSeatService } from './till/cashierSeatService';

const none = () => null;

let last: { userId: string | undefined; name: string | undefined } | undefined;

/** The name that the receipts bore when it was last asked for, while the same person is signed in. */
export const cashierInMemory = (userId: string | undefined): string | undefined =>
  last?.userId === userId ? last?.name : undefined;

/** Whose name the receipts of this device bear now. */
export async function cashierOnReceipts(): Promise<string | undefined> {
  const [session, seat, assigned] = await Promise.all([
    getKorvelSession().catch(none),
    cashierSeatService.getActive().catch(none),
    getAssignedPosCashier(),
  ]);
  const name =
    assigned?.name ||
    (seat?.userId === session?.userId && seat?.cashierName) ||
    session?.firstName ||
    session?.email?.split('@')[0] ||
    session?.userId;
  last = { userId: session?.userId, name };
  return name;
}

/** Reads the name before the till is drawn: a moment later it would push the buttons beside it away from the finger. */
export function readCashierEarly(): void {
  drawAfter(cashierOnReceipts());
}
