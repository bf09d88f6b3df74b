import { customerService } from '@/apps/korvel/services/customers/customerService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
import { dialogQueue } from '@/platform/device/dialogs';
import { askWhoseNumber } from './askWhoseNumber';

test('whoever has the number under another name is shown, and somebody else is entered once', async () => {
  const branch = { businessId: 'shop', branchId: 'main' };
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const phone = '0917 555 0123';
  const mother = await customerService.createCustomer({ ...branch, customerName: 'Alma', phone });
  const ben = { ...branch, customerName: 'Ben', phone: '+63 917 555 0123' };
  const answer = async (isSame?: boolean) => {
    const unsubscribe = dialogQueue.subscribe(() => dialogQueue.first()?.answer(isSame));
    return askWhoseNumber(ben).finally(unsubscribe);
  };
  await expect(answer()).rejects.toBeInstanceOf(WrongFields);
  expect(await answer(true)).toEqual({ customerId: mother.id });
  const entered = { ...ben, ...(await answer(false)) };
  const own = await customerService.findOrCreateCustomer(entered);
  expect(own.customerName).toBe('Ben');
  expect((await customerService.findOrCreateCustomer(entered)).id).toBe(own.id);
  // Nobody is asked about him again.
  expect(await askWhoseNumber(ben)).toEqual({});
});
