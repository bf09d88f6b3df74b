import { type Href, router, useFocusEffect, useNavigation } from 'expo-router';
import { useCallback, useState } from 'react';
import { leaveForms } from '@/apps/korvel/components/forms/unsavedChanges';
import { dismissToRoute, pushRoute, replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { runKorvelTileTransition } from '@/apps/korvel/components/shell/root/tileTransition';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { getKorvelLandingRoute } from '@/apps/korvel/services/session/rights/permissionTable';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { startPerf } from '@/platform/app/perf';
import { useGuidedWalkthrough } from '@/ui/context/guidedWalkthrough';

const dashboard = '/korvel/dashboard';

/**
 * The dashboard stays under whatever is opened from it, so that "Today" finds it as it was. So does any other page that `isBelow`: somebody
 * may have begun something there.
 */
function open(from: string, to: string, isBelow: boolean): Promise<void> {
  if (cleanKorvelRoute(from) === dashboard) return pushRoute(to);
  return isBelow || cleanKorvelRoute(to) === dashboard ? dismissToRoute(to) : replaceRoute(to);
}

/** `here` is what is open, with what it was asked to show: the POS is another place than the POS with its open bills. */
export function useShellNavigation(role: KorvelRole, here: string, closeMenus: () => void) {
  const { handleRoutePress } = useGuidedWalkthrough();
  const landingRoute = getKorvelLandingRoute(role);
  const [pendingRoute, setPendingRoute] = useState<string | null>(null);
  const navigation = useNavigation();
  /** A page that was asked to show something else is another place. */
  const isBelow = (to: string) => {
    const page = navigation.getState()?.routes.findLast(({ name }) => `/korvel/${name}` === to);
    return page !== undefined && Object.values(page.params ?? {}).every((asked) => asked === undefined);
  };
  // A screen that waited under another one comes back with nothing on its way.
  useFocusEffect(useCallback(() => setPendingRoute(null), []));

  function navigateTo(to: string) {
    const stop = startPerf('menu:navigate', { from: here, to });
    if (!handleRoutePress(to)) {
      stop({ skipped: true, walkthroughBlocked: true });
      return;
    }
    closeMenus();
    if (to === here) {
      setPendingRoute(null);
      stop({ skipped: true });
      return;
    }
    leaveForms(() => {
      setPendingRoute(to);
      runKorvelTileTransition(to, () => {
        stop({ skipped: false });
        void open(here, to, isBelow(to));
      });
    });
  }

  function goBack() {
    const stop = startPerf('menu:go-back', { from: here, to: landingRoute });
    leaveForms(() => {
      setPendingRoute(landingRoute);
      runKorvelTileTransition(landingRoute, () => {
        stop();
        if (router.canGoBack()) router.back();
        else router.replace(landingRoute as Href);
      });
    });
  }

  return {
    navigateTo,
    goBack,
    landingRoute,
    canGoBack: here !== landingRoute && here !== '/korvel',
    pendingRoute,
  };
}
