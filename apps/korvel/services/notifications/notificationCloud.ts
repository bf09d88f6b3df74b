import { withScopeMark } from '@/apps/korvel/offline/notifications/notificationMarks';
import {
  type NotificationScopeState,
  notificationMarks,
} from '@/apps/korvel/offline/notifications/notificationStores';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { peekDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { openCloud } from '@/platform/cloud/openCloud';
import { readStoredAuthUserId } from '@/platform/cloud/storedAuthSession';

const asTime = (value: unknown) => (value ? new Date(String(value)).toISOString() : undefined);

const markOf = async ({ businessId, branchId }: BranchScope): Promise<NotificationScopeState | undefined> =>
  (await notificationMarks.load()).scopeStates.find(
    (mark) => mark.businessId === businessId && mark.branchId === branchId,
  );

/**
 * Shares what somebody has read or put aside in a branch with their other devices. One that was offline then
 * is heard at the next occasion: a mark only ever reaches further.
 */
export async function exchangeMarks({ businessId, branchId }: BranchScope): Promise<void> {
  if (!isCloudWorkspaceScope(businessId, branchId) || peekDeviceOnline() === false) return;
  const user = await readStoredAuthUserId();
  const cloud = user ? await openCloud() : null;
  if (!cloud) return;
  const table = cloud.from('korvel_notification_scope_states');
  const { data } = await table
    .select('read_before, dismissed_before, updated_at')
    .eq('business_id', businessId)
    .eq('branch_id', branchId)
    .maybeSingle()
    .throwOnError();
  const theirs = data && {
    businessId,
    branchId,
    updatedAt: asTime(data.updated_at) ?? '',
    readBefore: asTime(data.read_before),
    dismissedBefore: asTime(data.dismissed_before),
  };
  if (theirs) await notificationMarks.update((cache) => withScopeMark(cache, theirs));
  const mine = await markOf({ businessId, branchId });
  if (!mine || (mine.readBefore === theirs?.readBefore && mine.dismissedBefore === theirs?.dismissedBefore)) {
    return;
  }
  await cloud
    .from('korvel_notification_scope_states')
    .upsert(
      {
        auth_user_id: user,
        business_id: businessId,
        branch_id: branchId,
        read_before: mine.readBefore ?? null,
        dismissed_before: mine.dismissedBefore ?? null,
        updated_at: mine.updatedAt,
      },
      { onConflict: 'auth_user_id,business_id,branch_id' },
    )
    .throwOnError();
}
