/*
 * Tests the table pager and the performance list by rendering them. The pager is checked for its
 * summary text and its callbacks, the list for the settings that reach the inner FlatList on
 * devices with different amounts of memory.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { FlatList, Text } from 'react-native';
import { nativeModules } from '@/platform/device/nativeModules';
import { devicePerformanceService } from '@/ui/runtime/devicePerformance';
import { PerformanceFlatList } from './PerformanceFlatList';
import { TablePagination } from './TablePagination';

// Covers the smallest table that gets a pager, and pages below and beyond the range, which are
// pulled back to the first and last.
test.each([
  [5, 1, 2, null],
  [6, 1, undefined, '1-6 of 6 · Page 1 / 1'],
  [45, 0, undefined, '1-20 of 45 · Page 1 / 3'],
  [45, 3, undefined, '41-45 of 45 · Page 3 / 3'],
  [45, 9, undefined, '41-45 of 45 · Page 3 / 3'],
])('%i rows on page %i', (totalItems, page, pageSize, summary) => {
  render(
    <TablePagination totalItems={totalItems} page={page} pageSize={pageSize} onPageChange={jest.fn()} />,
  );
  // A pager that is not rendered gives null here, which matches the first case.
  expect(screen.queryByText(/Page/)?.props.children ?? null).toBe(summary);
});

test('the pager stops at both ends', () => {
  const onPageChange = jest.fn();
  const { rerender } = render(<TablePagination totalItems={45} page={1} onPageChange={onPageChange} />);
  fireEvent.press(screen.getByLabelText('Previous table page'));
  fireEvent.press(screen.getByLabelText('Next table page'));
  rerender(<TablePagination totalItems={45} page={3} onPageChange={onPageChange} />);
  fireEvent.press(screen.getByLabelText('Next table page'));
  fireEvent.press(screen.getByLabelText('Previous table page'));
  // The presses on disabled buttons leave no call: page 1 yields only Next to 2, and page 3 only
  // Previous to 2.
  expect(onPageChange.mock.calls).toEqual([[2], [2]]);
});

/**
 * Swaps in a fake native module and awaits the refresh, so that the service holds the new profile
 * before the list is rendered. The fake stays in place until the next call replaces it.
 */
async function becomeDevice(totalMemoryBytes: number) {
  nativeModules.devicePerformance = { getProfile: async () => ({ totalMemoryBytes }) };
  await devicePerformanceService.refresh();
}

// The last case shows that the limits are ceilings: a caller asking for 4 rows keeps 4 and is not
// raised to 8.
test.each([
  ['plenty of memory', 8 * 1024 ** 3, 20, { initialNumToRender: 20, maxToRenderPerBatch: 10, windowSize: 7 }],
  ['3 GiB', 3 * 1024 ** 3, 20, { initialNumToRender: 8, maxToRenderPerBatch: 6, windowSize: 5 }],
  ['3 GiB and a modest caller', 3 * 1024 ** 3, 4, { initialNumToRender: 4 }],
])('a list on a device with %s', async (_, memory, initialNumToRender, settings) => {
  await becomeDevice(memory);
  render(
    <PerformanceFlatList
      data={[1]}
      renderItem={({ item }) => <Text>{item}</Text>}
      initialNumToRender={initialNumToRender}
    />,
  );
  expect(screen.UNSAFE_getByType(FlatList).props).toMatchObject(settings);
});
