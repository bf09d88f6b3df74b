/*
 * Runs the real sign-in service against a faked fetch and a faked clock, and reads the outcome
 * from the stores it writes to. Two records are watched together: the cloud session under
 * TOKEN_KEY and the verified session of the till. A cloud that fails must leave both in place,
 * while a refusal or a sign-out must clear both. Tests store a session first, then set the cloud's
 * answers, then let settled move the clock past the service's time limits.
 */
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { testKeyValueStore } from '@/platform/testing/keyValueStore';
import { secureStore } from '@/platform/testing/secureStore';

type Auth = typeof import('./cloudAuthService');
type Errors = typeof import('@/apps/korvel/services/cloud/authErrors');
type Google = typeof import('./googleSignIn');
type Verified = typeof import('@/apps/korvel/offline/session/verifiedSession');
type Kept = typeof import('@/apps/korvel/offline/session/keptOwnerAccounts');

/**
 * The client derives this name from the first part of the host in supabaseUrl, here "project".
 * Change one and the other has to follow.
 */
const TOKEN_KEY = 'sb-project-auth-token';

// The settings have to be there before the service is loaded. Static imports would run ahead of
// this assignment, which is why the modules below are fetched with require and only their types
// are imported above.
Object.assign(globalThis, {
  __KORVEL_SETTINGS__: { supabaseUrl: 'https://project.example', supabaseKey: 'public' },
  // Node has none, and the cloud client does not start without.
  WebSocket: class {},
});
const auth: Auth = require('./cloudAuthService');
const { AuthSessionExpiredError }: Errors = require('@/apps/korvel/services/cloud/authErrors');
const { completeGoogleOAuthCallback }: Google = require('./googleSignIn');
const {
  loadVerifiedKorvelSession,
  saveVerifiedKorvelSession,
}: Verified = require('@/apps/korvel/offline/session/verifiedSession');
const { returnKeptOwner }: Kept = require('@/apps/korvel/offline/session/keptOwnerAccounts');

const cashier: KorvelSession = { userId: 'ana', businessId: 'store', branchId: 'main', role: 'cashier' };

const json = (status: number, body: object) =>
  new Response(JSON.stringify(body), { status, headers: { 'content-type': 'application/json' } });

/**
 * expires_at counts seconds, not milliseconds. The default is worked out at each call, so it lies
 * an hour after the faked time.
 */
function sessionOf(user: object, expires_at = Math.floor(Date.now() / 1000) + 3600) {
  const access_token = 'header.payload.signature';
  return {
    access_token,
    refresh_token: 'refresh-me',
    token_type: 'bearer',
    expires_in: 3600,
    expires_at,
    user,
  };
}

/**
 * An empty store reads as null, because the text "null" is parsed in its place.
 */
const stored = async () => JSON.parse((await secureStore.getItem(TOKEN_KEY)) ?? 'null');
const store = (session: object) => secureStore.setItem(TOKEN_KEY, JSON.stringify(session));

let requests: string[] = [];
/**
 * The answer is a function because the body of a Response can be read only once, and a retry needs
 * a new one. An Error is thrown, as fetch does without a network.
 */
function cloudAnswers(answer: (address: string) => Response | Error) {
  requests = [];
  globalThis.fetch = jest.fn(async (input) => {
    const address = input instanceof Request ? input.url : String(input);
    requests.push(address);
    const response = answer(address);
    if (response instanceof Error) throw response;
    return response;
  });
}

beforeEach(() => {
  jest.useFakeTimers({
    now: Date.parse('2026-01-05T08:00:00+08:00'),
    doNotFake: ['nextTick', 'setImmediate'],
  });
  jest.spyOn(console, 'error').mockImplementation(() => undefined);
});
afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

async function settled<T>(work: Promise<T>): Promise<T> {
  // The work may fail while the clock is still being moved. This handler keeps that from counting
  // as an unhandled rejection; the caller still gets the failure from the returned promise.
  work.catch(() => undefined);
  // Longer than both limits of the service, 10 seconds for a renewal and 20 for an answer.
  await jest.advanceTimersByTimeAsync(35_000);
  return work;
}

test.each([
  ['is down', () => json(503, {})],
  ['is busy', () => json(429, { msg: 'Too many requests' })],
  ['is out of reach', () => new TypeError('Failed to fetch')],
  ['is hidden behind a login page of the network', () => new Response('<html>', { status: 403 })],
])('whoever is signed in stays so while the cloud %s', async (what, answer) => {
  await saveVerifiedKorvelSession(cashier);
  // The client remembers for which token it has just asked in vain.
  const refresh_token = what;
  // Expires at this very second, which already counts as expired: the comparison is "<=", and the
  // faked clock stands still. That forces the renewal under test.
  await store({ ...sessionOf({ id: 'ana' }, Math.floor(Date.now() / 1000)), refresh_token });
  cloudAnswers(answer);
  expect(await settled(auth.getCurrentAuthSession())).toMatchObject({ user: { id: 'ana' } });
  expect(requests.length).toBeGreaterThan(0);
  expect(await stored()).toMatchObject({ refresh_token });
  expect(await loadVerifiedKorvelSession()).toMatchObject(cashier);
});

