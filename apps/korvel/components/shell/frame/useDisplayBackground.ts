import { useEffect, useState } from 'react';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { DisplayBackgroundOption } from '@/apps/korvel/services/settings/displayBackgrounds';
import {
  displayPreferenceService,
  getDisplayBackground,
} from '@/apps/korvel/services/settings/displayPreferenceService';

/** The background that the branch has chosen, from memory at first. */
export function useDisplayBackground(): DisplayBackgroundOption {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const [, setRevision] = useState(0);
  useEffect(() => {
    let shown = true;
    const drawAgain = () => shown && setRevision((revision) => revision + 1);
    displayPreferenceService.get(businessId, branchId, vertical.id).then(drawAgain, () => undefined);
    const unsubscribe = displayPreferenceService.subscribe(drawAgain);
    return () => {
      shown = false;
      unsubscribe();
    };
  }, [businessId, branchId, vertical.id]);
  return getDisplayBackground(displayPreferenceService.peek(businessId, branchId, vertical.id));
}
