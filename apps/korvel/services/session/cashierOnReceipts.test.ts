/*
 * Checks whose name goes on receipts as people and branches change on one device. An assigned
 * cashier comes first, then the seat if it belongs to whoever is signed in, then the session's
 * first name. The steps of a test build on each other, so their order matters.
 */
import { setAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { commitSelectedBusinessBranch, enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { cashierOnReceipts } from './cashierOnReceipts';
import { cashierSeatService } from './till/cashierSeatService';

const sessionOf = (firstName: string, role: KorvelRole) => ({
  userId: firstName,
  firstName,
  role,
  businessId: 'shop',
  branchId: 'main',
});

test('receipts name whoever has entered, not who was there before them', async () => {
  const carla = await enterWorkplace(sessionOf('Carla', 'cashier'));
  await cashierSeatService.reserve(carla, 'Carla C.');
  expect(await cashierOnReceipts()).toBe('Carla C.');
  await enterWorkplace(sessionOf('Liza', 'owner'));
  // Carla's seat has another userId than Liza's session, so its name is passed over.
  expect(await cashierOnReceipts()).toBe('Liza');
  await setAssignedPosCashier({ employeeId: 'ben', name: 'Ben' });
  expect(await cashierOnReceipts()).toBe('Ben');
  // Entering also has to drop the assignment of Ben, which would otherwise win over Ana.
  await enterWorkplace(sessionOf('Ana', 'cashier'));
  expect(await cashierOnReceipts()).toBe('Ana');
});

test('a branch that the owner opens does not name the cashier of the one before', async () => {
  const owner = await enterWorkplace(sessionOf('Liza', 'owner'));
  await setAssignedPosCashier({ employeeId: 'ben', name: 'Ben' });
  // Choosing the same branch again keeps its cashier; the move to "market" below lets him go.
  await commitSelectedBusinessBranch({ businessId: 'shop', branchId: 'main', role: 'owner' }, owner);
  expect(await cashierOnReceipts()).toBe('Ben');
  await commitSelectedBusinessBranch({ businessId: 'shop', branchId: 'market', role: 'owner' }, owner);
  expect(await cashierOnReceipts()).toBe('Liza');
});
