import { type Href, router, useFocusEffect } from 'expo-router';
import { useCallback } from 'react';
import { KorvelLoadingScreen } from '@/apps/korvel/components/shell/loading/KorvelLoadingScreen';
import { loadRouteCode } from '@/platform/page/routeCode';

/** Opens another route in place of this one, with something to look at while a browser fetches its code. */
export function SendOn({ to }: { to: string }) {
  useFocusEffect(
    useCallback(() => {
      let isHere = true;
      Promise.resolve(loadRouteCode(to)).then(() => {
        if (isHere) router.replace(to as Href);
      });
      return () => {
        isHere = false;
      };
    }, [to]),
  );
  return <KorvelLoadingScreen />;
}
