import { customers } from '@/apps/korvel/offline/customers/customerBook';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { creditService } from './creditService';
import { listCustomers } from './customerLists';
import { customerService } from './customerService';

test('of several who are deleted, whoever owes stays and is named, and the others do not come back', async () => {
  const branch = { businessId: 'shop', branchId: 'main' };
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const add = async (customerName: string) =>
    (await customerService.createCustomer({ ...branch, customerName })).id;
  const [ana, ben, luz] = [await add('Ana'), await add('Ben'), await add('Luz')];
  const account = await creditService.openAccount({ ...branch, customerId: ben, customerName: 'Ben' });
  await creditService.charge(account.id, 50, 'Rice');

  const { deleted, kept } = await customerService.deleteCustomers([ana, ben, luz]);
  expect(deleted).toEqual([ana, luz]);
  expect(kept).toEqual([expect.stringContaining('Ben still has an utang balance of ₱50.00')]);
  await expect(customerService.archiveCustomer(ben, 'Has moved')).rejects.toThrow('Settle it first');
  expect((await listCustomers(branch)).map(({ customerName }) => customerName)).toEqual(['Ben']);

  // Another device, which had not heard of his utang, deletes Ben.
  const [known] = await customers.find(branch, { where: 'id = ?', params: [ben] });
  await customers.save([{ ...known, status: 'archived' } as NonNullable<typeof known>]);
  const back = await customerService.findOrCreateCustomer({ ...branch, customerName: 'ben' });
  expect(back).toMatchObject({ id: ben, status: 'active' });
  await creditService.recordPayment(account.id, 50);
  await customerService.archiveCustomer(ben, 'Has moved');
  const another = { ...branch, customerName: 'Ben', phone: '0917 555 0123' };
  expect((await customerService.findOrCreateCustomer(another)).id).not.toBe(ben);
});
