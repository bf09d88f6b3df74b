import type { Edition } from '@/apps/korvel/services/editions/edition';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { declaredPage } from '@/apps/korvel/services/shell/declaredPages';

/** A route that nobody declares opens for nobody. Links name the trade in which they stand. */
export function isRouteAllowedForPermissions(
  route: string,
  permissions: readonly string[],
  { quotesOnPaper }: Pick<Edition, 'quotesOnPaper'> = { quotesOnPaper: true },
): boolean {
  const page = declaredPage(cleanKorvelRoute(route));
  if (!page) return false;
  const opens = quotesOnPaper ? [...page.opens, ...(page.opensOnPaper ?? [])] : page.opens;
  if (!opens.some((key) => permissions.includes(key))) return false;
  return !page.adds || !/[?&](openAdd|add)=1(&|$)/.test(route) || permissions.includes(page.adds);
}
