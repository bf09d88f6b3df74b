/*
 * Checks that managers cannot change their own pay or take entries out of their own file, yet can
 * do both for colleagues, and how a person's own file is recognised. The files are created as the
 * owner. enterWorkplace then switches to another person, and the same helper functions act for
 * whoever entered last, so the order of these calls decides what each expectation means.
 */
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { employeeService } from './employeeService';
import { type FileEntry, hrService } from './hrService';

test('nobody raises their own pay, also where the e-mail alone says whose file it is', async () => {
  const branch = { businessId: 'shop', branchId: 'main' };
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const hire = (fullName: string, email: string) =>
    employeeService.createEmployee({ ...branch, fullName, email, role: 'cashier', salaryAmount: 600 });
  // Ben's e-mail is stored with capitals and his session has it in small letters, so the match
  // must not depend on case. Neither file names an account, which leaves the e-mail alone to link
  // Ben to his.
  const [ben, ana] = [await hire('Ben', 'Ben@Tindahan.example'), await hire('Ana', 'ana@tindahan.example')];
  const email = 'ben@tindahan.example';
  await enterWorkplace({ userId: 'ben-account', email, ...branch, role: 'branch_sales_manager' });
  const raise = (id: string) => employeeService.updateEmployee(id, { salaryAmount: 900 });
  await expect(raise(ben.id)).rejects.toThrow('your own pay');
  expect(await raise(ana.id)).toMatchObject({ salaryAmount: 900 });
  // Ana helps out in the market: the cloud would take nothing from its manager.
  const ofMarket = { userId: 'cora', businessId: 'shop', branchId: 'market' };
  // Ana's file belongs to the main branch, so the manager of the market is refused for that reason
  // and not over their own pay.
  await enterWorkplace({ ...ofMarket, role: 'branch_sales_manager' });
  await expect(raise(ana.id)).rejects.toThrow('another branch');
});

test('whoever leads a staff that has one e-mail looks after their colleagues’ pay, and not after their own', async () => {
  const branch = { businessId: 'shop', branchId: 'main' };
  const email = 'shop@tindahan.example';
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const hire = (fullName: string, more = {}) =>
    employeeService.createEmployee({ ...branch, fullName, email, role: 'cashier', ...more });
  // Both files bear the same e-mail, which therefore cannot tell them apart. Ben's also names his
  // account, so his own is refused to him while Ana's stays open.
  const [ben, ana] = [await hire('Ben', { userAccountId: 'ben-account' }), await hire('Ana')];
  await enterWorkplace({ userId: 'ben-account', email, ...branch, role: 'branch_sales_manager' });
  const raise = (id: string) => employeeService.updateEmployee(id, { salaryAmount: 900 });
  await expect(raise(ben.id)).rejects.toThrow('your own pay');
  expect(await raise(ana.id)).toMatchObject({ salaryAmount: 900 });
});

test('the e-mail of the shop in a file makes it nobody else’s, and the account says whose it is', async () => {
  const branch = { businessId: 'shop', branchId: 'main' };
  const email = 'shop@tindahan.example';
  const nena = { userId: 'nena', firstName: 'Nena', email, ...branch, role: 'owner' } as const;
  await enterWorkplace(nena);
  const hire = (fullName: string, more = {}) =>
    employeeService.createEmployee({ ...branch, fullName, email, role: 'cashier', ...more });
  await hire('Ana Cruz');
  await hire('Nena Lim', { userAccountId: 'another' });
  // Both files have Nena's e-mail, but neither is hers: one has another first name, and the other,
  // though it has hers, belongs to a different account.
  expect(await employeeService.getOwn(nena)).toBeUndefined();
  const own = await hire('Nena Reyes');
  // The shared e-mail, her first name and no other account on the file together are enough.
  expect(await employeeService.getOwn(nena)).toMatchObject({ id: own.id });
  // A colleague of the same first name, once the account is known.
  const linked = await hire('Zeny Reyes', { userAccountId: 'nena' });
  // The account outranks the name: this file wins although the one of Nena Reyes, found a moment
  // ago, still exists.
  expect(await employeeService.getOwn(nena)).toMatchObject({ id: linked.id });
});

test('nobody takes a warning out of their own file, and the trail says out of whose one was taken', async () => {
  const branch = { businessId: 'shop', branchId: 'main' };
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  // Creates an employee with one warning in their file and returns that entry, whose employeeId
  // the later steps use.
  const warn = async (fullName: string, email: string) => {
    const { id: employeeId } = await employeeService.createEmployee({
      ...branch,
      fullName,
      email,
      role: 'cashier',
    });
    const warning = {
      kind: 'incident',
      category: 'Cash',
      summary: 'Short',
      occurredAt: '2026-12-01',
    } as const;
    return (await hrService.addRecord({ ...branch, ...warning, employeeId })) as FileEntry;
  };
  const [ofBen, ofAna] = [await warn('Ben', 'ben@shop.example'), await warn('Ana', 'ana@shop.example')];
  await enterWorkplace({ userId: 'b', email: 'ben@shop.example', ...branch, role: 'branch_sales_manager' });
  const takeBack = (entry: FileEntry) => hrService.changeRecord(entry, { isTakenBack: true });
  // Ben leads the branch now, and this entry is in his own file. The same call on Ana's entry goes
  // through.
  await expect(takeBack(ofBen)).rejects.toThrow('your own file');
  await takeBack(ofAna);
  const left = [ofBen, ofAna].map(({ employeeId }) => hrService.listEmployeeDetails('shop', employeeId));
  // Ben's warning is still there after the refusal, and Ana's is gone.
  expect((await Promise.all(left)).map(({ length }) => length)).toEqual([1, 0]);
  // With a limit of one, the row has to be the deletion itself; about names Ana, whose file it
  // was, and not Ben, who did it.
  const [latest] = (await mutationAuditService.pageLocal({ ...branch, after: null, limit: 1 })).rows;
  expect(latest).toMatchObject({ action: 'Entry deleted', about: 'Ana' });
});
