import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { declaredPage } from '@/apps/korvel/services/shell/declaredPages';

/** A route that nobody declares opens for nobody. */
export function isRouteAllowedForPermissions(route: string, permissions: readonly string[]): boolean {
  const page = declaredPage(cleanKorvelRoute(route));
  if (!page?.opens.some((key) => permissions.includes(key))) return false;
  return !page.adds || !/[?&](openAdd|add)=1(&|$)/.test(route) || permissions.includes(page.adds);
}
