import { useEffect } from 'react';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { getWebVerticalBrand } from '@/apps/korvel/services/navigation/webVerticalBrand';
import { webPage } from '@/platform/page/webPage';

/** The browser's tab, bookmark and offer to install speak of the edition in use. Draws nothing. */
export function WebVerticalBranding() {
  const { vertical, loading } = useBusinessWorkspace();
  const brand = loading ? undefined : getWebVerticalBrand(vertical.id);
  useEffect(() => {
    if (!webPage || !brand) return;
    webPage.setTitle(brand.name);
    webPage.setIcon(brand.icon192);
    webPage.setManifest(brand.manifest);
  }, [brand]);
  return null;
}
