/*
 * Checks which install hint a browser's user agent leads to, and that the written steps carry the
 * name of the app.
 */
import { openTestWebPage } from '@/platform/testing/webPage';
import { getBrowserHint, getFallbackInstructions } from './installSteps';

const mac = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36';
const phone = 'Mozilla/5.0 (Linux; Android 14; SM-A155F) AppleWebKit/537.36';

// User agents name several browsers at once: Edge and Samsung's browser also say Chrome, and
// Chrome also says Safari, so the narrower name has to win. On an iPad even Chrome gets the Safari
// hint.
test.each([
  ['Mozilla/5.0 (iPad; CPU OS 17_0 like Mac OS X) CriOS/120 Chrome/120 Safari/604.1', 'ios-safari'],
  [`${mac} Version/17.0 Safari/605.1`, 'mac-safari'],
  [`${mac} Chrome/120.0 Safari/537.36`, 'chrome-desktop'],
  [`${mac} Chrome/120.0 Safari/537.36 Edg/120.0`, 'edge-desktop'],
  [`${phone} SamsungBrowser/23.0 Chrome/115.0 Mobile Safari/537.36`, 'samsung-browser'],
  [`${phone} Chrome/120.0 Mobile Safari/537.36`, 'android-chrome'],
  ['Mozilla/5.0 (X11; Linux x86_64; rv:120.0) Gecko/20100101 Firefox/120.0', 'unsupported'],
])('%s', (userAgent, hint) => {
  openTestWebPage('https://korvel.example/korvel', { userAgent });
  expect(getBrowserHint()).toBe(hint);
});

test('the steps name the app of the business', () => {
  expect(getFallbackInstructions('mac-safari', 'Dastro')[2]?.step).toContain('Confirm the name Dastro');
  expect(getFallbackInstructions('unsupported')).toHaveLength(2);
});
