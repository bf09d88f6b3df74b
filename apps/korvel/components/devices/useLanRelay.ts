import { useEffect } from 'react';
import { getDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';

interface Branch {
  businessId: string;
  branchId: string;
}

interface LanRelayOptions {
  /** An ordinary device is there for the others as well. */
  mayHost?: boolean;
  /** Goes on where this device has spoken with the others before, and else leaves it to the till. */
  onlyAgain?: boolean;
}

/** Hears the branch's other devices without the internet too. */
export function useLanRelay(
  { businessId, branchId }: Branch,
  deviceLabel: string,
  { mayHost = false, onlyAgain = false }: LanRelayOptions = {},
): void {
  useEffect(() => {
    const enable = async () => {
      // Screens that the app opens with have more to show first.
      const { lanRelayService } = await import('@/apps/korvel/services/devices/lanRelayService');
      const role = mayHost && (await getDeviceMode()) === 'auto' ? 'host' : 'client';
      const scope = { businessId, branchId, deviceLabel };
      await (onlyAgain ? lanRelayService.enableAgain(scope, role) : lanRelayService.enable(scope, role));
    };
    // The cloud brings everything as well.
    enable().catch(() => undefined);
  }, [businessId, branchId, deviceLabel, mayHost, onlyAgain]);
}
