import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { type ReactNode, useState } from 'react';
import { Text } from 'react-native';
import { KorvelScreenCrashBoundary } from './KorvelScreenCrashBoundary';

const mockReload = jest.fn();
const mockTab = new Map<string, string>();
jest.mock('@/platform/page/webPage', () => ({
  webPage: {
    reload: () => mockReload(),
    readLocalStorage: () => null,
    readCookie: () => null,
    setLanguage: () => undefined,
    readTabStorage: (key: string) => mockTab.get(key) ?? null,
    writeTabStorage: (key: string, value: string) => mockTab.set(key, value),
  },
}));
jest.mock('expo-router', () => ({ router: { replace: jest.fn() } }));

const errors = jest.spyOn(console, 'error').mockImplementation(() => undefined);
afterAll(() => errors.mockRestore());

let crash: { thrown: unknown } | null;
let built: number;

function Till() {
  const [number] = useState(() => {
    built += 1;
    return built;
  });
  if (crash) throw crash.thrown;
  return <Text>{`Till ${number}`}</Text>;
}

const page = (routeKey: string, frame?: (props: { children: ReactNode }) => ReactNode) => (
  <KorvelScreenCrashBoundary routeKey={routeKey} frame={frame}>
    <Till />
  </KorvelScreenCrashBoundary>
);

beforeEach(() => {
  crash = null;
  built = 0;
});

test.each([
  [new Error('first line\r\nsecond line'), 'Reference: first line second line'],
  ['plain text', 'Reference: plain text'],
  [null, 'Reference: Unknown screen error'],
  [new Error('x'.repeat(300)), `Reference: ${'x'.repeat(180)}`],
])('a screen that breaks names its reason (%#)', async (thrown, reference) => {
  crash = { thrown };
  await render(page('/korvel/pos'));
  expect(screen.getByText(reference)).toBeTruthy();
  expect(errors).toHaveBeenCalledWith(
    '[Korvel screen boundary]',
    '/korvel/pos',
    reference.replace('Reference: ', ''),
    expect.anything(),
  );
});

test('a retry and another route build the screen anew; a change of route alone does not', async () => {
  await render(page('/korvel/pos'));
  await screen.rerender(page('/korvel/cash'));
  expect(screen.getByText('Till 1')).toBeTruthy();

  crash = { thrown: new Error('no total') };
  await screen.rerender(page('/korvel/cash'));
  crash = null;
  await fireEvent.press(await screen.findByText('Retry screen'));
  const retried = await screen.findByText(/^Till/);
  expect(retried).not.toHaveTextContent('Till 1');

  crash = { thrown: new Error('no total') };
  await screen.rerender(page('/korvel/cash'));
  expect(screen.getByText('This screen stopped safely')).toBeTruthy();
  crash = null;
  await screen.rerender(page('/korvel/inventory'));
  expect(screen.getByText(/^Till/)).toBeTruthy();
});

test('a frame that is broken too leaves the card, and its retry the screen', async () => {
  crash = { thrown: new Error('no menu') };
  await render(
    page('/korvel/pos', () => {
      throw new Error('no menu');
    }),
  );
  crash = null;
  await fireEvent.press(screen.getByText('Retry screen'));
  expect(await screen.findByText(/^Till/)).toBeTruthy();
});

test('a screen whose code an update took away loads the page anew by itself, and only once', async () => {
  const gone = Object.assign(new Error('Loading module web/pos.js failed'), { name: 'AsyncRequireError' });
  crash = { thrown: gone };
  const first = await render(page('/korvel/reports'));
  await waitFor(() => expect(mockReload).toHaveBeenCalledTimes(1));
  expect(screen.queryByText('This screen stopped safely')).toBeNull();
  await first.unmount();
  await render(page('/korvel/reports'));
  expect(await screen.findByText('This screen stopped safely')).toBeTruthy();
  expect(mockReload).toHaveBeenCalledTimes(1);
});
