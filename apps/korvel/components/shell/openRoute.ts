import { type Href, router } from 'expo-router';
import { leaveLayers } from '@/apps/korvel/components/forms/unsavedChanges';
import { loadRouteCode } from '@/platform/page/routeCode';
import { comeToTill } from './openTill';

/** In a browser the code of a route comes first, so that no empty page shows. */
const afterItsCode = (open: (route: Href) => void) => async (route: string) => {
  await loadRouteCode(route);
  if (!comeToTill(route)) open(route as Href);
};

/** Opens a route on top of the page that is open. */
export const pushRoute = afterItsCode((route) => leaveLayers(() => router.push(route)));

/** Opens a route in place of the page that is open. */
export const replaceRoute = afterItsCode((route) => router.replace(route));

/** Goes back to a route, or opens it where it is not below. */
export const dismissToRoute = afterItsCode((route) => router.dismissTo(route));
