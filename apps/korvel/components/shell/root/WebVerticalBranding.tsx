import { useEffect } from 'react';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { getWebVerticalBrand } from '@/apps/korvel/services/navigation/webVerticalBrand';
import { runAfterInteractions } from '@/platform/app/background';
import { webPage } from '@/platform/page/webPage';

/** The browser's tab, bookmark and offer to install speak of the edition in use. Draws nothing. */
export function WebVerticalBranding() {
  const { vertical, loading } = useBusinessWorkspace();
  const brand = loading ? undefined : getWebVerticalBrand(vertical.id);
  useEffect(() => {
    if (!webPage || !brand) return;
    const page = webPage;
    page.setTitle(brand.name);
    page.setManifest(brand.manifest);
    // On a first visit, the tab's picture would share the line with what the screen waits for.
    return runAfterInteractions(() => page.setIcon(brand.icon192));
  }, [brand]);
  return null;
}
