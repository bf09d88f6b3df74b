import type { ModuleSyncAdapter, ModuleSyncScope } from '@/apps/korvel/services/cloud/pullTypes';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { refreshBusinessProfileFromCloud } from '@/apps/korvel/services/workspace/businessProfile';
import { forgetResetChecks } from './resetEpoch';

async function refreshWorkspace({ businessId }: ModuleSyncScope) {
  await refreshBusinessProfileFromCloud(businessId);
  await branchService.listBranches(businessId);
  // A branch's row also changes when the branch is reset, which the push looks after.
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
