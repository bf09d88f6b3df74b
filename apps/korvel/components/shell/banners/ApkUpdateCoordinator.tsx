import { useEffect } from 'react';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { startAutomaticUpdates } from '@/apps/korvel/services/updates/automaticUpdate';
import { installsPackages } from '@/platform/device/androidActivity';

/** Keeps the installed Android app up to date. A hardware store chooses the moment itself. */
export function ApkUpdateCoordinator() {
  const installs = useBusinessWorkspace().vertical.id !== 'hardware';
  useEffect(() => (installsPackages ? startAutomaticUpdates({ installs }) : undefined), [installs]);
  return null;
}
