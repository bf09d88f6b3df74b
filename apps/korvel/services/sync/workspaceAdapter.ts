import type { ModuleSyncAdapter, ModuleSyncScope } from '@/apps/korvel/services/cloud/pullTypes';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import { posUnitService } from '@/apps/korvel/services/devices/posUnitService';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { refreshBusinessProfileFromCloud } from '@/apps/korvel/services/workspace/businessProfile';
import { forgetResetChecks } from './resetEpoch';

async function refreshWorkspace({ businessId, branchId }: ModuleSyncScope) {
  await refreshBusinessProfileFromCloud(businessId);
  await branchService.listBranches(businessId);
  await posUnitService.refreshNames({ businessId, branchId });
  // A branch's row also changes when one of its counters is named, and when it is reset, which the push looks after.
  forgetResetChecks();
  requestOperationalSync('workspace');
}

/** The business's settings and its branches. They are merged field by field, so their services read them whole. */
export const workspaceAdapter: ModuleSyncAdapter = {
  dataset: 'workspace',
  handledTables: ['korvel_businesses', 'korvel_branches'],
  domains: ['workspace'],
  bootstrapsFirst: true,
  bootstrap: refreshWorkspace,
  applyChanges: refreshWorkspace,
};
