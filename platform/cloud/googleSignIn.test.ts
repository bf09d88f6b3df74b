import { Platform, TurboModuleRegistry } from 'react-native';

let isSignedIn = false;
let isAsked = false;
let kept = { accessToken: 'old', idToken: `head.${btoa(JSON.stringify({ exp: 1_800_000_000 }))}.seal` };
const google = {
  configure: jest.fn(),
  getCurrentUser: () => (isSignedIn ? { user: { email: 'nena@example.ph' } } : null),
  async signInSilently() {
    isSignedIn = true;
  },
  async getTokens() {
    if (!isSignedIn) throw new Error('getTokens requires a user to be signed in');
    if (isAsked) throw new Error('Another getTokens is in progress');
    isAsked = true;
    await Promise.resolve();
    isAsked = false;
    return kept;
  },
  async clearCachedAccessToken() {
    kept = { ...kept, accessToken: 'fresh' };
  },
};

jest.doMock('@react-native-google-signin/google-signin', () => ({ GoogleSignin: google }), { virtual: true });

test.each([
  ['ios', { accessToken: 'old', email: 'nena@example.ph', expiresAt: 1_800_000_000_000 }],
  ['android', { accessToken: 'fresh', email: 'nena@example.ph' }],
] as const)('after a restart %s answers how long its token serves, or a new one', async (system, access) => {
  jest.replaceProperty(Platform, 'OS', system);
  jest.spyOn(TurboModuleRegistry, 'get').mockReturnValue({});
  isSignedIn = false;
  const { googleSignIn } = jest.requireActual<typeof import('./googleSignIn')>('./googleSignIn');
  googleSignIn.module?.configure({ webClientId: 'shop', offlineAccess: false, scopes: ['email'] });
  const both = [googleSignIn.module?.getAccess(), googleSignIn.module?.getAccess()];
  expect(await Promise.all(both)).toEqual([access, access]);
  expect(google.configure).toHaveBeenCalledWith(expect.objectContaining({ webClientId: 'shop' }));
});
