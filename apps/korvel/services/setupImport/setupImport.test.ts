import { pageLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { importSetup } from './importSetup';
import { reviewSetup } from './reviewSetup';
import { buildSetupTemplate, detectedScope, readSetupWorkbook } from './setupWorkbook';

const branch = { businessId: 'shop', branchId: 'main' };
const csv = (text: string) => readSetupWorkbook('list.csv', new TextEncoder().encode(text));

test.each([
  ['Sheet1', ['Item', 'Price', 'Qty'], 'catalogue'],
  ['Staff', ['Name', 'Salary'], 'payroll'],
  ['Trainers', ['Name'], 'employees'],
  ['Clients', ['Name', 'Phone'], 'customers'],
  ['Clients', ['Name', 'Account number'], undefined],
])('a sheet "%s" with %j holds %s', (sheet, headers, scope) => {
  expect(detectedScope(sheet, headers)).toBe(scope);
});

test('columns are known by the words that people use, and what has no name is left out', () => {
  expect(csv('Item,Ret. Price,On hand\nKape,120,4\n,5,6\n\n').rows.catalogue).toEqual([
    { product_name: 'Kape', retail_price: '120', opening_stock: '4' },
  ]);
});

test('the template, filled in, is a shop with goods, customers and people; a second time it adds nobody', async () => {
  await enterWorkplace({ userId: 'nena', role: 'owner', ...branch });
  const book = readSetupWorkbook('template.xlsx', await buildSetupTemplate());
  expect(book.ignored).toEqual([]);
  const all = ['catalogue', 'customers', 'employees', 'payroll'] as const;
  expect(all.map((scope) => book.rows[scope].length)).toEqual([1, 1, 1, 1]);
  expect(await importSetup(book, all)).toEqual({ added: 3, updated: 0, issues: [] });
  const { records } = await pageLocalProducts(branch, { limit: 5 });
  expect(records).toMatchObject([{ name: 'Sample Product', sellingPrice: 25 }]);
  expect(await customerService.listCustomers(branch)).toMatchObject([{ phone: '09171234567' }]);
  expect(await employeeService.listEmployees('shop', 'main')).toMatchObject([
    { fullName: 'Sample Employee', salaryAmount: 18000 },
  ]);
  expect((await importSetup(book, all)).added).toBe(0);

  await enterWorkplace({ userId: 'ben', role: 'branch_sales_manager', ...branch });
  await expect(importSetup(book, all)).rejects.toThrow('Your role does not allow this action.');
});

test('people are taken in without their pay, and a list without it leaves the pay of others alone', async () => {
  await enterWorkplace({ userId: 'nena', role: 'owner', ...branch });
  const paid = csv('Employee,Base rate\nAna,700');
  await importSetup(paid, ['payroll']);
  const unpaid = csv('Employee,Phone\nAna,09171234567\nBen,09181234567');
  expect((await reviewSetup(branch, unpaid, ['employees'])).changes).toMatchObject([
    { name: 'Ana', outcome: 'changed', values: [{ label: 'Phone', from: '', to: '09171234567' }] },
    { name: 'Ben', outcome: 'new' },
  ]);
  expect(await importSetup(unpaid, ['employees'])).toEqual({ added: 1, updated: 1, issues: [] });
  const people = await employeeService.listEmployees('shop', 'main');
  expect(people.map(({ fullName, phone, salaryAmount }) => [fullName, phone, salaryAmount])).toEqual(
    expect.arrayContaining([
      ['Ana', '09171234567', 700],
      ['Ben', '09181234567', 0],
    ]),
  );
  expect((await importSetup(csv('Employee,Base rate\nAna,n/a'), ['payroll'])).issues).toHaveLength(1);
});
