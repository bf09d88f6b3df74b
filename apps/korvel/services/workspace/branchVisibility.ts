/*
 * Decides whether somebody in one branch may see a page's data from another. The route gives a
 * domain, the business's profile holds the grants, and one shared check compares them. There is a
 * version that reads the profile and one for callers that cannot wait.
 */
import type { WorkspaceVisibilityGrants } from '@/apps/korvel/offline/workspace/types';
import type { WorkspaceVisibilityDomain } from '@/apps/korvel/offline/workspace/visibilityDomains';
import { declaredPage } from '@/apps/korvel/services/shell/declaredPages';
import { getBusinessProfile, getCachedBusinessProfile } from './businessProfile';

function workspaceDomainForRoute(route: string): WorkspaceVisibilityDomain | undefined {
  // The query is cut off first, so '/x?tab=1' is looked up as '/x'.
  const [path = ''] = route.split('?');
  return declaredPage(path)?.shares;
}

export function canViewWorkspaceBranchDomain(
  grants: WorkspaceVisibilityGrants | null | undefined,
  viewerBranchId: string,
  sourceBranchId: string,
  domain: string,
): boolean {
  // Grants go one way: viewer first, then source, then domain. A grant from A to B says nothing
  // about B to A, and a gap at any level means no.
  return viewerBranchId === sourceBranchId || grants?.[viewerBranchId]?.[sourceBranchId]?.[domain] === true;
}

export interface BranchRouteView {
  businessId: string;
  viewerBranchId: string;
  sourceBranchId: string;
  route: string;
}

export async function canViewWorkspaceBranchRoute(view: BranchRouteView): Promise<boolean> {
  const { businessId, viewerBranchId, sourceBranchId, route } = view;
  const domain = workspaceDomainForRoute(route);
  // Both cases need no grant, so they are answered without reading the profile.
  if (!domain || viewerBranchId === sourceBranchId) return true;
  const { workspaceMainVisibility } = await getBusinessProfile(businessId);
  return canViewWorkspaceBranchDomain(workspaceMainVisibility, viewerBranchId, sourceBranchId, domain);
}

/** The same from memory alone: false while the business's profile has not been read. */
export function canViewCachedWorkspaceBranchRoute(view: BranchRouteView): boolean {
  const { businessId, viewerBranchId, sourceBranchId, route } = view;
  const domain = workspaceDomainForRoute(route);
  if (!domain) return true;
  const grants = getCachedBusinessProfile(businessId)?.workspaceMainVisibility;
  return canViewWorkspaceBranchDomain(grants, viewerBranchId, sourceBranchId, domain);
}
