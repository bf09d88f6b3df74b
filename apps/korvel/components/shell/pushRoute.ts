import { type Href, router } from 'expo-router';
import { loadRouteCode } from '@/platform/routeCode';

/** Opens a route on top of this one. In a browser its code comes first, so that no empty page shows. */
export async function pushRoute(href: string): Promise<void> {
  await loadRouteCode(href);
  router.push(href as Href);
}
