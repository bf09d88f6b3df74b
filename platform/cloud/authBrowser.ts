export type AuthSessionResult = { type: 'success'; url: string } | { type: 'cancel' } | { type: 'dismiss' };

const loadBrowser = () => import('expo-web-browser');

/** Opens the address in a browser of the app's own, until that browser reaches the callback address. */
export async function openAuthSession(url: string, callbackUrl: string): Promise<AuthSessionResult> {
  const { openAuthSessionAsync } = await loadBrowser();
  const result = await openAuthSessionAsync(url, callbackUrl);
  if (result.type === 'success' && 'url' in result) return { type: 'success', url: result.url };
  return { type: result.type === 'cancel' ? 'cancel' : 'dismiss' };
}

/** Ends a sign-in window that has come back to the app: hands the result to the page that opened it. */
export function completePendingAuthSession(): void {
  const wasOpenedByPage = Boolean((globalThis as { opener?: unknown }).opener);
  if (!wasOpenedByPage) return;
  loadBrowser().then(
    ({ maybeCompleteAuthSession }) => maybeCompleteAuthSession(),
    () => undefined,
  );
}
