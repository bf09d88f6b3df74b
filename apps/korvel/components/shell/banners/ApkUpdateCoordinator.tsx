import { useEffect } from 'react';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { startAutomaticUpdates } from '@/apps/korvel/services/updates/automaticUpdate';
import { installsPackages } from '@/platform/app/androidActivity';

/** Keeps the installed Android app up to date, where the shop doesn't choose the moment itself. */
export function ApkUpdateCoordinator() {
  const installs = !useBusinessWorkspace().vertical.updatesByHand;
  useEffect(() => (installsPackages ? startAutomaticUpdates({ installs }) : undefined), [installs]);
  return null;
}
