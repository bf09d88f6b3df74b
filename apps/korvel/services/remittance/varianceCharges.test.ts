import { randomUUID } from 'node:crypto';
import type { Remittance, RemittanceVarianceItem } from '@/apps/korvel/offline/cash/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { postApprovedRemittanceVarianceLedgers } from './varianceLedgers';
import './cashAdvances';
import './varianceCharges';

const branch = { businessId: randomUUID(), branchId: randomUUID() };
const itemOf = (customerId: string, amount: number): RemittanceVarianceItem => ({
  id: randomUUID(),
  type: 'customer_utang',
  amount,
  title: 'Rice',
  details: { customerId },
  postingStatus: 'pending',
  createdAt: '',
});
const approve = (varianceItems: RemittanceVarianceItem[], createdAt = new Date().toISOString()) =>
  writeTogether((together) =>
    postApprovedRemittanceVarianceLedgers(
      { ...branch, varianceItems, shift: {}, createdAt } as Remittance,
      together,
    ),
  );

test('missing cash that customers owe is charged to them once, within their limit', async () => {
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const known = await creditService.openAccount({ ...branch, customerName: 'Ben', creditLimit: 500 });
  const isNew = randomUUID();
  const items = [itemOf(isNew, 300), itemOf(isNew, 400), itemOf(known.customerId, 500)];
  await expect(approve([...items, itemOf(known.customerId, 1)])).rejects.toThrow('Ben exceeds the ₱500.00');
  expect(await creditService.accountOf(branch, isNew)).toBeNull();

  const posted = await approve(items);
  await approve(posted);
  await approve(items.slice(0, 2));
  expect(await creditService.accountOf(branch, isNew)).toMatchObject({ balance: 700, creditLimit: 700 });
  expect(await creditService.accountOf(branch, known.customerId)).toMatchObject({ balance: 500 });
});

test('missing cash is charged to nobody who had left by then, and to whoever was let go for it', async () => {
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const ana = await employeeService.createEmployee({ ...branch, fullName: 'Ana', role: 'cashier' });
  const type = 'employee_cash_advance' as const;
  const item = { ...itemOf('', 100), type, details: { employeeId: ana.id } };
  await employeeService.terminateEmployee(ana.id);
  const tomorrow = new Date(Date.now() + 24 * 60 * 60_000).toISOString();
  await expect(approve([item], tomorrow)).rejects.toThrow('Select a valid employee for “Rice”');
  expect(await approve([item])).toMatchObject([{ postingStatus: 'posted' }]);
});
