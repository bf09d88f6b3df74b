import { plenboGoogleDriveAuth } from '@/apps/korvel/services/quotations/drive/plenboGoogleDriveAuth';
import { enterWorkplace, leaveWorkplace } from '@/apps/korvel/services/session/workplace';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { googleSignIn } from '@/platform/cloud/googleSignIn';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { secureStore } from '@/platform/storage/secureStore';
import { openTestWebPage } from '@/platform/testing/webPage';
import {
  connectGoogleDrive,
  getConnectedEmail,
  getValidAccessToken,
  isGDriveConnected,
  revokeGDriveAccess,
} from './googleAccount';
import {
  buildAuthUrl,
  consumeGoogleConnectReturnPath,
  exchangeCode,
  getRedirectUri,
} from './googleAuthorization';
import { loadTokens, storeTokens } from './googleTokens';

const KEY = 'korvel.gdrive.token.v1';
const device = {
  configure: jest.fn(),
  checkPlayServices: jest.fn(async () => undefined),
  signIn: jest.fn(async () => ({ status: 'signed_in', email: 'nena@example.ph' }) as const),
  getAccess: jest.fn(async () => ({ accessToken: 'fresh', email: 'nena@example.ph' })),
  revokeAccess: jest.fn(async () => undefined),
};
googleSignIn.module = device;

beforeEach(() => {
  jest.clearAllMocks();
  buildSettings.googleClientIds.web = 'client';
});
afterEach(() => jest.restoreAllMocks());

const answerWith = (body: object, status = 200) =>
  jest.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(body, { status }));

test('a build without Google says so, and asks nobody', async () => {
  buildSettings.googleClientIds.web = null;
  expect(await connectGoogleDrive()).toMatchObject({
    ok: false,
    reason: expect.stringContaining('not been configured'),
  });
  expect(device.signIn).not.toHaveBeenCalled();
});

test('the device connects its account, and a sign-in that failed says what to do', async () => {
  expect(await connectGoogleDrive()).toEqual({ ok: true });
  expect([await getConnectedEmail(), await getValidAccessToken()]).toEqual(['nena@example.ph', 'fresh']);
  device.signIn.mockRejectedValueOnce(Object.assign(new Error('cancel'), { code: '10' }));
  expect(await connectGoogleDrive()).toMatchObject({ reason: expect.stringContaining('signing SHA-1') });
});

test("backups don't go to the drive of another account that the phone was signed in to later", async () => {
  await connectGoogleDrive();
  const tokens = await loadTokens();
  if (tokens) await storeTokens({ ...tokens, expiresAt: Date.now() });
  device.getAccess.mockResolvedValueOnce({ accessToken: 'of the papers', email: 'shop@example.ph' });
  expect(await getValidAccessToken()).toBeNull();
  expect(await getValidAccessToken()).toBe('fresh');
  device.signIn.mockClear();
  await expect(plenboGoogleDriveAuth.begin()).rejects.toThrow('This phone uses one Google account');
  expect(device.signIn).not.toHaveBeenCalled();
});

test("the next owner's records go to no drive of the one before, whose staff and herself find it again", async () => {
  const nena = { userId: 'nena', businessId: 'cafe', branchId: 'main', role: 'owner' } as const;
  const ben = { ...nena, userId: 'ben', businessId: 'shop' };
  const cashier = { ...nena, userId: 'ana', role: 'cashier', atMost: 'quick_pin' } as const;
  const found: unknown[] = [];
  for (const session of [nena, cashier, ben, nena]) {
    await enterWorkplace(session);
    if (found.length === 0) await connectGoogleDrive();
    found.push([await getConnectedEmail(), await getValidAccessToken()]);
    await leaveWorkplace();
  }
  const hers = ['nena@example.ph', 'fresh'];
  expect(found).toEqual([hers, hers, [null, null], hers]);
});

test('a token is renewed in its last five minutes, once for all who ask, and a refusal is no connection', async () => {
  const tokens = { accessToken: 'old', refreshToken: 'r', expiresAt: Date.now() + 299_000 };
  await storeTokens(tokens);
  const renewals = answerWith({ access_token: 'new', expires_in: 3600 });
  expect(await Promise.all([getValidAccessToken(), getValidAccessToken()])).toEqual(['new', 'new']);
  expect(await getValidAccessToken()).toBe('new');
  expect(renewals).toHaveBeenCalledTimes(1);
  await storeTokens(tokens);
  answerWith({ error: 'invalid_grant' }, 400);
  expect([await isGDriveConnected(), (await loadTokens())?.accessToken]).toEqual([false, 'old']);
});

test('whoever disconnects while a token is renewed stays disconnected', async () => {
  await storeTokens({ accessToken: 'old', refreshToken: 'r', expiresAt: Date.now() });
  jest.spyOn(globalThis, 'fetch').mockImplementation(async () => {
    await revokeGDriveAccess();
    return Response.json({ access_token: 'new', expires_in: 3600 });
  });
  expect([await getValidAccessToken(), await loadTokens()]).toEqual([null, null]);
});

test('a key that lay open moves to the safe place', async () => {
  await keyValueStore.setItem(KEY, JSON.stringify({ accessToken: 'a', refreshToken: 'r', expiresAt: 1 }));
  expect((await loadTokens())?.accessToken).toBe('a');
  expect([await keyValueStore.getItem(KEY), await secureStore.getItem(KEY)]).toEqual([
    null,
    expect.any(String),
  ]);
});

test("the code that Google sends back counts once, and only with the request's own state", async () => {
  openTestWebPage('https://app.example.ph/korvel/gdrive-callback');
  const url = new URL(await buildAuthUrl('mine'));
  const sent = answerWith({ access_token: 'a', refresh_token: 'r', expires_in: 3600 });
  const redirect = getRedirectUri();
  expect(url.searchParams.get('redirect_uri')).toBe(redirect);
  await expect(exchangeCode('code', redirect, 'theirs')).rejects.toThrow('could not be verified');
  expect(sent).not.toHaveBeenCalled();
  expect(await exchangeCode('code', redirect, 'mine')).toMatchObject({ accessToken: 'a', refreshToken: 'r' });
  await expect(exchangeCode('code', redirect, 'mine')).rejects.toThrow('could not be verified');
});

test.each([
  ['/korvel/settings?tab=backup', '/korvel/settings?tab=backup'],
  ['//evil.example', null],
])('the way back %s leads into the app or nowhere', async (stored, path) => {
  await keyValueStore.setItem('korvel.google.connect.return-path.v1', stored);
  expect([await consumeGoogleConnectReturnPath(), await consumeGoogleConnectReturnPath()]).toEqual([
    path,
    null,
  ]);
});
