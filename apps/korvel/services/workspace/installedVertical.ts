import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { editionVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { webPage } from '@/platform/page/webPage';
import { getDedicatedBusinessModule } from './deviceMode';

const REMEMBERED_KEY = 'korvel.installed.vertical';

/**
 * The vertical that this build, or this browser's web app, was installed for. A mere link installs a browser, and
 * one browser may open businesses of several kinds: there `own`, the vertical of the business at hand, is the one.
 */
export function readInstalledVertical(own?: BusinessVerticalId): BusinessVerticalId | undefined {
  const dedicated = getDedicatedBusinessModule();
  if (dedicated || !webPage) return dedicated;
  const parameters = webPage.search();
  const given = parameters.get('installedVertical') || parameters.get('expectedVertical');
  if (given) webPage.writeLocalStorage(REMEMBERED_KEY, given);
  const installed = editionVertical(given || webPage.readLocalStorage(REMEMBERED_KEY));
  return installed && (own ?? installed);
}
