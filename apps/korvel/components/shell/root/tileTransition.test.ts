/*
 * Runs transitions against a fake page whose route, text and shell title are plain fields, and
 * counts the scenes that are held. The tests change those fields step by step and let fake time
 * pass, so that the periodic check, the time limit or an explicit signal ends the hold.
 */
import type { RouteScene } from '@/platform/page/routeScene.types';
import { markKorvelTileTransitionReady, runKorvelTileTransition } from './tileTransition';

/**
 * Both texts are longer than the 40 characters that a drawn screen must exceed, and they differ,
 * so a change from one to the other counts as new content.
 */
const sales = 'Transactions of today, all of them, with their totals and their receipts';
const stock = 'Inventory of the main branch, with every product and its stock on hand';

/** A page whose route, text and screen the test changes by hand. */
const page = { path: '', text: '', title: '' as string | null, held: 0 };

jest.mock('@/platform/page/routeScene', () => ({
  routeScene: {
    path: () => page.path,
    text: () => page.text,
    screen: () => (page.title === null ? null : { title: page.title, height: 600 }),
    freeze() {
      // One hold counts 1 and its removal brings it back to 0; a hold removed twice would show as
      // -1.
      page.held += 1;
      return () => {
        page.held -= 1;
      };
    },
    cover: () => null,
    hasPersistentShell: () => false,
    clearPersistentShell() {},
    captureFrame: null,
  } satisfies RouteScene,
}));

function show(changes: Partial<typeof page>) {
  Object.assign(page, changes);
  // Checks are at most 16 ms apart, so 20 ms let at least one of them see the change.
  jest.advanceTimersByTime(20);
}

beforeEach(() => {
  jest.useFakeTimers();
  Object.assign(page, { path: '/korvel/transactions', text: sales, title: 'Transactions', held: 0 });
});
afterEach(() => {
  // Must run while the timers are still fake. A scene left behind by a failed test is released by
  // its own time limit here, before the next test starts.
  jest.runOnlyPendingTimers();
  jest.useRealTimers();
});

test('the screen that was left stays in sight until its successor has drawn', () => {
  runKorvelTileTransition('/korvel/inventory?openAdd=1', () => {
    page.path = '/korvel/inventory';
  });
  expect(page.held).toBe(1);
  show({ text: 'Opening…', title: null });
  expect(page.held).toBe(1);
  // The text would do now, but an empty title still marks the shell as unfinished.
  show({ text: stock, title: '' });
  expect(page.held).toBe(1);
  show({ title: 'Inventory' });
  expect(page.held).toBe(0);
});

test('a destination that never shows anything is covered for five seconds at most', () => {
  runKorvelTileTransition('/korvel/inventory', () => {
    page.path = '/korvel/inventory';
  });
  show({ text: 'Empty' });
  // The call of show has spent 20 ms, so this reaches 4999, one short of the limit. The text
  // "Empty" is too short to end the hold earlier.
  jest.advanceTimersByTime(4979);
  expect(page.held).toBe(1);
  jest.advanceTimersByTime(1);
  expect(page.held).toBe(0);
});

// A missing shell is accepted for the login only because that is not the route that was asked for.
test.each([
  ['another screen of the shell', { path: '/korvel/pos', text: stock, title: 'POS' }],
  ['a page without the shell', { path: '/korvel/login', text: stock, title: null }],
])('whoever is sent on to %s sees it at once', (_, sentTo) => {
  runKorvelTileTransition('/korvel/operations', () => {
    page.path = '/korvel/operations';
  });
  show(sentTo);
  expect(page.held).toBe(0);
});

test('a screen that opens itself again is not covered, nor is one that could not be left', () => {
  const warn = jest.spyOn(console, 'warn').mockImplementation();
  runKorvelTileTransition('/korvel/transactions?tab=refunds', () => {});
  expect(page.held).toBe(0);
  // The scene is held before the navigation throws, so the failure itself has to release it.
  runKorvelTileTransition('/korvel/inventory', () => {
    throw new Error('no such route');
  });
  expect(page.held).toBe(0);
  expect(warn).toHaveBeenCalledTimes(1);
  warn.mockRestore();
});

test('a signal counts for the route on screen only', () => {
  runKorvelTileTransition('/korvel/inventory', () => {});
  // With the new text in place, only the route still keeps the signal from counting. No time
  // passes in this test, so the periodic check cannot be what ends the hold.
  page.text = stock;
  markKorvelTileTransitionReady('/korvel/inventory/?openAdd=1');
  expect(page.held).toBe(1);
  page.path = '/korvel/inventory';
  markKorvelTileTransitionReady('/korvel/inventory');
  expect(page.held).toBe(0);
});
