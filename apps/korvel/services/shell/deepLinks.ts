const scheme = /^[a-z][a-z\d+.-]*:\/\//i;

const redirects: ReadonlyMap<string, string> = new Map([
  ['', '/korvel'],
  ['korvel', '/korvel'],
  ['auth-callback', '/korvel/auth-callback'],
  ['korvel/auth-callback', '/korvel/auth-callback'],
]);

/** The host of an app link is its first path segment: "korvel://korvel/pos" opens "/korvel/pos". */
function withoutScheme(link: string): string {
  if (!scheme.test(link)) return link;
  const { host, pathname, search, hash } = new URL(link);
  return host + pathname + search + hash;
}

/** Every link that the system hands to the app passes through here before the router resolves it. */
export function redirectSystemPath({ path }: { path: string }): string {
  try {
    const link = withoutScheme(path);
    const [base = ''] = link.split(/[?#]/, 1);
    const target = redirects.get(base.replace(/^\/+/, ''));
    return target === undefined ? path : target + link.slice(base.length);
  } catch {
    return '/korvel/login';
  }
}
