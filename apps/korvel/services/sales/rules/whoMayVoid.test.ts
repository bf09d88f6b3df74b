import { setAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { saveLocalPasswordVerifier } from '@/apps/korvel/services/session/login/offlinePassword';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { setOwnerPinRequirement } from '@/apps/korvel/services/settings/ownerPinPolicy';
import { setVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { type VoidDeed, whoMayVoid } from './whoMayVoid';

const place = { businessId: 'shop', branchId: 'main' };
const email = 'nena@shop.ph';
const work = (role: KorvelRole, firstName?: string) =>
  enterWorkplace({ ...place, userId: role, role, firstName, ...(role === 'owner' && { email }) });

const DEEDS: readonly VoidDeed[] = ['sale', 'order', 'refund'];
async function answers() {
  const told = await Promise.all(DEEDS.map(whoMayVoid));
  return told.map((each) => {
    if (each.answer === 'allowed') return each.approval.by;
    return each.answer === 'asks' ? each.for : each.answer;
  });
}

test('staff of a shop without a PIN take back goods and unpaid orders, and void no sale', async () => {
  await work('cashier', 'Liza');
  expect(await answers()).toEqual(['refused', 'Liza', 'Liza']);
});

test('an owner without a PIN is asked for nothing while they are alone, and shows who they are where a cashier stands', async () => {
  await work('owner', 'Nena');
  expect(await answers()).toEqual(['Nena', 'Nena', 'Nena']);
  await cashierViewModeService.enter();
  expect((await answers())[0]).toBe('refused');
  await cashierViewModeService.exit();
  await setAssignedPosCashier({ employeeId: 'ana', name: 'Ana' });
  expect(await answers()).toEqual(['refused', 'Ana', 'Ana']);
  await saveLocalPasswordVerifier(email, 'sarisari1');
  const asked = await whoMayVoid('sale');
  if (asked.answer !== 'asks') throw new Error(asked.answer);
  expect([await asked.approve('pandesal1'), await asked.approve('sarisari1')]).toEqual([
    undefined,
    { by: 'Nena' },
  ]);
});

test('the PIN is asked for what the owner has reserved, and for nothing that they have opened to all', async () => {
  await work('owner', 'Nena');
  await setVoidPin('2580', place);
  expect(await answers()).toEqual(['pin', 'pin', 'pin']);
  const asked = await whoMayVoid('refund');
  if (asked.answer !== 'asks') throw new Error(asked.answer);
  expect([await asked.approve('1111'), await asked.approve('2580')]).toEqual([
    undefined,
    { by: 'Owner PIN' },
  ]);
  await setOwnerPinRequirement('voids', false);
  await work('cashier', 'Liza');
  expect(await answers()).toEqual(['Liza', 'Liza', 'pin']);
});
