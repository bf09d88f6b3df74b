import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { featureSnapshotBuilder } from '@/apps/korvel/services/cloud/syncRegistry';
import { saveBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { registerOwnFeatures } from './ownFeatures';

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
