import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { SearchField } from '@/apps/korvel/components/lists/SearchField';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { ROLE_LABELS } from '@/apps/korvel/offline/session/roleLabels';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { GuidedArea } from '@/ui/context/GuidedArea';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { breakpoints, spacing } from '@/ui/tokens';
import { RoleList } from './RoleList';
import { RoleMatrix } from './RoleMatrix';
import { ROLE_CATALOGUE } from './roleTexts';

export interface RoleRightsProps {
  session: KorvelSession;
  isOwner: boolean;
  /** The role of the employee whom a link names. */
  role?: KorvelRole;
}

/**
 * Shows what each role may do in this branch. A change holds at once, and on every device of the role within
 * seconds.
 */
export function RoleRights({ session, isOwner, role: given }: RoleRightsProps) {
  const say = useVisibleText();
  const isWide = useWindowDimensions().width >= breakpoints.mobile;
  const [query, setQuery] = useState('');
  const [chosen, setChosen] = useState(given);
  const selected = chosen ?? (isWide ? 'cashier' : undefined);
  const entry = ROLE_CATALOGUE.find(({ role }) => role === selected);
  // Asks the cloud for what was changed elsewhere: the answer reaches every reader of the rights by itself.
  useLoaded({
    of: [session.businessId, session.branchId],
    load: () => roleManagementService.getEffectiveAccess(session.role, session),
  });
  const { value: branches = [] } = useLoaded({
    of: session.businessId,
    load: () => branchService.getCachedBranches(session.businessId),
  });
  const here = branches.find(({ id }) => id === session.branchId);
  const title = selected && fillText('{role} permissions', { role: say(ROLE_LABELS[selected]) });
  const matrix = entry ? (
    <View style={atoms.gapMd}>
      {here && branches.length > 1 ? (
        <AppText>
          {fillText('This holds in {branch} alone. Switch to another branch to set what holds there.', {
            branch: here.branchName,
          })}
        </AppText>
      ) : null}
      <RoleMatrix key={selected} entry={entry} session={session} isOwner={isOwner} />
    </View>
  ) : null;
  return (
    <View style={styles.panes}>
      <GuidedArea target="roles:list" style={styles.list}>
        <SearchField placeholder="Search roles..." value={query} onChange={setQuery} />
        <RoleList session={session} query={query} selected={selected} onSelect={setChosen} />
      </GuidedArea>
      {matrix && isWide ? (
        <View style={styles.matrix}>
          <KitSectionCard title={title}>{matrix}</KitSectionCard>
        </View>
      ) : null}
      {matrix && title && !isWide ? (
        <KeyboardSafeFormModal
          visible
          title={title}
          preferredHeight="content"
          onClose={() => setChosen(undefined)}
        >
          {matrix}
        </KeyboardSafeFormModal>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  panes: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', gap: spacing.md },
  list: { flexGrow: 1, flexBasis: 340, gap: spacing.md },
  matrix: { flexGrow: 2, flexBasis: 460 },
});