test('whoever the cloud refuses is signed out', async () => {
  await saveVerifiedKorvelSession(cashier);
  await store({ ...sessionOf({ id: 'ana' }, 1), refresh_token: 'revoked' });
  cloudAnswers(() => json(400, { code: 'refresh_token_not_found', msg: 'Invalid Refresh Token' }));
  // Status 400 is a refusal, and the session read again from the store is still the expired one.
  // So no other tab has renewed it, and both records are cleared before the error is thrown.
  await expect(settled(auth.getCurrentAuthSession())).rejects.toThrow(AuthSessionExpiredError);
  expect(await stored()).toBeNull();
  expect(await loadVerifiedKorvelSession()).toBeNull();
});

test('a sign-out needs no network and ends no other device', async () => {
  await saveVerifiedKorvelSession(cashier);
  await store(sessionOf({ id: 'ana' }));
  cloudAnswers(() => new TypeError('Failed to fetch'));
  await settled(auth.signOutCurrentUser());
  expect(await stored()).toBeNull();
  expect(await loadVerifiedKorvelSession()).toBeNull();
  // The store is emptied before the client signs out, so this one request comes from the separate
  // call that carries the old access token. Its scope spares the person's other devices.
  expect(requests).toEqual(['https://project.example/auth/v1/logout?scope=local']);
});

test('an owner without a password finds the way back after another account was here', async () => {
  const nena = sessionOf({ id: 'nena', is_anonymous: true });
  await store(nena);
  cloudAnswers((address) =>
    address.includes('/token') ? json(200, sessionOf({ id: 'ana', email: 'ana@store.ph' })) : json(204, {}),
  );
  // The sign-in overwrites the stored session, so the service has to put Nena's aside first. She
  // has no password with which to get a new one.
  await settled(auth.signInWithEmail(' Ana@Store.ph ', 'sikreto123'));
  expect(await stored()).toMatchObject({ user: { id: 'ana' } });

  await settled(auth.signOutCurrentUser());
  expect(await returnKeptOwner('nena')).toBe(true);
  expect(await stored()).toEqual(nena);

  await settled(auth.signOutCurrentUser());
  // The one logout is Ana's. Nena's session is not ended in the cloud, or the kept tokens would no
  // longer bring her back.
  expect(requests.filter((address) => address.includes('/logout'))).toHaveLength(1);
  expect(await returnKeptOwner('nena')).toBe(true);
  // A kept account is handed back once; the second request finds nothing.
  expect(await returnKeptOwner('nena')).toBe(false);
  // Neither the tokens nor the password may end up in the plain key-value store.
  expect(JSON.stringify(testKeyValueStore.contents())).not.toMatch(/refresh-me|sikreto/);
});

test.each([
  ['Invalid login credentials', 'InvalidLoginError'],
  ['Email not confirmed', 'EmailVerificationPendingError'],
  ['verify your credentials', 'EmailVerificationPendingError'],
  ['Email rate limit exceeded', 'AuthApiError'],
])('the cloud says "%s": %s', async (msg, name) => {
  cloudAnswers(() => json(400, { msg }));
  await expect(settled(auth.signInWithEmail('a@b.ph', 'x'))).rejects.toMatchObject({ name });
});

test('nobody watches a busy button for longer than 20 seconds', async () => {
  globalThis.fetch = jest.fn(() => new Promise<Response>(() => {}));
  // The expectation is attached before the clock moves, so that the rejection finds a handler when
  // it comes.
  const sent = expect(auth.sendPasswordReset('ana@store.ph')).rejects.toThrow('did not answer');
  await jest.advanceTimersByTimeAsync(20_000);
  await sent;
});

test('a callback that comes twice, is refused, or brings tokens', async () => {
  const callback = 'korvel://korvel/auth-callback';
  cloudAnswers(() => json(200, { id: 'ana', email: 'ana@store.ph' }));
  const refused = completeGoogleOAuthCallback({ callbackUrl: `${callback}?error=access_denied` });
  await expect(refused).rejects.toThrow('Google sign-in was cancelled.');

  const part = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
  // Shaped like a JWT whose middle part holds exp, an hour ahead, so that the session does not
  // arrive expired.
  const accessToken = `${part({})}.${part({ exp: Math.floor(Date.now() / 1000) + 3600 })}.c2ln`;
  const tokens = `access_token=${accessToken}&refresh_token=r1`;
  const session = await settled(completeGoogleOAuthCallback({ callbackUrl: `${callback}#${tokens}` }));
  expect(session).toMatchObject({ refresh_token: 'r1', user: { id: 'ana' } });

  // The code has been used up, but the session from the step before is still stored. A repeated
  // callback gives that one back instead of failing.
  cloudAnswers(() => json(400, { code: 'flow_state_not_found', msg: 'invalid flow state' }));
  const again = await settled(completeGoogleOAuthCallback({ code: 'used' }));
  expect(again).toMatchObject({ refresh_token: 'r1' });
});
