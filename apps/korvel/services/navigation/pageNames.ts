import type { Edition } from '@/apps/korvel/services/editions/edition';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { declaredPage } from '@/apps/korvel/services/shell/declaredPages';

/** The name of a page, on its tile, in the menu, at its head and while it opens: always the same. */
export function pageName(route: string, { pageNames }: Edition): string {
  const page = cleanKorvelRoute(route);
  return pageNames?.[route] ?? pageNames?.[page] ?? declaredPage(page)?.title ?? 'Korvel';
}
