import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { webPage } from '@/platform/page/webPage';

/**
 * Starts the page from scratch: nothing of whoever was here before may linger. The link of the code has done its work, and would
 * say that it waits for another phone.
 */
export async function openConnected(route: string): Promise<void> {
  if (webPage) webPage.startAt(route);
  else await replaceRoute(route);
}
