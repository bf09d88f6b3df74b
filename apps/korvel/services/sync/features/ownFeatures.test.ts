import type { StaffRecord } from '@/apps/korvel/offline/employees/records';
import { staffRecords } from '@/apps/korvel/offline/employees/staffRecords';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { featureSnapshotBuilder } from '@/apps/korvel/services/cloud/syncRegistry';
import { saveBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { registerOwnFeatures } from './ownFeatures';
import { registerShopFeatures } from './shopFeatures';

test('the owner sees what was done in the branch and how the business is set', async () => {
  registerOwnFeatures();
  const scope = { businessId: 'shop', branchId: 'main' };
  const build = (feature: 'timeline' | 'settings') => featureSnapshotBuilder(feature)?.(scope);
  expect(await build('timeline')).toBeNull();
  await mutationAuditService.record({
    ...scope,
    eventType: 'role.changed',
    module: 'Roles',
    action: 'change',
    summary: 'Ben may void sales',
    entityType: 'role',
    entityId: 'cashier',
    relatedRoute: '/korvel/roles',
    source: 'local_offline',
    actor: { name: 'Ana' },
    outcome: 'failed',
  });
  await saveBusinessProfile({ businessId: 'shop', taxEnabled: true, taxRate: 12 });
  expect(await build('timeline')).toMatchObject({
    kpis: [{ label: 'Failed', value: '1' }],
    rows: [{ title: 'Ben may void sales', subtitle: 'Roles', value: 'Ana', status: 'failed' }],
  });
  expect((await build('settings'))?.kpis.map(({ value }) => value)).toEqual(['12%', 'Off']);
});

test('who has no payslip yet is told with what was agreed, and who has left with nothing', async () => {
  registerShopFeatures();
  const scope = { businessId: 'shop', branchId: 'main' };
  const person = { ...scope, role: 'cashier', createdAt: '2026-01-01T00:00:00Z', updatedAt: '' };
  await staffRecords.save([
    { ...person, id: 'ana', fullName: 'Ana', status: 'active', salaryAmount: 9000, allowanceAmount: 500 },
    { ...person, id: 'ben', fullName: 'Ben', status: 'resigned', salaryAmount: 8000 },
  ] as unknown as StaffRecord[]);
  expect(await featureSnapshotBuilder('payroll')?.(scope)).toMatchObject({
    rows: [{ id: 'ana', value: '₱9,500.00', status: 'forecast' }],
  });
});
