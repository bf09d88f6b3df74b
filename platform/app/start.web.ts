// First of all: whatever runs after it keeps a slow phone busy for seconds.
import '@/platform/web/earlyDatabase';
// Before React, so that edits show without a reload while developing.
import '@expo/metro-runtime';
// Brings the loader of the routes' code, among other things.
import { registerRootComponent } from 'expo';
import { flushSync } from 'react-dom';
import { firstAnswers } from '@/platform/page/firstAnswers';
import { loadFirstRouteCode } from '@/platform/page/routeCode.web';
import { loadSharedCodeFirst } from '@/platform/web/codeFiles';
import { hearStepsFirst } from '@/platform/web/stepHistory';

loadSharedCodeFirst();
hearStepsFirst();

/** The page shows its start picture until everything that the first screen needs is there. */
export async function startApp(texts: Promise<void> | null): Promise<void> {
  const { pathname } = window.location;
  // The index only sends on to the business app.
  const first = pathname === '/' ? ['/', '/korvel'] : [pathname];
  await Promise.all([texts, ...first.map(loadFirstRouteCode)]);
  const { App } =
    require('expo-router/build/qualified-entry') as typeof import('expo-router/build/qualified-entry');
  // A page that comes over a line still waits for the engine of its database, and is drawn meanwhile.
  await firstAnswers(navigator.serviceWorker?.controller ? 1000 : 100);
  // The app is drawn in one go: nobody can tap yet, and the pauses that React makes for taps cost a slow
  // phone a third of a second.
  flushSync(() => registerRootComponent(App));
}
