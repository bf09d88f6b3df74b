/*
 * Decides which part of the settings is shown: the hub with all sections, or one section with its
 * body. The kind of business and the rights of the role first narrow the sections, and the link is
 * then looked up among those that are left. An open section has the list at its side in a wide
 * window and a button back to the hub in a narrow one. Ways out of an open section go through
 * leaveForms, so that unsaved changes are dealt with before the section goes.
 */
import { router } from 'expo-router';
import ChevronLeft from 'lucide-react-native/icons/chevron-left';
import type { ComponentType } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { leaveForms } from '@/apps/korvel/components/forms/unsavedChanges';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { dismissToRoute, pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { notPermitted } from '@/apps/korvel/services/navigation/accessDecision';
import { atoms } from '@/ui/atoms';
import { GuidedArea } from '@/ui/context/GuidedArea';
import { FieldScroller } from '@/ui/forms/FieldScroller';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { breakpoints, colors, spacing } from '@/ui/tokens';
import { BackupTab } from './BackupTab';
import { BranchesTab } from './BranchesTab';
import { BusinessTab } from './BusinessTab';
import { DisplayTab } from './DisplayTab';
import { IntegrationsTab } from './IntegrationsTab';
import { PapersTab } from './papers/PapersTab';
import { ReceiptsTab } from './ReceiptsTab';
import { SecurityTab } from './SecurityTab';
import { SettingsHub } from './SettingsHub';
import { SettingsPage } from './SettingsPage';
import { SetupImportTab } from './SetupImportTab';
import { linkOfSection, type SettingsTab, sectionOfLink, sectionsOf } from './settingsSections';
import { TaxesTab } from './TaxesTab';
import { UpdatesTab } from './UpdatesTab';

export interface SettingsScreenProps {
  /** The section that a link opens. */
  initialTab?: string;
}

/**
 * As a Record over SettingsTab this does not compile while a tab lacks its body. Bodies are drawn
 * without props, so they take session and workspace from hooks, as SecurityTab does.
 */
const BODIES: Readonly<Record<SettingsTab, ComponentType>> = {
  Business: BusinessTab,
  Display: DisplayTab,
  Taxes: TaxesTab,
  Branches: BranchesTab,
  Receipts: ReceiptsTab,
  Integrations: IntegrationsTab,
  'Data Setup & Import': SetupImportTab,
  Updates: UpdatesTab,
  'Backup & Restore': BackupTab,
  Security: SecurityTab,
  Papers: PapersTab,
};

/** Every switch of the business and of this device, by what people look for. A section has a link of its own: it is there again after a reload. */
export function SettingsScreen({ initialTab }: SettingsScreenProps) {
  const { width } = useWindowDimensions();
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const session = useVerifiedKorvelSession();
  const { permissions } = useRoleRights(session?.role, session);
  // One held right out of `opens` is enough to see a section. An empty `opens` would hide it from
  // everybody, since some() is false for an empty list.
  const sections = sectionsOf(vertical.id).filter(({ opens }) =>
    opens.some((right) => permissions.includes(right)),
  );
  // Searched in the narrowed list, so a link to a section that this role may not open finds
  // nothing and ends at the hub. Looking in the full list instead would open it.
  const section = sections.find(({ tab }) => tab === sectionOfLink(initialTab, vertical.id)?.tab);

  // No section is open: the hub is shown, or the refusal when the role may open none at all.
  if (!section) {
    return (
      <KorvelShell
        title="Settings"
        subtitle="Manage your store preferences and system settings"
        fillHeight
        showHeader
        learnModuleId="settings"
      >
        <SettingsPage>
          {sections.length > 0 ? (
            <SettingsHub sections={sections} onOpen={(tab) => void pushRoute(linkOfSection(tab))} />
          ) : (
            <KitEmptyState title={notPermitted.title} subtitle={notPermitted.message} />
          )}
        </SettingsPage>
      </KorvelShell>
    );
  }

  // The capital letter matters: JSX takes a lower-case name for a built-in element. The key around
  // the body joins tab, business and branch, so a change of one of them mounts it anew and no
  // half-filled form is carried over.
  const Body = BODIES[section.tab];
  // Choosing a neighbour in the list changes the parameters of the same route and clears `add`,
  // which was meant for the section being left. Below the tablet width there is no list, and the
  // button goes back to the hub route instead.
  const hasListBeside = width >= breakpoints.tablet;
  return (
    <KorvelShell title={section.label} subtitle={section.desc} fillHeight showHeader>
      <View style={atoms.sides}>
        {hasListBeside ? (
          <FieldScroller style={styles.list} contentContainerStyle={styles.listContent}>
            <SettingsHub
              sections={sections}
              open={section.tab}
              onOpen={(tab) => leaveForms(() => router.setParams({ tab, add: undefined }))}
            />
          </FieldScroller>
        ) : null}
        <View style={atoms.fill}>
          {hasListBeside ? null : (
            <KitButton
              compact
              tone="quiet"
              label="All Settings"
              icon={<ChevronLeft size={18} color={colors.brand} />}
              onPress={() => leaveForms(() => void dismissToRoute('/korvel/settings'))}
              style={styles.back}
            />
          )}
          <GuidedArea target={`settings:${section.tab}`} style={styles.body}>
            {/* Another branch has settings of its own. */}
            <View key={`${section.tab}:${businessId}:${branchId}`} style={styles.body}>
              <Body />
            </View>
          </GuidedArea>
        </View>
      </View>
    </KorvelShell>
  );
}

/**
 * The list neither grows nor shrinks from its 276, so the open section takes up what the window
 * gains or loses. minHeight 0 lets the body be lower than its content, which then scrolls inside.
 */
const styles = StyleSheet.create({
  list: { flexGrow: 0, flexShrink: 0, width: 276 },
  listContent: { paddingVertical: spacing.xxl, paddingLeft: spacing.lg },
  back: { alignSelf: 'flex-start', marginTop: spacing.xs, marginHorizontal: spacing.xs },
  body: { flex: 1, minHeight: 0 },
});
