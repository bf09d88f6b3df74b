import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useKorvelAccess } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useActiveRoles } from '@/apps/korvel/components/session/useRoleRights';
import { KorvelLoadingScreen } from '@/apps/korvel/components/shell/loading/KorvelLoadingScreen';
import { dismissToRoute, replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { getBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { getKorvelLandingRoute } from '@/apps/korvel/services/session/rights/permissionTable';
import { commitSelectedBusinessBranch } from '@/apps/korvel/services/session/workplace';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { SetupPage } from './SetupPage';
import { ROLE_VIEWS, RoleCard } from './selection/RoleCard';

/** The owner's choice of the view in which this device works. The sign-in stays the owner's. */
export function RoleSelectScreen() {
  const access = useKorvelAccess();
  const { refreshWorkspace } = useBusinessWorkspace();
  const [owner, setOwner] = useState<KorvelSession | null>(null);
  const { action: opening, act } = useAction<KorvelRole>();
  const isActive = useActiveRoles(owner ?? undefined);

  const start = useEffectEvent(async (wasLeft: () => boolean) => {
    const [verified, working] = await Promise.all([
      loadVerifiedKorvelSession().catch(() => null),
      getKorvelSession().catch(() => null),
      cashierViewModeService.load(),
    ]);
    if (wasLeft()) return;
    if (!verified) return replaceRoute('/korvel/login');
    // Cashier View narrows the owner's view alone: any other would lead counter staff out of it.
    if (isOwnerHere(verified.role)) return setOwner({ ...(working ?? verified), role: 'owner' });
    await replaceRoute(getKorvelLandingRoute((working ?? verified).role));
  });

  useEffect(() => {
    let left = false;
    start(() => left);
    return () => {
      left = true;
    };
  }, []);

  if (!owner) return <KorvelLoadingScreen />;
  const { businessId, branchId, businessVertical } = owner;
  const { hasSchedules } = getBusinessVertical(businessVertical);

  async function enter(role: KorvelRole, route: string) {
    await commitSelectedBusinessBranch({ businessId, branchId, role, businessVertical }, owner);
    refreshWorkspace();
    access?.refreshAccess();
    await dismissToRoute(route);
  }

  // After a failure the view before is still the one in force, and the cards can be pressed again.
  const open = (role: KorvelRole, route: string) => act(role, () => enter(role, route).catch(() => {}));

  return (
    <SetupPage maxWidth={760}>
      <View style={atoms.gapXs}>
        <AppText variant="title" role="heading">
          Switch workspace
        </AppText>
        <AppText muted>
          Keep the owner signed in and switch this same tablet to a cashier or staff preview. You can return
          here anytime from the side menu.
        </AppText>
      </View>
      <View style={styles.notice}>
        <AppText variant="heading">Preview is safe and does not create another login</AppText>
        <AppText muted>
          An owner preview only changes what is shown on this device. A real cashier uses their own quick PIN
          on the paired cashier POS.
        </AppText>
        <KitButton
          label="Manage staff PINs"
          tone="secondary"
          compact
          disabled={opening !== null}
          onPress={() => open('owner', '/korvel/roles')}
          style={styles.tool}
        />
      </View>
      <View style={atoms.gapMd}>
        {ROLE_VIEWS.filter(({ isScheduled }) => !isScheduled || hasSchedules).map((view) => {
          const isOff = !isActive(view.role);
          return (
            <RoleCard
              key={view.role}
              view={view}
              isOff={isOff}
              opening={opening}
              onOpen={() =>
                isOff ? open('owner', '/korvel/roles') : open(view.role, getKorvelLandingRoute(view.role))
              }
            />
          );
        })}
      </View>
    </SetupPage>
  );
}

const styles = StyleSheet.create({
  notice: {
    gap: spacing.sm,
    padding: spacing.lg,
    borderRadius: radii.lg,
    backgroundColor: colors.accentSoft,
  },
  tool: { alignSelf: 'flex-start', marginTop: spacing.xs },
});
