import { act, renderHook, waitFor } from '@testing-library/react-native';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { useRecordPages } from './useRecordPages';

/** A store of numbers, and what it was asked for. */
function openStore(count: number) {
  const records = Array.from({ length: count }, (_, index) => index);
  const asked: string[] = [];
  return {
    records,
    asked,
    async page(after: string | null, limit: number) {
      asked.push(`${limit} after ${after}`);
      const from = after === null ? 0 : records.indexOf(Number(after)) + 1;
      const found = records.slice(from, from + limit);
      return { records: found, next: from + limit < records.length ? String(found.at(-1)) : null };
    },
    count: async () => records.length,
  };
}

test('a long list opens with its first page, grows as it is scrolled, and stays as long when something changes', async () => {
  const store = openStore(50_000);
  const { result, rerender } = renderHook(
    ({ by }: { by: string }) => useRecordPages({ of: 'Makati', by, domains: ['products'], ...store }),
    { initialProps: { by: 'name' } },
  );
  const shows = (count: number) => waitFor(() => expect(result.current.value).toHaveLength(count));
  await shows(50);
  await waitFor(() => expect(result.current.total).toBe(50_000));
  expect(store.asked).toEqual(['50 after null']);

  await act(async () => {
    result.current.more?.();
    result.current.more?.();
  });
  await shows(100);
  await act(async () => result.current.more?.());
  await shows(150);
  expect(result.current.value).toEqual(store.records.slice(0, 150));
  expect(store.asked).toHaveLength(3);

  store.records.unshift(-1);
  act(() => cacheAsideService.publish(['products']));
  await waitFor(() => expect(result.current.value?.[0]).toBe(-1));
  expect(result.current.value).toEqual(store.records.slice(0, 150));

  rerender({ by: 'price' });
  await shows(50);
  expect(await result.current.all?.()).toEqual(store.records);
});

test('a short list has nothing more to load', async () => {
  const { result } = renderHook(() => useRecordPages({ of: 'Makati', ...openStore(3) }));
  await waitFor(() => expect(result.current.value).toHaveLength(3));
  expect(result.current.more).toBeUndefined();
});
