import { remittances } from '@/apps/korvel/offline/cash/cashLedger';
import type { Remittance } from '@/apps/korvel/offline/cash/types';
import { staffRecords } from '@/apps/korvel/offline/employees/staffRecords';
import type { StaffRecord } from '@/apps/korvel/offline/employees/types';
import { payCharges } from '@/apps/korvel/offline/payroll/payRecords';
import { expenses } from '@/apps/korvel/offline/purchasing/spendingRecords';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { recordKinds } from '@/apps/korvel/offline/store/recordKinds';
import { removeWaiting } from '@/apps/korvel/offline/store/waitingRows';
import { cashDrawerService } from '@/apps/korvel/services/cash/cashDrawerService';
import { recordCollection, recordDeduction } from '@/apps/korvel/services/cash/cashMovements';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { loanService } from '@/apps/korvel/services/payroll/loanService';
import { settleRemittance } from '@/apps/korvel/services/remittance/settleRemittance';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { advancesAround } from './cashAdvances';
import { reviewRemittance } from './reviewRemittance';
import { type RemittanceSubmission, submitRemittance } from './submitRemittance';

const branch = { businessId: 'shop', branchId: 'main' };
const submission: RemittanceSubmission = {
  ...branch,
  idempotencyKey: 'evening',
  expectedCash: 100,
  actualRemittance: 50,
  recipient: { destination: 'owner', recipientName: 'Nena', location: 'Store' },
  remittedAt: '',
  overallReason: 'Ben took rice',
  varianceItems: [
    { type: 'customer_utang', amount: 20, title: 'Rice', details: { customerId: 'ben' } },
    { type: 'payment_method_correction', amount: 10, title: 'By phone' },
    { type: 'unresolved_shortage', amount: 20, title: 'Unresolved' },
  ],
};
const handOver = (changed?: Partial<RemittanceSubmission>) =>
  submitRemittance({ ...submission, ...changed, remittedAt: new Date().toISOString() });

beforeEach(async () => {
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const cash = { label: 'Change', paymentMethod: 'cash' as const, amount: 100, sourceType: 'other' as const };
  await recordCollection({ ...branch, ...cash });
});

test('a shortage is charged once everything else is booked, without what others owe, to somebody of that branch', async () => {
  const charged = () => payCharges.find(branch);
  const staff = ['main', 'second'].map((branchId) => ({ ...branch, branchId, id: `of ${branchId}` }));
  await staffRecords.save(staff as unknown as StaffRecord[]);
  const { id } = await handOver();
  const decide = (payrollEmployeeId?: string) =>
    reviewRemittance('shop', id, { decision: 'approve_payroll_deduction', payrollEmployeeId });
  await expect(decide()).rejects.toThrow('Select the employee');
  await expect(decide('of second')).rejects.toThrow('Select the employee');
  expect([await charged(), await creditService.accountOf(branch, 'ben')]).toEqual([[], null]);

  const decided = await decide('of main');
  expect(decided).toMatchObject({
    status: 'approved',
    varianceItems: [{ postingStatus: 'posted' }, {}, { postingStatus: 'pending' }],
  });
  expect(await charged()).toMatchObject([
    { id: decided.payrollDeductionScheduleId, remittanceId: id, employeeId: 'of main', total: 20 },
  ]);
  expect(await creditService.accountOf(branch, 'ben')).toMatchObject({ balance: 20 });
  await expect(decide('of main')).rejects.toThrow('Only remittances waiting');
});

test('an advance that the owner noted down as it was handed out is owed once, and a second one beside it', async () => {
  const staff = { ...branch, id: 'ana', fullName: 'Ana Cruz' };
  await staffRecords.save([staff as unknown as StaffRecord]);
  const advance = { amount: 25, monthlyDeduction: 25, reason: 'Cash advance' };
  const noted = await loanService.addLoan({ ...branch, ...advance, employeeId: 'ana' });
  const item = { type: 'employee_cash_advance' as const, amount: 25, details: { employeeId: 'ana' } };
  const varianceItems = ['Bale', 'Another'].map((title) => ({ ...item, title }));
  const handed = await handOver({ varianceItems });
  // Before anybody else's pay is charged for what is missing, the owner is reminded of it.
  expect(await advancesAround(handed)).toMatchObject([{ employeeName: 'Ana Cruz', total: 25 }]);
  const decided = await reviewRemittance('shop', handed.id, { decision: 'approve_no_deduction' });
  expect(await advancesAround(decided)).toEqual([]);
  const owed = await payCharges.find(branch, { where: "employee = 'ana'" });
  expect(owed.map(({ label }) => label).sort()).toEqual(['Another', 'Cash advance']);
  expect(decided.varianceItems[0]?.linkedLedgerId).toBe(noted.id);
});

test('nobody owes what lies in the drawer too much, also where an earlier version took that for utang', async () => {
  const [utang] = submission.varianceItems;
  const isOver = { actualRemittance: 120, varianceItems: utang ? [utang] : [] };
  await expect(handOver(isOver)).rejects.toThrow('Allocate the full difference');
  const { id, varianceItems } = await handOver();
  const [stored] = await remittances.find(branch);
  await remittances.save([
    { ...(stored as Remittance), difference: 20, varianceItems: varianceItems.slice(0, 1) },
  ]);
  await reviewRemittance('shop', id, { decision: 'approve_no_deduction' });
  expect(await creditService.accountOf(branch, 'ben')).toBeNull();
});

