import { type Href, router } from 'expo-router';
import { loadRouteCode } from '@/platform/routeCode';

/** Opens a route in place of this one. In a browser its code comes first, so that no empty page shows. */
export async function replaceRoute(href: string): Promise<void> {
  await loadRouteCode(href);
  router.replace(href as Href);
}
