import { useEffect } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { duvozozDashboardPreferenceService as preference } from '@/apps/korvel/services/settings/duvozozDashboardPreferenceService';

/** Whether this branch's Home leads to new papers. Undefined until it is known. */
export function usePaperShortcuts(): boolean | undefined {
  const { businessId, branchId } = useBusinessWorkspace();
  const { value, again } = useLoaded({
    of: [businessId, branchId],
    known: () => preference.peek(businessId, branchId),
    load: () => preference.get(businessId, branchId).catch(() => true),
  });
  useEffect(() => preference.subscribe(businessId, branchId, () => again()), [businessId, branchId, again]);
  return value;
}
