import { router, useGlobalSearchParams, usePathname } from 'expo-router';
import { useEffect } from 'react';
import { KORVEL_WEB_APP_URL } from '@/apps/korvel/services/updates/addresses';
import { openLink } from '@/platform/page/links';
import { webPage } from '@/platform/page/webPage';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';

/**
 * Leads to a page that strangers open from a link. It stands beside the app: a browser loads it anew, a phone
 * opens its browser.
 */
export function OutsidePage() {
  const path = usePathname();
  const { slug: _, ...parameters } = useGlobalSearchParams<Record<string, string>>();
  const address = `${path.replace(/^\/korvel/, '')}?${new URLSearchParams(parameters)}`;
  useEffect(() => {
    if (webPage) {
      webPage.reload();
      return;
    }
    if (KORVEL_WEB_APP_URL) void openLink(`${KORVEL_WEB_APP_URL}${address}`);
    router.replace('/korvel');
  }, [address]);
  return <LoadingSpinner />;
}
