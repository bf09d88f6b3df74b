/*
 * Takes the update path from the manifest to the installer and the notices, with the platform's
 * test doubles in place of the phone. A table of answers by path stands in for the network, and
 * the list of asked paths shows which requests were made and in what order. Tests swap entries of
 * the table to stage a refusal, a broken document or a failed download.
 */
import { createHash } from 'node:crypto';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { testAndroid } from '@/platform/testing/androidActivity';
import { testAppState } from '@/platform/testing/appState';
import { testNetwork } from '@/platform/testing/network';
import { testNotifications } from '@/platform/testing/notifications';
import { getInAppApkUpdateProgress, installApkUpdateInApp, resetInAppApkUpdateProgress } from './apkInstall';
import { type ApkUpdateManifest, isManifestNewer, parseApkUpdateManifest } from './apkManifest';
import { checkForApkUpdate, getApkUpdateLastCheck } from './apkUpdateService';
import { startAutomaticUpdates } from './automaticUpdate';

jest.mock('@/platform/cloud/buildSettings', () => ({
  buildSettings: {
    applicationId: 'ph.korvel.app',
    appVersion: '1.2.9',
    buildNumber: 40,
    downloadBaseUrl: 'https://get.example.ph',
    updateManifestUrl: 'https://get.example.ph/manifest.json',
  },
}));

const content = 'the package';
/**
 * Taken from the same text that the download answers with, so these digests match the package.
 */
const digest = (kind: string) => createHash(kind).update(content).digest('hex');

/**
 * One build ahead of the installed 40. It has no digest and no size, so each test adds just what
 * it wants checked.
 */
const manifest: ApkUpdateManifest = {
  latestVersion: '1.3.0',
  latestBuildNumber: 41,
  apkUrl: 'https://get.example.ph/app.apk',
};

/** The answer of each address; one that is missing does not answer at all. */
let answers: Record<string, () => Response>;
let asked: string[];

beforeEach(() => {
  resetInAppApkUpdateProgress();
  asked = [];
  answers = {
    '/manifest.json': () => Response.json(manifest),
    '/app.apk': () => new Response(content),
  };
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    // The check adds a time and an attempt number to the address. Without the query,
    // /manifest.json?t=1&attempt=1 is found in the table as /manifest.json.
    const path = String(address).replace('https://get.example.ph', '').replace(/\?.*/, '');
    asked.push(path);
    const answer = answers[path];
    // A rejection, unlike a 404, leaves the check without any answer, and only then does it ask
    // whether the phone is offline.
    if (!answer) throw new TypeError('Network request failed');
    return answer();
  });
});
afterEach(() => jest.restoreAllMocks());

// Empty strings count as absent, and unknown keys do no harm. 20,971,520 bytes is exactly the
// smallest size allowed, 20 × 1024 × 1024. A size of null is refused, because only undefined means
// that none was given. The last three addresses look like the download host but have another
// origin: a longer host name, the host as a user name before the @, and another port.
test.each([
  [{}, true],
  [{ packageName: '', sha256: '', md5: 'A'.repeat(32), fileSizeBytes: 20_971_520, extra: 1 }, true],
  [{ latestVersion: '1.3' }, false],
  [{ latestBuildNumber: 0 }, false],
  [{ latestBuildNumber: '41' }, false],
  [{ packageName: 'ph.other.app' }, false],
  [{ sha256: 'A'.repeat(63) }, false],
  [{ fileSizeBytes: 0 }, false],
  [{ fileSizeBytes: null }, false],
  [{ fileSizeBytes: '20971520' }, false],
  [{ apkUrl: 'http://get.example.ph/app.apk' }, false],
  [{ apkUrl: 'https://get.example.ph.evil.example/app.apk' }, false],
  [{ apkUrl: 'https://get.example.ph@evil.example/app.apk' }, false],
  [{ apkUrl: 'https://get.example.ph:444/app.apk' }, false],
])('a manifest is taken whole or not at all: %j', (change, isTaken) => {
  expect(parseApkUpdateManifest({ ...manifest, ...change }) !== null).toBe(isTaken);
});

// The build number decides, and the version only breaks a tie: build 39 is older even as 9.0.0.
// Within build 40, 1.2.10 comes after 1.2.9 because the parts are compared as numbers.
test.each([
  [41, '1.0.0', true],
  [39, '9.0.0', false],
  [40, '1.2.10', true],
  [40, '1.2.9', false],
  [40, '1.2.8', false],
])('build %d, version %s', (latestBuildNumber, latestVersion, isNewer) => {
  expect(isManifestNewer({ ...manifest, latestBuildNumber, latestVersion })).toBe(isNewer);
});

