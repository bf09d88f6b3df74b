import { type Href, router } from 'expo-router';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { loadRouteCode } from '@/platform/routeCode';

/** Goes back to a route, or opens it where it is not below. In a browser its code comes first, as for any other. */
export async function dismissToRoute(href: string): Promise<void> {
  await loadRouteCode(cleanKorvelRoute(href));
  router.dismissTo(href as Href);
}
