import { openBusinessFile } from '@/apps/korvel/offline/store/businessFile';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { getDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';
import { drawAfter } from '@/platform/page/firstAnswers';
import { webPage } from '@/platform/page/webPage';
import { isFileOpenEarly } from '@/platform/storage/sqlite';
import { createRouteAccess, type RouteAccess } from './routeAccess';

/** Opens the business's file, where somebody has worked already: nothing is made for nobody. */
async function openFile() {
  if (isFileOpenEarly() || (await getKorvelSession())) await openBusinessFile();
}

/** Each page has the name of its branch in its head. */
async function readBranches() {
  const session = await getKorvelSession();
  if (session) await branchService.getCachedBranches(session.businessId);
}

let first: { path: string; access: RouteAccess } | undefined;

/** Who may see the first page. */
function decideOn(path: string): void {
  const access = createRouteAccess(path);
  first = { path, access };
  drawAfter(access.decided());
}

/**
 * Who works here, with which rights, and their records: every first page asks for these before it is drawn. The device answers
 * while the page is still busy with its frame; asked only then, it would keep a slow phone waiting once more.
 */
export function readForStart(): void {
  const reads = [
    openFile,
    getDeviceMode,
    cashierViewModeService.load,
    roleManagementService.getState,
    readBranches,
  ];
  // A failure is not told here: the screen that needs an answer asks again, and hears why there is none.
  for (const read of reads) read().catch(() => undefined);
  if (webPage) decideOn(webPage.path());
}

/** Decides on what is on screen, and has done so already for the page of the start. */
export function openRouteAccess(path: string): RouteAccess {
  const known = first?.path === path ? first.access : undefined;
  first = undefined;
  return known ?? createRouteAccess(path);
}
