import { act, renderHook } from '@testing-library/react-native';
import { createElement, type ReactNode } from 'react';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { ScreenShownContext } from '@/ui/context/screenShown';
import { useLoaded } from './useLoaded';

type Asked = { of?: string; by?: string };

/** A screen whose store answers when it is told to. */
function open(first: Asked) {
  const questions: { asked: string; answer: (value: string | Error) => Promise<void> }[] = [];
  let isShown = true;
  const wrapper = ({ children }: { children: ReactNode }) =>
    createElement(ScreenShownContext, { value: isShown }, children);
  const screen = renderHook(
    ({ of, by }: Asked) =>
      useLoaded({
        of,
        by,
        domains: ['products'],
        load: () =>
          new Promise<string>((resolve, reject) => {
            const answer = (value: string | Error) =>
              act(async () => (value instanceof Error ? reject(value) : resolve(value)));
            questions.push({ asked: `${of} ${by ?? ''}`.trim(), answer });
          }),
      }),
    { initialProps: first, wrapper },
  );
  return {
    shows: () => [screen.result.current.state, screen.result.current.value],
    asked: () => questions.map(({ asked }) => asked),
    answer: (index: number, value: string | Error) => questions[index]?.answer(value),
    ask: (next: Asked) => screen.rerender(next),
    again: () => act(async () => screen.result.current.again()),
    cover(covered: boolean, last: Asked) {
      isShown = !covered;
      screen.rerender({ ...last });
    },
    announce: () =>
      act(async () => {
        cacheAsideService.publish(['products']);
        jest.advanceTimersByTime(32);
      }),
  };
}

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test("another filter keeps the list until its own is here, another branch shows nothing of the first one's", async () => {
  const screen = open({});
  expect([screen.shows(), screen.asked()]).toEqual([['loading', undefined], []]);
  screen.ask({ of: 'Makati' });
  await screen.answer(0, 'rice');
  expect(screen.shows()).toEqual(['ready', 'rice']);

  screen.ask({ of: 'Makati', by: 'drinks' });
  screen.ask({ of: 'Makati', by: 'bread' });
  expect(screen.shows()).toEqual(['ready', 'rice']);
  await screen.answer(2, 'pandesal');
  await screen.answer(1, 'juice');
  expect(screen.shows()).toEqual(['ready', 'pandesal']);

  screen.ask({ of: 'Cebu' });
  expect(screen.shows()).toEqual(['loading', undefined]);
  await screen.answer(3, 'mango');
  expect(screen.shows()).toEqual(['ready', 'mango']);
});

test('changes without a pause cannot keep the answer away, and cost one more question', async () => {
  const screen = open({ of: 'Makati' });
  for (let change = 0; change < 5; change += 1) await screen.announce();
  expect(screen.asked()).toHaveLength(1);
  await screen.answer(0, 'old');
  expect(screen.shows()).toEqual(['ready', 'old']);
  await screen.answer(1, 'new');
  expect([screen.shows(), screen.asked().length]).toEqual([['ready', 'new'], 2]);
});

test('a store that cannot be read is no empty one: what was shown stays, and asking again helps', async () => {
  const screen = open({ of: 'Makati' });
  await screen.answer(0, new Error('disk'));
  expect(screen.shows()).toEqual(['failed', undefined]);
  await screen.again();
  await screen.answer(1, 'rice');
  await screen.announce();
  await screen.answer(2, new Error('disk'));
  expect(screen.shows()).toEqual(['failed', 'rice']);
});

test('a screen under another one reads once, when it is shown again', async () => {
  const screen = open({ of: 'Makati' });
  await screen.answer(0, 'rice');
  screen.cover(true, { of: 'Makati' });
  await screen.announce();
  await screen.announce();
  expect(screen.asked()).toHaveLength(1);
  screen.cover(false, { of: 'Makati' });
  await screen.answer(1, 'bread');
  expect([screen.shows(), screen.asked().length]).toEqual([['ready', 'bread'], 2]);
});

test('a screen that is left open asks again when another day begins', async () => {
  jest.setSystemTime(new Date('2026-12-24T23:58:30+08:00'));
  const screen = open({ of: 'Makati' });
  await screen.answer(0, 'sales of the 24th');
  const wait = () => act(async () => jest.advanceTimersByTime(60_000));
  await wait();
  expect(screen.asked()).toHaveLength(1);
  await wait();
  await wait();
  expect(screen.asked()).toHaveLength(2);
});

test('what was read before the screen came stands there at once, and is asked for all the same', async () => {
  let drawn = 0;
  const goods = ['rice'];
  let answer = goods;
  const { result } = renderHook(() => {
    drawn += 1;
    return useLoaded({ of: 'Makati', load: async () => answer, known: () => goods });
  });
  expect(result.current).toMatchObject({ state: 'ready', value: goods });
  await act(async () => undefined);
  expect(drawn).toBe(1);
  answer = ['rice', 'eggs'];
  await act(async () => result.current.again());
  expect(result.current.value).toEqual(['rice', 'eggs']);
});

test('after a receipt that was found, another one that is nowhere is told as such', async () => {
  const sales: Record<string, string> = { 'RCP-1': 'rice' };
  const { result, rerender } = renderHook(
    ({ of }: { of: string }) => useLoaded({ of, load: async () => sales[of] }),
    { initialProps: { of: 'RCP-1' } },
  );
  await act(async () => undefined);
  expect(result.current).toMatchObject({ state: 'ready', value: 'rice' });
  rerender({ of: 'RCP-2' });
  await act(async () => undefined);
  expect(result.current).toMatchObject({ state: 'ready', value: undefined });
});
