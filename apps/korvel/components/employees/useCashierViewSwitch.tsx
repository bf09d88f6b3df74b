import { router, usePathname } from 'expo-router';
import { type ReactNode, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { ForgottenPinForm } from '@/apps/korvel/components/settings/ForgottenPinForm';
import { OwnerPinForm } from '@/apps/korvel/components/settings/OwnerPinForm';
import { OwnerPinPrompt } from '@/apps/korvel/components/settings/OwnerPinPrompt';
import { logOutForNext } from '@/apps/korvel/components/shell/menu/leaveWorkspace';
import { setAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import { ownsBusiness } from '@/apps/korvel/offline/session/roles';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/navigation/routeRights';
import { offerRecoveryCode } from '@/apps/korvel/services/session/login/offerRecoveryCode';
import { listQuickPinStaff } from '@/apps/korvel/services/session/login/quickPinLogin';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { derivePermissionsFromPolicy } from '@/apps/korvel/services/session/rights/cashierViewPolicy';
import { hasVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { useCashierViewMode } from './useCashierViewMode';
import { switchCovered } from './ViewTransitionFade';

type Way = 'enter' | 'exit';

const told = {
  enter: {
    eventType: 'security.cashier_view_entered',
    action: 'Switched to Cashier View',
    summary: 'Owner switched this device into Cashier View',
  },
  exit: {
    eventType: 'security.cashier_view_exited',
    action: 'Returned to Owner View',
    summary: 'Owner returned this device to Owner View',
  },
};

export interface CashierViewSwitch {
  /** Only the owner's own device has two views. */
  isOwnerDevice: boolean;
  active: boolean;
  begin: () => void;
  /** From the right PIN until the other view stands, and the rest is done. */
  isChanging: boolean;
  /** Gives the till away, and once nobody sees the owner's screens, does the rest. */
  handOver: (rest: () => Promise<unknown>) => void;
  /** Belongs among the content. */
  prompt: ReactNode;
}

/**
 * Turns this device from the owner's view to the cashiers' and back, each time with the owner's PIN. `onSwitched` is called while
 * nobody sees the screen.
 */
export function useCashierViewSwitch(onSwitched?: () => void): CashierViewSwitch {
  const role = useKorvelRole();
  const session = useVerifiedKorvelSession();
  const path = usePathname();
  const say = useVisibleText();
  const { active } = useCashierViewMode();
  const [way, setWay] = useState<Way>();
  const [isChanging, setChanging] = useState(false);
  const rest = useRef<() => Promise<unknown>>(undefined);
  const [isSetting, setSetting] = useState(false);
  const [isForgotten, setForgotten] = useState(false);
  const [hasStaff, setHasStaff] = useState(false);
  const { act } = useAction<Way>();

  async function change(to: Way) {
    setWay(undefined);
    setChanging(true);
    await switchCovered(async () => {
      await changeTo(to);
      onSwitched?.();
      await rest.current?.();
    }).finally(() => setChanging(false));
  }

  async function changeTo(to: Way) {
    const place = session && { businessId: session.businessId, branchId: session.branchId };
    if (session && place) {
      const { userId, email, firstName } = session;
      // First, so that the till never changes hands without a trace.
      await mutationAuditService.record({
        ...told[to],
        ...place,
        module: 'Security',
        entityType: 'cashier_view',
        entityId: userId,
        relatedRoute: '/korvel/dashboard',
        actor: { id: userId, email, name: firstName },
        source: 'local_offline',
        priority: 'critical',
      });
    }
    const state =
      to === 'enter' ? await cashierViewModeService.enter(place) : await cashierViewModeService.exit();
    // Somebody who has the owner's PIN has the till back.
    if (to === 'exit') await setAssignedPosCashier(null).catch(() => undefined);
    const isOpen = isRouteAllowedForPermissions(path, derivePermissionsFromPolicy(state.policy));
    if (to === 'enter' && !isOpen) router.replace('/korvel/dashboard');
  }

  const begin = (then?: () => Promise<unknown>) =>
    act(active ? 'exit' : 'enter', async () => {
      rest.current = then;
      const to = active ? 'exit' : 'enter';
      const place = to === 'exit' ? cashierViewModeService.getStateSync().enteredIn : undefined;
      setHasStaff(to === 'enter' && (await listQuickPinStaff().catch(() => [])).length > 0);
      if (await hasVoidPin(place)) setWay(to);
      // The PIN stays behind when a business moves to another device: there is none that could lead back.
      else if (to === 'exit') await change('exit');
      else setSetting(true);
    });

  /** In Cashier View the owner stays signed in, and all that they may read stays on the device. */
  function logOutInstead() {
    setWay(undefined);
    void logOutForNext();
  }

  // Without a PIN there would be no way back that cashiers don't have.
  const prompt = isSetting ? (
    <OwnerPinForm
      onClose={() => setSetting(false)}
      onSaved={() => {
        setSetting(false);
        void change('enter');
      }}
    />
  ) : isForgotten ? (
    <ForgottenPinForm
      onClose={() => setForgotten(false)}
      onProved={() => {
        setForgotten(false);
        void change('exit');
      }}
    />
  ) : way ? (
    <OwnerPinPrompt
      title="Owner PIN"
      text={say(
        way === 'enter'
          ? 'Enter the Owner PIN to switch this device into Cashier View.'
          : 'Enter the Owner PIN to return to full Owner View.',
      )}
      verify={async (pin) => {
        const place = way === 'exit' ? cashierViewModeService.getStateSync().enteredIn : undefined;
        return (await verifyVoidPin(pin, place)).authorized;
      }}
      onAuthorized={async () => {
        await change(way);
        if (way === 'exit') await offerRecoveryCode().catch(() => undefined);
      }}
      onCancel={() => setWay(undefined)}
    >
      {hasStaff ? (
        <View style={styles.instead}>
          <AppText muted variant="caption" style={atoms.centered}>
            For a whole shift, log out instead: staff enter with their own PIN.
          </AppText>
          <KitButton compact tone="secondary" label="Log out instead" onPress={logOutInstead} />
        </View>
      ) : null}
      {way === 'exit' ? (
        <KitButton
          compact
          tone="quiet"
          label="Forgotten the PIN?"
          onPress={() => {
            setWay(undefined);
            setForgotten(true);
          }}
        />
      ) : null}
    </OwnerPinPrompt>
  ) : null;
  return {
    isOwnerDevice: ownsBusiness(role) || active,
    active,
    begin: () => void begin(),
    isChanging,
    handOver: (then) => void begin(then),
    prompt,
  };
}

const styles = StyleSheet.create({
  instead: { alignItems: 'center', gap: spacing.sm },
});
