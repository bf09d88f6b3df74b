import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type {
  BusinessProfile,
  BusinessVerticalId,
  DeviceMode,
  SelectedBusinessBranch,
} from '@/apps/korvel/offline/workspace/types';
import { getBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { nameOfShop } from '@/apps/korvel/services/workspace/businessProfile';
import { isSeatDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';

/** The business and branch in which a screen works. */
export interface Workspace {
  businessId: string;
  branchId: string;
  /** As customers know this branch. */
  businessName: string;
  vertical: Edition;
  /** No vertical is known yet: write nothing under the one given here. */
  loading: boolean;
}

export interface WorkspaceSources {
  mode: DeviceMode;
  session?: KorvelSession;
  /** The vertical that this build or web app was installed for. */
  installed?: BusinessVerticalId;
  selected: SelectedBusinessBranch | null;
}

const isNamed = (name: string | undefined): name is string =>
  !['', 'korvel', 'your business'].includes(name?.trim().toLowerCase() ?? '');

/**
 * A seat works where it is paired, and so does the staff of an edition that was installed for one vertical.
 * Everyone else works where they chose to.
 */
export function pinnedSession({ mode, session, installed }: WorkspaceSources): KorvelSession | undefined {
  return isSeatDeviceMode(mode) || (installed && session?.role !== 'owner') ? session : undefined;
}

export function resolveWorkspace(
  sources: WorkspaceSources,
  profileOf: (businessId: string) => BusinessProfile | undefined,
): Workspace {
  const { mode, session, installed, selected } = sources;
  const places = [pinnedSession(sources), selected, session];
  const businessId = places.find((place) => place?.businessId)?.businessId ?? 'local-business';
  const branchId = places.find((place) => place?.branchId)?.branchId ?? 'main-branch';
  const profile = profileOf(businessId);
  const vertical =
    (isSeatDeviceMode(mode) && session?.businessVertical) ||
    installed ||
    selected?.businessVertical ||
    session?.businessVertical ||
    profile?.businessType;
  // A profile hears of a new name from every device; the session keeps the one of its sign-in.
  const names = [
    profile && nameOfShop(profile, branchId),
    session?.businessId === businessId ? session.businessName : undefined,
  ];
  return {
    businessId,
    branchId,
    businessName: names.find(isNamed) ?? (profile ? 'Korvel' : 'Your Business'),
    vertical: getBusinessVertical(vertical),
    loading: !vertical,
  };
}

export function isSameWorkspace(a: Workspace, b: Workspace): boolean {
  return (
    a.businessId === b.businessId &&
    a.branchId === b.branchId &&
    a.businessName === b.businessName &&
    a.vertical.id === b.vertical.id &&
    a.loading === b.loading
  );
}
