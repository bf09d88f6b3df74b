import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { getAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { keepPinHash } from '@/apps/korvel/offline/settings/sharedPinRecords';
import { loginActivityService } from '@/apps/korvel/services/audit/loginActivityService';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { newPin } from '@/apps/korvel/services/pins/quickPin';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { cashierSwitchService } from './cashierSwitchService';

jest.mock('@/apps/korvel/offline/employees/employeeCache');
jest.mock('@/apps/korvel/services/session/korvelSession', () => ({ getKorvelSession: jest.fn() }));

const place = { businessId: 'shop', branchId: 'main' };
const ana: Employee = {
  id: 'ana',
  ...place,
  fullName: 'Ana Cruz',
  role: 'cashier',
  appRoleEnabled: true,
  appRole: 'cashier',
  status: 'active',
  createdAt: '',
  updatedAt: '',
};
const signIn = (role: KorvelSession['role']) =>
  jest.mocked(getKorvelSession).mockResolvedValue({ userId: 'u1', email: 'u1@example.com', ...place, role });

test('lists the cashiers who work in the branch', async () => {
  const employees: Employee[] = [
    { ...ana, id: 'zoe', fullName: 'Zoe', branchId: 'other', assignedBranchIds: ['main'] },
    ana,
    { ...ana, id: 'gone', status: 'resigned' },
    { ...ana, id: 'cook', appRole: undefined },
    { ...ana, id: 'there', branchId: 'other' },
    { ...ana, id: 'no app', appRoleEnabled: false },
  ];
  jest.mocked(loadEmployeeCache).mockResolvedValue({ employees, updatedAt: '' });
  expect((await cashierSwitchService.list('shop', 'main')).map(({ id }) => id)).toEqual(['ana', 'zoe']);
});

test('a cashier with a quick PIN proves who they are before their name is printed', async () => {
  const { salt, hash } = await newPin('2468');
  await keepPinHash({ holder: 'ana', salt, hash });
  const guarded = { ...ana, pinLoginEnabled: true, localPin: salt };
  const assign = (pin: string) => cashierSwitchService.assignToPos(guarded, pin);
  await expect(assign('24')).rejects.toThrow('4–6 digit quick PIN');
  await expect(assign('1111')).rejects.toThrow('That cashier PIN is incorrect.');
  expect(await getAssignedPosCashier()).toBeNull();
  expect(await loginActivityService.list({ status: 'failed' })).toHaveLength(1);
  await assign('2468');
  expect(await getAssignedPosCashier()).toMatchObject({ employeeId: 'ana', name: 'Ana Cruz' });
});

test('only who may hire adds a cashier, under their own name', async () => {
  jest.mocked(loadEmployeeCache).mockResolvedValue({ employees: [], updatedAt: '' });
  const hire = jest.spyOn(employeeService, 'createEmployee');
  const record = jest.spyOn(mutationAuditService, 'record');
  signIn('cashier');
  const input = { ...place, fullName: ' Ana Cruz ' };
  await expect(cashierSwitchService.createCashier(input)).rejects.toThrow('role');
  expect(hire).not.toHaveBeenCalled();
  signIn('branch_sales_manager');
  const hired = await cashierSwitchService.createCashier(input);
  expect(hired).toMatchObject({ fullName: 'Ana Cruz', createdBy: 'u1' });
  const actor = { id: 'u1', email: 'u1@example.com', role: 'branch_sales_manager' };
  const event = { entityId: hired.id, actor: expect.objectContaining(actor) };
  expect(record).toHaveBeenCalledWith(expect.objectContaining(event), expect.anything());
});

test('whoever is employed already becomes a cashier, and is not paid twice', async () => {
  const hire = jest.spyOn(employeeService, 'createEmployee').mockClear();
  const change = jest.spyOn(employeeService, 'updateEmployee').mockResolvedValue(ana);
  const helper = { ...ana, id: 'jun', fullName: 'Jun Santos', appRoleEnabled: false };
  jest.mocked(loadEmployeeCache).mockResolvedValue({ employees: [helper, ana], updatedAt: '' });
  signIn('owner');
  await cashierSwitchService.createCashier({ ...place, fullName: 'jun santos ' });
  expect(await cashierSwitchService.createCashier({ ...place, fullName: 'ANA CRUZ' })).toBe(ana);
  expect(hire).not.toHaveBeenCalled();
  expect(change).toHaveBeenCalledWith('jun', expect.objectContaining({ appRole: 'cashier' }));
});
