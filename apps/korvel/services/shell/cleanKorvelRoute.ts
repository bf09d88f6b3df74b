const dashboard = '/korvel/dashboard';

/** The bare route that tables, comparisons and transitions are keyed by. */
export function cleanKorvelRoute(path?: string | null): string {
  const [withoutQuery = ''] = (path ?? dashboard).split('?', 1);
  const route = withoutQuery.endsWith('/') ? withoutQuery.slice(0, -1) : withoutQuery;
  return route === '' || route === '/korvel' ? dashboard : route;
}