test('a check asks the next address after a refusal, and a recent result is used again', async () => {
  answers = {
    '/manifest.json': () => new Response('', { status: 404 }),
    '/korvel/latest/manifest.json': () => Response.json(manifest),
  };
  expect(await checkForApkUpdate()).toMatchObject({ status: 'update_available', manifest });
  // Less than fifteen minutes old, the stored result answers this call, so no third path is asked.
  await checkForApkUpdate();
  expect(asked).toEqual(['/manifest.json', '/korvel/latest/manifest.json']);

  testNetwork.set({ isConnected: false, isInternetReachable: false });
  answers = {};
  expect(await checkForApkUpdate({ force: true })).toMatchObject({ status: 'offline' });
  // An offline result is not stored, so the update found before is still known.
  expect(await getApkUpdateLastCheck()).toMatchObject({ status: 'update_available' });

  testNetwork.set({ isConnected: true, isInternetReachable: true });
  answers = { '/manifest.json': () => new Response('<html>') };
  expect(await checkForApkUpdate({ force: true })).toMatchObject({ status: 'error', manifest: null });
  // The first check asked two paths and the offline one all three, which makes five. The broken
  // document came with status 200, and that alone ends the search, so the other addresses are not
  // tried.
  expect(asked.slice(5)).toEqual(['/manifest.json']);
});

// The size of 20,971,520 fails because the content is only 11 bytes long. Another host leaves the
// phase idle, as it is refused before anything is published.
test.each([
  ['nothing but the address', {}, 'opening_installer'],
  ['both digests', { sha256: digest('sha256').toUpperCase(), md5: digest('md5') }, 'opening_installer'],
  ['another sha256', { sha256: 'a'.repeat(64) }, 'error'],
  ['another md5', { sha256: digest('sha256'), md5: 'a'.repeat(32) }, 'error'],
  ['another size', { fileSizeBytes: 20_971_520 }, 'error'],
  ['another host', { apkUrl: 'https://evil.example/app.apk' }, 'idle'],
])('a package is installed only when it is what the manifest says: %s', async (_what, change, phase) => {
  const isHandedOver = phase === 'opening_installer';
  expect(await installApkUpdateInApp({ ...manifest, ...change })).toBe(isHandedOver);
  expect(getInAppApkUpdateProgress().phase).toBe(phase);
  expect(testAndroid.started()).toHaveLength(isHandedOver ? 1 : 0);
});

test('a second install at the same time is refused', async () => {
  expect(await Promise.all([installApkUpdateInApp(manifest), installApkUpdateInApp(manifest)])).toEqual([
    true,
    false,
  ]);
  expect(asked).toEqual(['/app.apk']);
});

/**
 * The checks run on their own after the app's state changes, with no promise to await, so they get
 * a moment of real time.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 20));

/**
 * A return to the app sets off a check at once, without the wait for the delayed first one.
 */
async function comeBack() {
  testAppState.set('background');
  testAppState.set('active');
  await settle();
}

test('each build is announced once and installed by itself once; a failed install is tried again', async () => {
  answers['/app.apk'] = () => new Response('', { status: 500 });
  const stop = startAutomaticUpdates({ installs: true });
  await comeBack();
  expect(getInAppApkUpdateProgress().phase).toBe('error');
  answers['/app.apk'] = () => new Response(content);
  await comeBack();
  await comeBack();
  // The failed try erased its own record, so the second return could install. That success stays
  // on record for six hours, which keeps the third return from starting another.
  expect(testAndroid.started()).toHaveLength(1);
  expect(testNotifications.shown()).toMatchObject([
    { title: 'Morvane v1.3.0 is ready', data: { route: '/korvel/settings?tab=Updates', build: 41 } },
  ]);

  // The next start runs the new build.
  answers['/manifest.json'] = () =>
    Response.json({ ...manifest, latestBuildNumber: 40, latestVersion: '1.2.9' });
  // Forced, as the stored result about build 41 is still recent and would be used again.
  await checkForApkUpdate({ force: true });
  await comeBack();
  expect(testNotifications.shown()).toEqual([]);
  // Being up to date clears the notice and the three records about build 41; only the last check
  // remains.
  expect(await keyValueStore.keys('korvel.apkUpdate.')).toEqual(['korvel.apkUpdate.lastCheck.v1']);
  stop();
});

test('a hardware store is told and installs by hand', async () => {
  const stop = startAutomaticUpdates({ installs: false });
  await comeBack();
  expect(testNotifications.shown()).toMatchObject([
    { body: 'Tap here to install it when the shop is quiet.' },
  ]);
  // The package was not asked for, so nothing was downloaded.
  expect(asked).toEqual(['/manifest.json']);
  stop();
});

test.each([
  ['granted', 1],
  ['denied', 0],
] as const)('a phone asks once whether it may show notices, with the first one: %s', async (said, shown) => {
  testNotifications.askFirst(said);
  const stop = startAutomaticUpdates({ installs: false });
  await comeBack();
  expect(testNotifications.shown()).toHaveLength(shown);
  // Another build number gets past the record of the build already announced.
  answers['/manifest.json'] = () => Response.json({ ...manifest, latestBuildNumber: 42 });
  await checkForApkUpdate({ force: true });
  await comeBack();
  expect(testNotifications.shown()).toHaveLength(2 * shown);
  // That the question was put is stored before the answer comes, so a denial is not followed by a
  // second question.
  expect(testNotifications.asked()).toBe(1);
  stop();
});
