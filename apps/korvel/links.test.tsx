import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { act } from '@testing-library/react-native';
import { renderRouter } from 'expo-router/testing-library';
import * as nativeIntent from '@/apps/korvel/routes/+native-intent';
import { tilesOf } from '@/apps/korvel/services/dashboard/menuTiles';
import { BUSINESS_VERTICALS } from '@/apps/korvel/services/editions/businessVerticals';
import { getBottomBarItems, ORDER_TAKING_ITEMS } from '@/apps/korvel/services/navigation/bottomBar';
import { getAllowedRoutes } from '@/apps/korvel/services/navigation/navigation';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { KORVEL_ROLES } from './offline/session/roles';
import { getKorvelLandingRoute } from './services/session/rights/permissionTable';

const linking: typeof import('expo-linking') = jest.requireMock('expo-linking');

test.each([
  ['korvel://korvel/pos?workspace=tables', '/korvel/pos', { workspace: 'tables' }],
  ['quimbex://korvel/pos', '/korvel/pos', {}],
  ['quimbex://auth-callback?code=1', '/korvel/auth-callback', { code: '1' }],
  ['korvel://', '/korvel', {}],
])('the phone opens %s on %s', async (url, path, parameters) => {
  const listen = jest.spyOn(linking, 'addEventListener');
  const page = () => null;
  const app = renderRouter({
    index: page,
    'korvel/index': page,
    'korvel/pos': page,
    'korvel/auth-callback': page,
    // The router takes a module here, which its types leave out.
    '+native-intent': nativeIntent as never,
  });
  const hear = listen.mock.lastCall?.[1];
  await act(async () => hear?.({ url, nativeEvent: {} as never }));
  expect(app.getPathname()).toBe(path);
  expect(app.getSearchParams()).toEqual(parameters);
});

function hasPage(route: string): boolean {
  const place = join(__dirname, 'routes', cleanKorvelRoute(route));
  return [`${place}.tsx`, join(dirname(place), '[...page].tsx')].some(existsSync);
}

test.each(BUSINESS_VERTICALS)('every entry and tile of $name leads to a page', (vertical) => {
  const offered = KORVEL_ROLES.flatMap((role) => [
    getKorvelLandingRoute(role),
    ...getAllowedRoutes(role, getKorvelPermissions(role), vertical.id),
    ...getBottomBarItems(vertical, role, getKorvelPermissions(role)).map(({ route }) => route),
  ]);
  const { pageNames, pagePictures, pageIcons } = vertical;
  const others = [
    ...[...ORDER_TAKING_ITEMS, ...tilesOf(vertical)].map(({ route }) => route),
    ...Object.keys({ ...pageNames, ...pagePictures, ...pageIcons }),
  ];
  expect([...offered, ...others].filter((route) => !hasPage(route))).toEqual([]);
});
