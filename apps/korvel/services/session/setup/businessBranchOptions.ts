import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import { ownFilesOf } from '@/apps/korvel/offline/employees/employeeRules';
import { isBusinessWide, type KorvelRole } from '@/apps/korvel/offline/session/roles';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type {
  BusinessBranchChoice,
  BusinessBranchOption,
  OwnerBusinessRecord,
} from '@/apps/korvel/offline/workspace/types';
import { normalizeBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { getCurrentAuthSession } from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import { listOwnerBusinesses } from '@/apps/korvel/services/workspace/ownerBusinesses';
import { openCloud } from '@/platform/cloud/openCloud';
import { readStoredAuthSession } from '@/platform/cloud/storedAuthSession';
import { withinTime } from '@/platform/values/withinTime';

const CLOUD_WAIT_MS = 3000;

export function branchNameFromId(branchId: string): string {
  if (branchId === 'main-branch') return 'Main Branch';
  const words = branchId.split(/[-_]/).filter(Boolean);
  return words.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join(' ');
}

function optionOfRecord(record: OwnerBusinessRecord, role: KorvelRole): BusinessBranchOption {
  const businessVertical = record.businessType;
  const branch = { branchId: record.defaultBranchId, branchName: record.defaultBranchName };
  return {
    businessId: record.businessId,
    businessName: record.businessName,
    businessVertical,
    businessSlug: record.businessSlug,
    branches: [{ ...branch, assignedRoles: [role], businessVertical }],
  };
}

function optionOfSession(session: KorvelSession, role: KorvelRole): BusinessBranchOption {
  const businessVertical = normalizeBusinessVertical(session.businessVertical);
  const branchName = session.branchName?.trim() || branchNameFromId(session.branchId);
  return {
    businessId: session.businessId,
    businessName: session.businessName?.trim() || 'Your Business',
    businessVertical,
    branches: [{ branchId: session.branchId, branchName, assignedRoles: [role], businessVertical }],
  };
}

const fallbackOption = (role: KorvelRole): BusinessBranchOption => ({
  businessId: 'local-business',
  businessName: 'Korvel',
  businessVertical: 'retail',
  branches: [{ branchId: 'main-branch', branchName: 'Main Branch', assignedRoles: [role] }],
});

/**
 * Whether somebody sees a business: their own, and not those that somebody else set up on the same device.
 */
function isOpenTo(session: KorvelSession, record: OwnerBusinessRecord): boolean {
  if (record.businessId === session.businessId) return true;
  const sameEmail = record.ownerEmail !== '' && record.ownerEmail === session.email?.toLowerCase();
  return session.role === 'owner' && (record.ownerUserId === session.userId || sameEmail);
}

async function deviceOptions(
  role: KorvelRole,
  session: KorvelSession | null,
): Promise<BusinessBranchOption[]> {
  const records = await listOwnerBusinesses();
  const open = session ? records.filter((record) => isOpenTo(session, record)) : records;
  return open.map((record) => optionOfRecord(record, role));
}

interface MembershipRow {
  business_id: string;
  branch_id: string | null;
  role_id: KorvelRole;
}
interface BusinessRow {
  id: string;
  business_name: string | null;
  business_vertical: string | null;
}
interface BranchRow {
  id: string;
  business_id: string;
  branch_name: string | null;
  business_vertical: string | null;
  status: string;
}

const leadsAll = ({ role_id }: MembershipRow): boolean => isBusinessWide(role_id);

function cloudBranches(
  business: BusinessRow,
  rows: readonly BranchRow[],
  memberships: readonly MembershipRow[],
  role: KorvelRole,
): BusinessBranchChoice[] {
  const seesAll = (role === 'owner' || role === 'owner_monitor') && memberships.some(leadsAll);
  const assignedRoles = [...new Set(memberships.map((membership) => membership.role_id))];
  return rows.flatMap((row) => {
    if (row.business_id !== business.id) return [];
    const here = memberships.filter((membership) => membership.branch_id === row.id);
    if (!seesAll && here.length === 0) return [];
    const held = here.length > 0 ? here : memberships.filter(leadsAll);
    return {
      branchId: row.id,
      branchName: row.branch_name || branchNameFromId(row.id),
      assignedRoles,
      heldRoles: [...new Set(held.map((membership) => membership.role_id))],
      businessVertical: normalizeBusinessVertical(row.business_vertical || business.business_vertical),
      ...(row.status === 'archived' && { isClosed: true }),
    };
  });
}

/** Every failure means fewer options, never an error. */
async function cloudOptions(role: KorvelRole, withClosed: boolean): Promise<BusinessBranchOption[]> {
  const user = (await getCurrentAuthSession())?.user;
  const cloud = user && (await openCloud());
  if (!cloud) return [];
  const { data: memberships } = await cloud
    .from('korvel_users')
    .select('business_id, branch_id, role_id')
    .eq('auth_user_id', user.id)
    .eq('status', 'active')
    .returns<MembershipRow[]>();
  const businessIds = [...new Set(memberships?.map((row) => row.business_id).filter(Boolean))];
  if (!memberships || businessIds.length === 0) return [];

  const [businesses, branches] = await Promise.all([
    cloud
      .from('korvel_businesses')
      .select('id, business_name, business_vertical')
      .in('id', businessIds)
      .eq('status', 'active')
      .returns<BusinessRow[]>(),
    cloud
      .from('korvel_branches')
      .select('id, business_id, branch_name, business_vertical, is_primary, status')
      .in('business_id', businessIds)
      .in('status', withClosed ? ['active', 'archived'] : ['active'])
      .returns<BranchRow[]>(),
  ]);
  const branchRows = branches.data;
  if (!businesses.data || !branchRows) return [];
  return businesses.data
    .map((business) => {
      const own = memberships.filter((membership) => membership.business_id === business.id);
      return {
        businessId: business.id,
        businessName: business.business_name || 'Your Business',
        businessVertical: normalizeBusinessVertical(business.business_vertical),
        // Branches that do business come first.
        branches: cloudBranches(business, branchRows, own, role).sort(
          (a, b) => Number(a.isClosed ?? false) - Number(b.isClosed ?? false),
        ),
      };
    })
    .filter((option) => option.branches.length > 0);
}

/** The one branch that a paired cashier device belongs to. */
async function pairedBranch(): Promise<BranchScope | null> {
  const cloud = await openCloud();
  if (!cloud) return null;
  const { data } = await cloud.rpc('ortano_get_cashier_device_scope', {
    p_device_id: await getOrCreateDeviceId(),
  });
  const scope = Array.isArray(data) ? data[0] : data;
  if (scope?.paired !== true || !scope.business_id || !scope.branch_id) return null;
  return { businessId: scope.business_id, branchId: scope.branch_id };
}

/** The branches that the cashier's employee records name; null without such a record. */
async function employedBranches(options: readonly BusinessBranchOption[]) {
  const user = (await readStoredAuthSession().catch(() => null))?.user;
  const { employees } = await loadEmployeeCache();
  const records = ownFilesOf({ userId: user?.id ?? '', email: user?.email }, employees).filter(
    ({ role, status }) => role === 'cashier' && status !== 'inactive' && status !== 'suspended',
  );
  if (records.length === 0) return null;
  return options
    .map((option) => {
      const assigned = records
        .filter((record) => record.businessId === option.businessId)
        .flatMap((record) => (record.assignedBranchIds?.length ? record.assignedBranchIds : record.branchId));
      const named = [...new Set(assigned.filter((id): id is string => Boolean(id)))];
      const branchIds = named.length > 0 ? named : option.branches.map((branch) => branch.branchId);
      const branches = branchIds.map((branchId) => {
        const known = option.branches.find((branch) => branch.branchId === branchId);
        return {
          ...known,
          branchId,
          branchName: known?.branchName || branchNameFromId(branchId),
          assignedRoles: ['cashier'],
          heldRoles: known?.heldRoles ?? ['cashier'],
        };
      });
      return { ...option, branches };
    })
    .filter((option) => option.branches.length > 0);
}

async function cashierOptions(
  options: BusinessBranchOption[],
  paired: Awaited<ReturnType<typeof pairedBranch>>,
): Promise<BusinessBranchOption[]> {
  if (!paired) return (await employedBranches(options).catch(() => null)) ?? options;
  return options.flatMap((option) => {
    const branch = option.branches.find(({ branchId }) => branchId === paired.branchId);
    if (option.businessId !== paired.businessId || !branch) return [];
    const businessVertical = branch.businessVertical ?? option.businessVertical;
    return { ...option, branches: [{ ...branch, businessVertical }] };
  });
}

/**
 * Lists what a user in this role may open, from this device and the cloud. People who settle what is left
 * also open branches that are closed.
 */
export async function listBusinessBranchOptions(
  role: KorvelRole,
  { withClosed = false } = {},
): Promise<BusinessBranchOption[]> {
  const [session, cloud, paired] = await Promise.all([
    loadVerifiedKorvelSession().catch(() => null),
    withinTime(cloudOptions(role, withClosed), CLOUD_WAIT_MS, 'cloud_options_late').catch(() => []),
    role === 'cashier'
      ? withinTime(pairedBranch(), CLOUD_WAIT_MS, 'paired_branch_late').catch(() => null)
      : null,
  ]);
  const known = new Set(cloud.map((option) => option.businessId));
  const local = (await deviceOptions(role, session)).filter((option) => !known.has(option.businessId));
  const merged = [...cloud, ...local];
  if (merged.length === 0) merged.push(session ? optionOfSession(session, role) : fallbackOption(role));
  return role === 'cashier' ? cashierOptions(merged, paired) : merged;
}

/** The same from this device alone. */
export async function listCachedBusinessBranchOptions(role: KorvelRole): Promise<BusinessBranchOption[]> {
  const session = await loadVerifiedKorvelSession().catch(() => null);
  const options = await deviceOptions(role, session);
  return options.length === 0 && session ? [optionOfSession(session, role)] : options;
}
