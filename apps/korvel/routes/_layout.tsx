import { useSegments } from 'expo-router';
import { lazy, Suspense, useDeferredValue, useEffect, useState } from 'react';
import { RootStack } from '@/apps/korvel/components/shell/root/RootStack';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { onNextFrame } from '@/platform/app/background';
import { markPerf } from '@/platform/app/perf';
import { hideSplash, keepSplash } from '@/platform/app/splash';
import { keepPageForOffline } from '@/platform/page/offlinePage';
import { businessTextDefaults, TextDefaultsContext } from '@/ui/context/textDefaults';

export { StartupErrorBoundary as ErrorBoundary } from '@/apps/korvel/components/shell/recovery/StartupErrorBoundary';

markPerf('root-layout:module-loaded');
keepSplash();

// The planner's code is loaded with its first page, never by the business app.
const NonKorvelRoot = lazy(() => import('@/apps/korvel/components/shell/root/NonKorvelRoot'));

/** Both scopes link to these. They open where they are called: another scope would begin a new stack without them. */
const sharedPages: ReadonlySet<string> = new Set(['privacy', 'terms', 'account-deletion', 'data-export']);

export default function RootLayout() {
  const [firstSegment = 'korvel'] = useSegments() as string[];
  // A link that leads nowhere needs no planner to say so.
  const ownScope = ['korvel', '+not-found'].includes(firstSegment) ? 'korvel' : 'main';
  const [scope, setScope] = useState(ownScope);
  if (scope !== ownScope && !sharedPages.has(firstSegment)) setScope(ownScope);
  // The stack that is left stays until the planner's code is here: one that begins later has lost its destination.
  const appScope = useDeferredValue(scope);
  markPerf('root-layout:render', { appScope });

  // The business app ends the splash screen itself, with its first layout.
  const endsItself = firstSegment === 'korvel';
  useEffect(() => (endsItself ? undefined : onNextFrame(hideSplash)), [endsItself]);

  useEffect(keepPageForOffline, []);

  return (
    <Suspense fallback={null}>
      {appScope === 'main' ? (
        <NonKorvelRoot />
      ) : (
        <TextDefaultsContext value={businessTextDefaults}>
          <RootStack statusBarStyle="dark" backgroundColor={businessBackground} />
        </TextDefaultsContext>
      )}
    </Suspense>
  );
}
