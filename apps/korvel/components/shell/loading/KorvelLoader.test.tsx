import { act, screen } from '@testing-library/react-native';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { KorvelLoader } from './KorvelLoader';

test('what is read at once shows no picture first, and what takes long does', async () => {
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate'] });
  await openScreen(<KorvelLoader module="inventory" />);
  expect(screen.queryByLabelText('Opening Inventory')).toBeNull();
  await act(async () => jest.advanceTimersByTime(500));
  expect(screen.getByLabelText('Opening Inventory')).toBeTruthy();
});
