import { useEffect, useState } from 'react';
import { KorvelLoadingScreen } from '@/apps/korvel/components/shell/KorvelLoadingScreen';
import { pushRoute } from '@/apps/korvel/components/shell/pushRoute';
import { replaceRoute } from '@/apps/korvel/components/shell/replaceRoute';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { decideLaunch, type LaunchDecision, loginRoute } from '@/apps/korvel/services/session/launchDecision';
import { isBusinessVertical } from '@/apps/korvel/services/workspace/businessVerticals';
import { getDedicatedBusinessModule } from '@/apps/korvel/services/workspace/deviceMode';
import { markPerf } from '@/platform/perf';
import { webPage } from '@/platform/webPage';
import { LandingScreen } from './LandingScreen';

markPerf('korvel-index:module-loaded');

type Departure = Exclude<LaunchDecision, { type: 'landing' }>;

async function leaveFor({ type, route }: Departure): Promise<void> {
  // A device with one task starts its page from scratch: nothing of the app before it may linger.
  if (type === 'device' && webPage) webPage.goTo(route);
  else await replaceRoute(route);
}

/** Every start of the business app: straight to work, or to the landing page. */
export function LaunchRouter({ installedVertical }: { installedVertical?: string }) {
  // The law firm's edition has no screens in this app.
  const installed =
    isBusinessVertical(installedVertical) && installedVertical !== 'lawfirm' ? installedVertical : undefined;
  const dedicated = getDedicatedBusinessModule() ?? installed;
  const isLanding = useLaunch(dedicated);

  return isLanding ? <Landing onPress={() => void pushRoute(loginRoute(installed))} /> : <Deciding />;
}

/** True once it is clear that the landing page stays. */
function useLaunch(dedicatedVertical: BusinessVerticalId | undefined): boolean {
  const [isLanding, setIsLanding] = useState(false);
  useEffect(() => {
    let left = false;
    decideLaunch(dedicatedVertical)
      .then((decision) => {
        if (left) return undefined;
        return decision.type === 'landing' ? setIsLanding(true) : leaveFor(decision);
      })
      .catch(() => !left && setIsLanding(true));
    return () => {
      left = true;
    };
  }, [dedicatedVertical]);
  return isLanding;
}

function Deciding() {
  useEffect(() => markPerf('launch:first-loading-render'));
  return <KorvelLoadingScreen />;
}

function Landing({ onPress }: { onPress: () => void }) {
  useEffect(() => markPerf('launch:landing-render'));
  return <LandingScreen onPress={onPress} />;
}
