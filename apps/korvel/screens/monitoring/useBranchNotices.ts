import { useEffect, useRef } from 'react';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { FeatureSnapshot } from '@/apps/korvel/services/cloud/syncRegistry';
import { noticeDomains } from '@/apps/korvel/services/notifications/noticeSources';
import type { NotificationItem } from '@/apps/korvel/services/notifications/notificationItem';
import { notificationService } from '@/apps/korvel/services/notifications/notificationService';
import { isShownBranch } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { tickOf } from './featureList';

export interface WatchedBranch {
  /** Undefined until it is known which branch is shown. */
  branch: BranchScope | undefined;
  isHere: boolean;
  /** What a branch elsewhere has told of its notices. */
  told: FeatureSnapshot | undefined;
  /** The list of them is open. */
  isOpen: boolean;
}

/** The notices of the branch that is watched, with what their reader has marked. Undefined while they are being read. */
export function useBranchNotices({
  branch,
  isHere,
  told,
  isOpen,
}: WatchedBranch): readonly NotificationItem[] | undefined {
  const role = useKorvelRole();
  const { branchId: own } = useBusinessWorkspace();
  const { value } = useLoaded({
    of: branch,
    by: { role, isHere, told: told && [told.sourceUpdatedAt, told.notices?.length] },
    domains: noticeDomains,
    load: async () => {
      if (!branch) return undefined;
      const { businessId, branchId } = branch;
      if (isHere) return notificationService.listVisible(businessId, branchId, role);
      const notices = await notificationService.listFromAfar(branch, role, told);
      const { workspaceMainVisibility: grants } = await getBusinessProfile(businessId);
      // Whom the owner doesn't show the bills of a branch reads of none here, either.
      return notices.filter(({ relatedRoute: route = '' }) =>
        isShownBranch(role, grants, own, branchId, tickOf({ route })),
      );
    },
  });

  const { businessId, branchId } = branch ?? {};
  useEffect(() => {
    if (businessId && branchId)
      void notificationService.exchangeMarks(businessId, branchId).catch(() => undefined);
  }, [businessId, branchId]);
  const shown = useRef(value);
  useEffect(() => {
    if (value) shown.current = value;
  }, [value]);
  // Elsewhere, they have no page where somebody could mark them: whoever looked at the list has read it, and nothing that only the
  // branch's own devices tell, such as a PIN that was removed.
  const isReading = isOpen && !isHere && value !== undefined;
  useEffect(() => {
    if (!isReading || !branchId) return;
    return () => void notificationService.markSeen(shown.current ?? []).catch(() => undefined);
  }, [isReading, branchId]);
  return value;
}
