import { useEffect, useState } from 'react';
import { KorvelLoadingScreen } from '@/apps/korvel/components/shell/loading/KorvelLoadingScreen';
import { pushRoute, replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { editionVertical } from '@/apps/korvel/services/editions/businessVerticals';
import {
  decideLaunch,
  type LaunchDecision,
  loginRoute,
} from '@/apps/korvel/services/navigation/launchDecision';
import { getDedicatedBusinessModule } from '@/apps/korvel/services/workspace/deviceMode';
import { markPerf } from '@/platform/app/perf';
import { webPage } from '@/platform/page/webPage';
import { LandingScreen } from './LandingScreen';
import { UnreadableDevice } from './UnreadableDevice';

markPerf('korvel-index:module-loaded');

/** The decisions that leave somebody on the start page; all others lead somewhere else. */
type Stay = Extract<LaunchDecision, { type: 'landing' | 'unreadable' }>;
type Departure = Exclude<LaunchDecision, Stay>;

async function leaveFor({ type, route }: Departure): Promise<void> {
  // A device with one task starts its page from scratch: nothing of the app before it may linger.
  if (type === 'device' && webPage) webPage.goTo(route);
  else await replaceRoute(route);
}

/** Every start of the business app: straight to work, or to the landing page. */
export function LaunchRouter({ installedVertical }: { installedVertical?: string }) {
  const installed = editionVertical(installedVertical);
  const dedicated = getDedicatedBusinessModule() ?? installed;
  const { stay, retry } = useLaunch(dedicated);
  const logIn = () => void pushRoute(loginRoute(installed));

  if (!stay) return <Deciding />;
  if (stay.type === 'landing') return <Landing onPress={logIn} />;
  return <UnreadableDevice onRetry={retry} onLogIn={stay.canLogIn ? logIn : undefined} />;
}

function useLaunch(dedicatedVertical: BusinessVerticalId | undefined) {
  const [stay, setStay] = useState<Stay | null>(null);
  const [attempt, setAttempt] = useState(1);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt decides anew
  useEffect(() => {
    let left = false;
    decideLaunch(dedicatedVertical)
      .then((decision) => {
        if (left) return undefined;
        return decision.type === 'landing' || decision.type === 'unreadable'
          ? setStay(decision)
          : leaveFor(decision);
      })
      .catch(() => !left && setStay({ type: 'landing' }));
    return () => {
      left = true;
    };
  }, [dedicatedVertical, attempt]);
  function retry() {
    setStay(null);
    setAttempt(attempt + 1);
  }
  return { stay, retry };
}

function Deciding() {
  useEffect(() => markPerf('launch:first-loading-render'));
  return <KorvelLoadingScreen />;
}

function Landing({ onPress }: { onPress: () => void }) {
  useEffect(() => markPerf('launch:landing-render'));
  return <LandingScreen onPress={onPress} />;
}
