import { act } from '@testing-library/react-native';
import { Stack, useLocalSearchParams } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { dismissToRoute, pushRoute, replaceRoute } from './openRoute';
import { showsOrders, useOpenTill } from './openTill';

function Till() {
  useOpenTill();
  return null;
}
const pages = {
  'korvel/_layout': () => <Stack />,
  'korvel/dashboard': () => null,
  'korvel/cash': () => null,
  'korvel/pos': () => (showsOrders(useLocalSearchParams<Record<string, string>>()) ? null : <Till />),
};
const cash = '/korvel/cash';
const orders = '/korvel/pos?workspace=tables';
const till = '/korvel/pos';

function openHome() {
  const app = renderRouter(pages, { initialUrl: '/korvel/dashboard' });
  const stack = () => app.getRouterState()?.routes[0]?.state?.routes[0]?.state?.routes ?? [];
  return {
    go: (open: typeof pushRoute, route: string) => act(() => open(route)),
    keys: () => stack().map(({ key }) => key),
    asked: () => app.getSearchParams(),
    path: app.getPathnameWithParams,
  };
}

test.each([
  { way: 'a menu', over: [cash], open: replaceRoute, route: till, asked: {} },
  { way: 'a banner', over: [cash, cash], open: pushRoute, route: till, asked: {} },
  { way: 'a bill to charge', over: [orders], open: pushRoute, route: `${till}?operationalOrderId=a%20b` },
  {
    way: 'a new dish',
    over: [cash],
    open: dismissToRoute,
    route: `${till}?mode=sale`,
    asked: { mode: 'sale' },
  },
])('whoever comes by $way is at the till that is open, with what they bring', async (each) => {
  const { over, open, route, asked = { operationalOrderId: 'a b' } } = each;
  const { go, keys, asked: brought } = openHome();
  await go(pushRoute, till);
  const before = keys();
  expect(before).toHaveLength(2);
  for (const page of over) await go(pushRoute, page);
  expect(keys()).toHaveLength(2 + over.length);
  await go(open, route);
  expect(keys()).toEqual(before);
  expect(brought()).toEqual(asked);
});

test('a till that takes an order for another day still does so when somebody comes back, and sells when it is opened from itself', async () => {
  const { go, path } = openHome();
  await go(pushRoute, `${till}?mode=advance-order`);
  await go(pushRoute, cash);
  await go(pushRoute, till);
  expect(path()).toBe(`${till}?mode=advance-order`);
  await go(replaceRoute, till);
  expect(path()).toBe(till);
});

test('the lists of orders and a quotation lie over the till, and a till that was closed is opened anew', async () => {
  const { go, keys, path } = openHome();
  await go(pushRoute, till);
  const [home, first] = keys();
  for (const route of [orders, `${till}?mode=quotation&openBuilder=1`]) await go(pushRoute, route);
  expect(keys().slice(0, 2)).toEqual([home, first]);
  expect(keys()).toHaveLength(4);
  await go(dismissToRoute, '/korvel/dashboard');
  await go(pushRoute, till);
  expect([keys().length, path()]).toEqual([2, till]);
  expect(keys()).not.toContain(first);
});
