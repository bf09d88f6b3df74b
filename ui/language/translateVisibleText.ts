import { filipinoTexts } from './filipinoTexts';
import type { KorvelLanguage } from './korvelTranslations';
import { noteUntranslated } from './untranslated';

const patterns: ReadonlyArray<readonly [form: RegExp, filipino: (...found: string[]) => string]> = [
  [/^Loading (.+?)(…|\.\.\.)$/, (what, ending) => `Kinukuha ang ${what}${ending}`],
  [/^Last checked:\s*(.+)$/, (when) => `Huling check: ${when}`],
  [/^Published\s+(.+)$/, (when) => `Inilabas ${when}`],
  [
    /^(Only one owner device can be active at a time\.) It is now open on (.+)\. (You are signed in as the owner, .+)$/,
    (_limit, device) =>
      `Isang owner device lang ang puwedeng active. Bukas na ito ngayon sa ${device}. Naka-login ka bilang may-ari, kaya puwede mo nang ibalik dito ang owner access.`,
  ],
  [
    /^This device is signed in as (.+) \((.+)\)\. Continuing will log that account out before signing in as (.+)\.$/,
    (account, role, next) =>
      `Naka-login sa device na ito si ${account} (${role}). Kapag itinuloy, mala-log out muna siya bago mag-login si ${next}.`,
  ],
  [
    /^This device is signed in \((.+)\)\. Continuing will log that account out before signing in as (.+)\.$/,
    (role, next) =>
      `May naka-login sa device na ito (${role}). Kapag itinuloy, mala-log out muna iyon bago mag-login si ${next}.`,
  ],
  [
    /^If an account exists for (.+), an email with a 6-digit code is on its way\. Enter the code below and choose your new password\.$/,
    (email) =>
      `Kung may account ang ${email}, may parating na email na may 6-digit code. Ilagay ang code sa ibaba at pumili ng bagong password.`,
  ],
  [
    /^Your password has been reset\. Log in with (.+) and your new password\.$/,
    (email) => `Napalitan na ang password mo. Mag-login gamit ang ${email} at ang bagong password.`,
  ],
  [
    /^(.+) is open on this device without an email\. Continuing will close it before signing in as (.+)\. You can open it again from the login page of this device\.$/,
    (business, next) =>
      `Bukas sa device na ito ang ${business} nang walang email. Kapag itinuloy, isasara muna ito bago mag-login si ${next}. Mabubuksan mo ulit ito sa login page ng device na ito.`,
  ],
  [
    /^(.+) will be closed\. You can open it again from the login page of this device\.$/,
    (business) => `Isasara ang ${business}. Mabubuksan mo ulit ito sa login page ng device na ito.`,
  ],
  [/^(\d+) unread$/, (count) => `${count} hindi pa nababasa`],
  [/^(\d+) selected$/, (count) => `${count} napili`],
  [/^(\d+) items?$/, (count) => `${count} item`],
];

/** The text to draw for an English one. Whatever has no Filipino form stays as it was written. */
export function translateVisibleText(text: string, language: KorvelLanguage): string {
  if (language === 'english') return text;
  const whole = filipinoTexts().get(text);
  if (whole !== undefined) return whole;
  for (const [form, filipino] of patterns) {
    const found = form.exec(text);
    if (found) return filipino(...found.slice(1));
  }
  if (__DEV__) noteUntranslated(text);
  return text;
}
