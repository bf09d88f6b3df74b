const dashboard = '/korvel/dashboard';

/** The bare route that tables, comparisons and transitions are keyed by. */
export function cleanKorvelRoute(path?: string | null): string {
  const [withoutQuery = ''] = (path ?? dashboard).split('?', 1);
  const route = withoutQuery.endsWith('/') ? withoutQuery.slice(0, -1) : withoutQuery;
  return route === '' || route === '/korvel' ? dashboard : route;
}

/**
 * Finds, among the links that lead to what is open, the one that says most of it: the POS, or the POS with
 * its open bills.
 */
export function linkInForce(links: readonly string[], here: string): string | undefined {
  const [, query = ''] = here.split('?', 2);
  const asked = query.split('&');
  return links
    .filter((link) => {
      const [, wanted] = link.split('?', 2);
      const isPage = cleanKorvelRoute(link) === cleanKorvelRoute(here);
      return isPage && (!wanted || wanted.split('&').every((each) => asked.includes(each)));
    })
    .sort((a, b) => b.length - a.length)[0];
}
