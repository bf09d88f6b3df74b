import type { Edition } from '@/apps/korvel/services/editions/edition';
import { cleanKorvelRoute } from './cleanKorvelRoute';
import { declaredPage } from './declaredPages';

/** What a page is called, on its tile, in the menu, at its head and while it opens: by one name. */
export function pageName(route: string, { pageNames }: Edition): string {
  const page = cleanKorvelRoute(route);
  return pageNames?.[route] ?? pageNames?.[page] ?? declaredPage(page)?.title ?? 'Korvel';
}
