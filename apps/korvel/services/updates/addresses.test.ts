/*
 * Checks, against a made-up set of build hosts, which origin a device is paired at and that an
 * address whose host is missing is null.
 */
import { getDevicePairingOrigin, KORVEL_APK_URL, PLENBO_WEB_APP_URL } from './addresses';

jest.mock('@/platform/cloud/buildSettings', () => ({
  buildSettings: {
    webAppBaseUrl: 'https://app.example.ph',
    downloadBaseUrl: null,
    editionWebAppBaseUrls: { cafe: 'https://cafe.example.ph', duvozoz: 'https://agri.example.ph' },
  },
}));

// No edition host is listed for resto, so it falls back to the shared web app.
test.each([
  [' CAFE ', 'https://cafe.example.ph'],
  ['resto', 'https://app.example.ph'],
  ['', 'https://app.example.ph'],
  [undefined, 'https://app.example.ph'],
])('a %p device is paired at %s', (vertical, origin) => {
  expect(getDevicePairingOrigin(vertical)).toBe(origin);
});

test('a host that the build does not name gives no half address', () => {
  expect(KORVEL_APK_URL).toBeNull();
  expect(PLENBO_WEB_APP_URL).toBe('https://agri.example.ph/korvel/?installedVertical=agrivet');
});
