import { registerFeatureSnapshotBuilder } from '@/apps/korvel/services/cloud/syncRegistry';

registerFeatureSnapshotBuilder(
  'notifications',
  async (branch) => {
    // Notices bring every domain that gives any: a till needs none of them to start.
    const { branchNotices } = await import('./branchNoticesFeature');
    return branchNotices(branch);
  },
  ['workspace', 'sales'],
);
