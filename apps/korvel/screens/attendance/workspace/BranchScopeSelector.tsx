import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import type { BranchRecord, WorkspaceVisibilityGrants } from '@/apps/korvel/offline/workspace/types';
import type { WorkspaceVisibilityDomain } from '@/apps/korvel/offline/workspace/visibilityDomains';
import { isOwnerHere, isShownBranch } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import {
  getBusinessProfile,
  refreshBusinessProfileFromCloud,
} from '@/apps/korvel/services/workspace/businessProfile';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { colors, radii, spacing } from '@/ui/tokens';

export const WORKSPACE_ALL_BRANCHES = '__workspace_all_branches__';

export interface WorkspaceBranchScopeSelectorProps {
  businessId: string;
  /** The branch of this device. */
  viewerBranchId: string;
  selectedBranchId: string;
  /** A branch is offered only when this device may see all of these of it. */
  domains: readonly WorkspaceVisibilityDomain[];
  onSelect: (branchId: string) => void;
  includeAll?: boolean;
  defaultToAll?: boolean;
  /** One line, without the note: above tabs, say. */
  isShort?: boolean;
  onVisibleBranchesChange?: (branches: BranchRecord[]) => void;
}

interface Directory {
  branches: readonly BranchRecord[];
  grants?: WorkspaceVisibilityGrants;
}

function useDirectory(businessId: string, viewerBranchId: string): Directory {
  const [directory, setDirectory] = useState<Directory>({ branches: [] });
  useEffect(() => {
    if (!businessId || !viewerBranchId) return;
    let superseded = false;
    const keep = (next: Directory) => !superseded && setDirectory(next);
    const load = async () => {
      const [branches, profile] = await Promise.all([
        branchService.listTransferBranches(businessId).catch(() => []),
        getBusinessProfile(businessId),
      ]);
      keep({ branches, grants: profile.workspaceMainVisibility });
      const [freshBranches, freshProfile] = await Promise.all([
        branchService.refreshTransferBranches(businessId).catch(() => branches),
        refreshBusinessProfileFromCloud(businessId).catch(() => profile),
      ]);
      keep({ branches: freshBranches, grants: freshProfile.workspaceMainVisibility });
    };
    void load();
    return () => {
      superseded = true;
    };
  }, [businessId, viewerBranchId]);
  return directory;
}

/** Chooses whose data a screen shows, among the branches that this device may see. Draws nothing while there is no choice. */
export function WorkspaceBranchScopeSelector({
  businessId,
  viewerBranchId,
  selectedBranchId,
  domains,
  onSelect,
  includeAll = false,
  defaultToAll = false,
  isShort = false,
  onVisibleBranchesChange,
}: WorkspaceBranchScopeSelectorProps) {
  const role = useVerifiedKorvelSession()?.role;
  const { branches, grants } = useDirectory(businessId, viewerBranchId);
  const visible = branches.filter(
    (branch) =>
      branch.status === 'active' &&
      domains.every((domain) => isShownBranch(role, grants, viewerBranchId, branch.id, domain)),
  );
  const offersAll = includeAll && visible.length > 1;
  const options = visible.map((branch) => ({
    key: branch.id,
    label: branch.branchName,
    description: branch.id === viewerBranchId ? "This device's branch" : 'Workspace Main access',
  }));
  if (offersAll) {
    const description = fillText('{count} workspace branches', { count: visible.length });
    options.unshift({ key: WORKSPACE_ALL_BRANCHES, label: 'All visible branches', description });
  }

  const visibleNames = visible.map((branch) => `${branch.id} ${branch.branchName}`).join('\n');
  const tellVisible = useEffectEvent(() => onVisibleBranchesChange?.(visible));
  // biome-ignore lint/correctness/useExhaustiveDependencies: only other branches or other names are news
  useEffect(() => tellVisible(), [visibleNames]);

  const isValid = options.some((option) => option.key === selectedBranchId);
  const startsWithAll = offersAll && defaultToAll && !selectedBranchId;
  const replacement =
    options.length === 0 || isValid ? '' : startsWithAll ? WORKSPACE_ALL_BRANCHES : viewerBranchId;
  const replaceSelection = useEffectEvent((key: string) => onSelect(key));
  useEffect(() => {
    if (replacement) replaceSelection(replacement);
  }, [replacement]);

  if (options.length < 2) return null;
  return (
    <View style={isShort ? styles.line : styles.row}>
      <View style={isShort ? undefined : styles.words}>
        <AppText style={atoms.semibold}>Viewing branch</AppText>
        {isShort || isOwnerHere(role) ? null : (
          <AppText variant="caption" muted>
            The owner chooses in Settings › Branches what a branch may see of others.
          </AppText>
        )}
      </View>
      <View style={isShort ? styles.short : undefined}>
        <AdaptiveOptionSelector
          compact
          minWidth={isShort ? 0 : 220}
          options={options}
          selectedKey={selectedBranchId || viewerBranchId}
          onSelect={onSelect}
          accessibilityLabel="Choose branch to view"
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: spacing.md,
    padding: spacing.md,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radii.md,
    backgroundColor: colors.surface,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: spacing.md, paddingTop: spacing.sm },
  short: { flex: 1, minWidth: 0, maxWidth: 360 },
  words: { flex: 1, minWidth: 220, gap: 2 },
});
