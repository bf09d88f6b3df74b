import { setAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { cashierViewModeService } from './cashierViewModeService';
import { refuseOwnMatter } from './refuseOwnMatter';

const owner: KorvelSession = { userId: 'nena', businessId: 'cafe', branchId: 'main', role: 'owner' };
const manager: KorvelSession = { ...owner, userId: 'ana', role: 'branch_sales_manager' };
const OWN = 'Your own.';

test.each<[string, KorvelSession, boolean, string | null, string | undefined]>([
  ['an owner decides about herself', { ...owner, userId: 'ana' }, false, null, undefined],
  ['a manager does not', manager, false, null, OWN],
  ['nor does a cashier at the owner’s device', owner, true, 'ana', OWN],
  ['who decides about a colleague there', owner, true, 'ben', undefined],
  ['once they have said who they are', owner, true, null, 'Choose your name at the till first'],
])('%s', async (_, session, isCounter, cashier, refusal) => {
  await enterWorkplace(session);
  if (isCounter) await cashierViewModeService.enter();
  await setAssignedPosCashier(cashier ? { employeeId: cashier, name: cashier } : null);
  const answer = await refuseOwnMatter(session, { id: 'ana', fullName: 'Ana' }, OWN);
  if (refusal) expect(answer).toContain(refusal);
  else expect(answer).toBeUndefined();
});