test('a phone that only watches charges no customer', async () => {
  const { id } = await handOver();
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner_monitor' });
  const decide = (decision: 'approve_no_deduction' | 'disapprove_no_remittance') =>
    reviewRemittance('shop', id, { decision });
  await expect(decide('approve_no_deduction')).rejects.toThrow('charged to a customer');
  expect(await decide('disapprove_no_remittance')).toMatchObject({ status: 'rejected' });
});

test('an expense between the hand-over and its entry belongs to the next hand-over', async () => {
  const before = new Date().toISOString();
  // Both in one millisecond would be the same moment.
  await new Promise((resolve) => setTimeout(resolve, 5));
  const ice = { label: 'Ice', paymentMethod: 'cash' as const, amount: 45, sourceType: 'expense' as const };
  await recordDeduction({ ...branch, ...ice });
  expect(await submitRemittance({ ...submission, remittedAt: before })).toMatchObject({ expectedCash: 100 });
  expect((await cashDrawerService.readDrawer(branch)).expectedCash).toBe(-45);
});

test('what was refused is handed over anew when it is sent again', async () => {
  const first = await handOver();
  expect(await handOver()).toMatchObject({ id: first.id, replayed: true });
  await reviewRemittance('shop', first.id, { decision: 'disapprove_no_remittance' });
  expect((await cashDrawerService.readDrawer(branch)).expectedCash).toBe(100);
  const second = await handOver();
  expect(second).toMatchObject({ correctedFromId: first.id, version: 2 });
  expect(second.replayed).toBeUndefined();
  expect((await cashDrawerService.readDrawer(branch)).expectedCash).toBe(0);
});

test('an owner whose customer may not owe that much hands over nothing, and all of it once that is put right', async () => {
  await creditService.openAccount({ ...branch, customerId: 'ben', customerName: 'Ben', creditLimit: 10 });
  const settle = (changed?: Partial<RemittanceSubmission>) =>
    settleRemittance({ ...submission, ...changed, remittedAt: new Date().toISOString() });
  await expect(settle()).rejects.toThrow('exceeds the ₱10.00 credit limit');
  expect((await cashDrawerService.readDrawer(branch)).expectedCash).toBe(100);
  const varianceItems = [{ type: 'unresolved_shortage' as const, amount: 50, title: 'Unresolved' }];
  expect(await settle({ varianceItems })).toMatchObject({ status: 'approved', varianceItems });
  expect((await cashDrawerService.readDrawer(branch)).expectedCash).toBe(0);
});

test('a manager takes the cash that they have counted, and the owner hears first of what is missing', async () => {
  const count = { ...submission, varianceItems: [] };
  const settle = (changed: Partial<RemittanceSubmission>) =>
    settleRemittance({ ...count, ...changed, remittedAt: new Date().toISOString() });
  await enterWorkplace({ userId: 'ben', ...branch, role: 'branch_sales_manager' });
  const unknown = { type: 'unresolved_shortage' as const, amount: 50, title: 'Unresolved' };
  const short = await settle({ varianceItems: [unknown] });
  expect(short).toMatchObject({ status: 'pending_owner_approval', difference: -50 });
  const approve = () => reviewRemittance('shop', short.id, { decision: 'approve_no_deduction' });
  await expect(approve()).rejects.toThrow('Somebody else has to decide');
  const cash = { label: 'Change', paymentMethod: 'cash' as const, amount: 50, sourceType: 'other' as const };
  await recordCollection({ ...branch, ...cash });
  expect(await settle({ idempotencyKey: 'exact', expectedCash: 50 })).toMatchObject({
    status: 'approved',
    difference: 0,
  });
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  expect(await approve()).toMatchObject({ status: 'approved', approvedBy: 'nena' });
});

test('an approval that came to nothing, because another owner had refused, has booked nothing', async () => {
  const varianceItems = [
    { type: 'customer_utang' as const, amount: 20, title: 'Rice', details: { customerId: 'ben' } },
    { type: 'expense' as const, amount: 30, title: 'Ice' },
  ];
  const { id } = await handOver({ varianceItems });
  const approved = await reviewRemittance('shop', id, { decision: 'approve_no_deduction' });
  const booked = async () => [
    (await creditService.accountOf(branch, 'ben'))?.balance,
    await expenses.count(branch),
  ];
  expect(await booked()).toEqual([20, 1]);
  const refused: Remittance = { ...approved, status: 'rejected' };
  await remittances.save([refused]);
  const kind = recordKinds().find(({ name }) => name === 'remittances');
  const hear = () => writeTogether(async (together) => kind?.options.afterJoin?.([refused], together));
  // The refusal may be the one that comes too late, as long as the cloud has not heard of it.
  await hear();
  expect(await booked()).toEqual([20, 1]);
  await writeTogether((together) => removeWaiting('remittances', [refused], together));
  // A phone that only watches leaves it to those who may, and so does who may read expenses and delete none.
  await roleManagementService.saveRolePermissions('branch_sales_manager', ['reports.view'], branch);
  for (const role of ['owner_monitor', 'branch_sales_manager'] as const) {
    await enterWorkplace({ userId: 'lito', ...branch, role });
    await hear();
    expect(await booked()).toEqual([20, 1]);
  }
  // Nor does a cashier delete an expense.
  await enterWorkplace({ userId: 'ana', ...branch, role: 'cashier' });
  await hear();
  expect(await booked()).toEqual([0, 1]);
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  for (let time = 0; time < 2; time += 1) {
    await hear();
    expect(await booked()).toEqual([0, 0]);
  }
});
