import { redirectSystemPath } from './deepLinks';

test.each([
  ['', '/korvel'],
  ['/', '/korvel'],
  ['korvel:///', '/korvel'],
  ['/korvel?installedVertical=cafe', '/korvel?installedVertical=cafe'],
  ['korvel://korvel?installedVertical=cafe', '/korvel?installedVertical=cafe'],
  ['//auth-callback#access_token=1', '/korvel/auth-callback#access_token=1'],
  ['korvel://korvel/auth-callback?code=a%2Fb#x', '/korvel/auth-callback?code=a%2Fb#x'],
  ['QUIMBEX://auth-callback?code=1', '/korvel/auth-callback?code=1'],
  ['http://', '/korvel/login'],
])('%j opens %s', (path, route) => {
  expect(redirectSystemPath({ path })).toBe(route);
});

test.each([
  '/korvel/',
  '/KORVEL',
  '/korvel/pos?mode=quotation',
  'quimbex://korvel/pos',
  'https://shop.example.ph/korvel/login',
])('%s is left to the router', (path) => {
  expect(redirectSystemPath({ path })).toBe(path);
});
