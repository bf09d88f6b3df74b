import { fireEvent, render, screen } from '@testing-library/react-native';
import { Keyboard, Modal } from 'react-native';
import { KeyboardSafeFormModal } from './KeyboardSafeFormModal';

jest.mock('react-native-safe-area-context', () => ({
  useSafeAreaInsets: () => ({ top: 24, bottom: 0, left: 0, right: 0 }),
}));

test('the back action first hides the keyboard, then asks to close', () => {
  const onClose = jest.fn();
  const keyboardVisible = jest.spyOn(Keyboard, 'isVisible').mockReturnValue(true);
  const dismiss = jest.spyOn(Keyboard, 'dismiss').mockImplementation(() => undefined);
  render(<KeyboardSafeFormModal visible title="Product" onClose={onClose} />);
  const back = () => fireEvent(screen.UNSAFE_getByType(Modal), 'requestClose');
  back();
  expect([dismiss.mock.calls.length, onClose.mock.calls.length]).toEqual([1, 0]);
  keyboardVisible.mockReturnValue(false);
  back();
  expect([dismiss.mock.calls.length, onClose.mock.calls.length]).toEqual([1, 1]);
});

test('the close button and the backdrop ask to close', () => {
  const onClose = jest.fn();
  render(<KeyboardSafeFormModal visible title="Product" onClose={onClose} alwaysFloating />);
  fireEvent.press(screen.getByLabelText('Close Product'));
  fireEvent.press(screen.getByLabelText('Close form'));
  expect(onClose).toHaveBeenCalledTimes(2);
});
