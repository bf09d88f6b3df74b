/** @jest-environment ./cloud/testing/appEnvironment.ts */
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { crossDeviceMonitoringService } from '@/apps/korvel/services/cloud/monitoringService';
import { registerFeatureSnapshotBuilder } from '@/apps/korvel/services/cloud/syncRegistry';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import {
  createPasswordlessOwnerWorkspace,
  syncPendingPasswordlessOwnerWorkspace,
} from '@/apps/korvel/services/session/setup/passwordlessWorkspace';
import { featureMonitoringSnapshotService } from '@/apps/korvel/services/sync/featureMonitoringSnapshotService';
import { saveIssueReport } from '@/apps/korvel/services/sync/issueReports';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { closeSockets, type TestCloud } from '@/cloud/testing/testCloud';
import { supabase } from '@/platform/cloud/supabase';

// The app's own services against the cloud: each side alone may agree with its tests and not with the other.
declare const testCloud: TestCloud;

// The client may be missing, so the list is then empty and there is nothing to close.
afterAll(() => closeSockets(supabase ? [supabase] : []));

/**
 * Polls until read gives something truthy, so null, false and an empty count all mean "not yet".
 * There is no deadline here: a condition that never comes true ends only with the timeout of the
 * test runner. An error thrown by read ends the wait at once.
 */
async function until<T>(read: () => Promise<T | null | undefined | false>): Promise<T> {
  for (;;) {
    const found = await read();
    if (found) return found;
    await new Promise((resolve) => setTimeout(resolve, 30));
  }
}

/** An owner without an account, whose business has reached the cloud. */
async function openCafe() {
  const ids = await createPasswordlessOwnerWorkspace({
    ownerName: 'Nena Reyes',
    businessName: 'Kapihan ni Nena',
    businessType: 'cafe',
    branchName: 'Main Branch',
    location: 'Cebu',
    country: 'Philippines',
    currency: 'PHP',
    timezone: 'Asia/Manila',
  });
  // The tests below read and write rows of this business in the cloud, so the ids are handed out
  // only after the sync has answered with something truthy.
  await until(syncPendingPasswordlessOwnerWorkspace);
  return ids;
}

test('a branch is listed with its people, under the name that this device gave it', async () => {
  const { businessId, branchId } = await openCafe();
  await branchService.renameBranch(businessId, branchId, 'Colon Street');
  // Asks the cloud's own table and not the service, so the wait ends only when the new name has
  // arrived there. Zero rows or a failed query count as "not yet".
  await until(async () => {
    const rows = supabase
      ?.from('korvel_branches')
      .select()
      .eq('id', branchId)
      .eq('branch_name', 'Colon Street');
    return (await rows)?.data?.length;
  });
  // The far-off year makes this till's time easy to recognise in lastActiveAt below.
  await testCloud.sql(`insert into korvel_tills (id, business_id, branch_id, device_id, device_name, last_used_at)
    values (gen_random_uuid(), '${businessId}', '${branchId}', 'tablet', 'Tablet', '2099-01-01')`);
  expect(await branchService.listBranches(businessId)).toMatchObject([
    {
      id: branchId,
      branchName: 'Colon Street',
      activeUserCount: 1,
      lastActiveAt: expect.stringContaining('2099'),
    },
  ]);
  expect(await branchService.refreshTransferBranches(businessId)).toHaveLength(1);
});

test('an owner elsewhere sees what happens in the branch', async () => {
  const { businessId, branchId } = await openCafe();
  // A set, because one dataset may be announced more than once.
  const heard = new Set<string>();
  let status = '';
  crossDeviceMonitoringService.subscribe(
    businessId,
    branchId,
    (dataset) => heard.add(dataset),
    (now) => {
      status = now;
    },
  );
  // The sale is recorded only after the subscription is live, since a change made earlier might
  // never be announced to it.
  await until(async () => status === 'live');

  await mutationAuditService.record({
    eventType: 'sale.voided',
    module: 'POS',
    action: 'Sale voided',
    summary: 'Wrong size',
    businessId,
    branchId,
    entityType: 'transaction',
    entityId: 't1',
    actor: {},
    source: 'local_offline',
    outcome: 'success',
  });

  const row = { id: 't1', title: 'OR-1', subtitle: '', value: '₱90.00', meta: '', status: 'voided' };
  const sales = { title: 'Sales', summary: 'Of today', kpis: [], rows: [row] };
  // Registered before the service starts, so the snapshot published below has this builder for its
  // sales.
  registerFeatureSnapshotBuilder('pos', async () => sales);
  // The session may not be there at the first look, so this waits for one before starting.
  featureMonitoringSnapshotService.start(await until(getKorvelSession));
  await featureMonitoringSnapshotService.publishNow();
  featureMonitoringSnapshotService.stop();
  const seen = await featureMonitoringSnapshotService.get(businessId, branchId, true);
  expect(seen?.features.pos).toMatchObject(sales);
  // Both announcements must come, in whichever order, so neither is awaited by itself.
  await until(async () => heard.has('timeline') && heard.has('features'));
});

test('an issue report opens a support ticket', async () => {
  await openCafe();
  const problem = { title: 'The printer is silent', message: 'Nothing printed', sanitizedError: 'timeout' };
  const report = await saveIssueReport({ kind: 'HARDWARE_ISSUE', ...problem });
  expect(report.status).toBe('synced');
});
