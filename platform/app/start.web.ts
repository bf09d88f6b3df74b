// First of all: whatever runs after it keeps a slow phone busy for seconds.
import '@/platform/web/earlyDatabase';
// Before React, so that edits show without a reload while developing.
import '@expo/metro-runtime';
// Brings the loader of the routes' code, among other things.
import 'expo';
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
  require('expo-router/entry');
}
