import { useEffect } from 'react';
import { lanRelayService } from '@/apps/korvel/services/devices/lanRelayService';
import { getDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';

interface Branch {
  businessId: string;
  branchId: string;
}

/** Hears the branch's other devices without the internet too. An ordinary device is there for the others as well, where it may. */
export function useLanRelay({ businessId, branchId }: Branch, deviceLabel: string, mayHost = false): void {
  useEffect(() => {
    getDeviceMode()
      .then((mode) =>
        lanRelayService.enable(
          { businessId, branchId, deviceLabel },
          mayHost && mode === 'auto' ? 'host' : 'client',
        ),
      )
      // The cloud brings everything as well.
      .catch(() => undefined);
  }, [businessId, branchId, deviceLabel, mayHost]);
}
