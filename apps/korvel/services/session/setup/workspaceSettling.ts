import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import {
  loadVerifiedKorvelSession,
  saveVerifiedKorvelSession,
} from '@/apps/korvel/offline/session/verifiedSession';
import type { DeviceMode, SelectedBusinessBranch } from '@/apps/korvel/offline/workspace/types';
import {
  cacheBusinessProfileIdentity,
  getBusinessProfile,
  getCachedBusinessProfile,
  refreshBusinessProfileFromCloud,
} from '@/apps/korvel/services/workspace/businessProfile';
import {
  getDeviceMode,
  getDeviceModeSync,
  isSeatDeviceMode,
} from '@/apps/korvel/services/workspace/deviceMode';
import { readInstalledVertical } from '@/apps/korvel/services/workspace/installedVertical';
import {
  getSelectedBusinessBranch,
  peekSelectedBusinessBranch,
} from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { withinTime } from '@/platform/values/withinTime';
import { listBusinessBranchOptions } from './businessBranchOptions';
import {
  pinnedSession,
  resolveWorkspace,
  type Workspace,
  type WorkspaceSources,
} from './workspaceResolution';

const FIRST_LOOK_MS = 4000;

function sourcesOf(
  mode: DeviceMode,
  session: KorvelSession | undefined,
  selected: SelectedBusinessBranch | null,
): WorkspaceSources {
  const chosen = session && selected?.userId !== session.userId ? null : selected;
  // An owner moves on by selecting; everyone else works where they signed in.
  const places = session?.role === 'owner' ? [chosen, session] : [session, chosen];
  const own = session && places.find((place) => place?.businessVertical)?.businessVertical;
  return { mode, session, selected: chosen, installed: readInstalledVertical(own) };
}

const sourcesInMemory = (session: KorvelSession | undefined): WorkspaceSources =>
  sourcesOf(getDeviceModeSync(), session, peekSelectedBusinessBranch());

/** The workspace as far as memory knows it, for the very first frame. */
export function workspaceInMemory(session: KorvelSession | undefined): Workspace {
  return resolveWorkspace(sourcesInMemory(session), getCachedBusinessProfile);
}

/** Tells the workspace from the device's stores, and once more when those had to be completed from the cloud. */
export async function settleWorkspace(
  session: KorvelSession | undefined,
  tell: (workspace: Workspace) => void,
): Promise<void> {
  const mode = await getDeviceMode();
  const sources = sourcesOf(mode, session, await getSelectedBusinessBranch());
  const { businessId } = resolveWorkspace(sources, getCachedBusinessProfile);
  const profile = await getBusinessProfile(businessId);
  const settled = resolveWorkspace(sources, () => profile);
  if (!settled.loading) return tell(settled);

  // Nothing on this device says what kind of business it is: a café must not open as a shop.
  tell(settled);
  await withinTime(refreshBusinessProfileFromCloud(businessId), FIRST_LOOK_MS, 'profile_late').catch(
    () => {},
  );
  // Another look may have been faster than this one.
  const fresh = await getBusinessProfile(businessId);
  tell({ ...resolveWorkspace(sources, () => fresh), loading: false });
}

/**
 * A device that is pinned to a branch is never asked to choose again, so it looks up the present names itself. The
 * answer is its session with them.
 */
export async function refreshPinnedNames(
  session: KorvelSession | undefined,
): Promise<KorvelSession | undefined> {
  const sources = sourcesInMemory(session);
  const pinned = pinnedSession(sources);
  if (!pinned?.businessId || !pinned.branchId) return undefined;
  const options = await listBusinessBranchOptions(pinned.role);
  const business = options.find((option) => option.businessId === pinned.businessId);
  const branch = business?.branches.find((choice) => choice.branchId === pinned.branchId);
  if (!business || !branch) return undefined;

  const { businessName } = business;
  await cacheBusinessProfileIdentity({ businessId: pinned.businessId, businessName });
  // Somebody who signed out while the cloud was asked must stay so.
  const verified = await loadVerifiedKorvelSession();
  if (verified?.userId !== pinned.userId || verified.branchId !== pinned.branchId) return undefined;
  const named: KorvelSession = {
    ...pinned,
    businessName,
    branchName: branch.branchName,
    businessVertical: branch.businessVertical ?? business.businessVertical,
  };
  const pairedDeviceMode = isSeatDeviceMode(sources.mode) ? sources.mode : undefined;
  await saveVerifiedKorvelSession(named, { pairedDeviceMode }).catch(() => {});
  return named;
}
