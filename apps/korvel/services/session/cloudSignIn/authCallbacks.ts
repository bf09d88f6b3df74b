import { firstValue } from '@/apps/korvel/services/shell/firstValue';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { webPage } from '@/platform/page/webPage';

const CALLBACK_PATH = '/korvel/auth-callback';

export const KORVEL_NATIVE_AUTH_CALLBACK = `korvel:/${CALLBACK_PATH}`;

const webApp = buildSettings.webAppBaseUrl ?? webPage?.origin();

/**
 * The address to which links in e-mails and the provider's page lead back. Without a web app that is the app
 * on the phone.
 */
export const KORVEL_PRODUCTION_AUTH_CALLBACK = webApp ? webApp + CALLBACK_PATH : KORVEL_NATIVE_AUTH_CALLBACK;

const localOrigin = /^https?:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/i;

/** A page under development comes back to itself; every other one to the web app's own address. */
export function resolveKorvelWebAuthCallback(redirectTo?: string): string {
  if (redirectTo) return redirectTo;
  const origin = webPage?.origin() ?? '';
  return localOrigin.test(origin) ? `${origin}${CALLBACK_PATH}` : KORVEL_PRODUCTION_AUTH_CALLBACK;
}

/** The address that the router has taken apart; the part behind "#" is one more of its parameters. */
export function callbackAddress(parameters: Readonly<Record<string, string | string[]>>): string {
  const { '#': fragment, ...query } = parameters;
  const address = new URL(KORVEL_NATIVE_AUTH_CALLBACK);
  for (const [name, value] of Object.entries(query)) {
    address.searchParams.set(name, firstValue(value) ?? '');
  }
  address.hash = firstValue(fragment) ?? '';
  return address.toString();
}
