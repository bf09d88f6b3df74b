/*
 * Checks the form modal from outside: the ways to close it, the height it takes from its content,
 * and which headings are translated. No real layout happens in these tests, so they send the
 * layout events and read the height from the card's style.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { Keyboard, Modal, StyleSheet, Text } from 'react-native';
import { setKorvelLanguage } from '@/ui/language/languageSetting';
import { KeyboardSafeFormModal } from './KeyboardSafeFormModal';

// The rest of the library stays real; only the insets are fixed, so that the room for the card is
// the same in every run.
jest.mock('react-native-safe-area-context', () => ({
  ...jest.requireActual('react-native-safe-area-context'),
  useSafeAreaInsets: () => ({ top: 24, bottom: 0, left: 0, right: 0 }),
}));

test('the back action first hides the keyboard, then asks to close', () => {
  const onClose = jest.fn();
  const keyboardVisible = jest.spyOn(Keyboard, 'isVisible').mockReturnValue(true);
  const dismiss = jest.spyOn(Keyboard, 'dismiss').mockImplementation(() => undefined);
  render(<KeyboardSafeFormModal visible title="Product" onClose={onClose} />);
  // React Native's `Modal` reports the back button of Android through `onRequestClose`, which this
  // event calls.
  const back = () => fireEvent(screen.UNSAFE_getByType(Modal), 'requestClose');
  back();
  expect([dismiss.mock.calls.length, onClose.mock.calls.length]).toEqual([1, 0]);
  keyboardVisible.mockReturnValue(false);
  back();
  // The count of `dismiss` stays at 1: with the keyboard gone, the second back action goes to
  // `onClose` alone.
  expect([dismiss.mock.calls.length, onClose.mock.calls.length]).toEqual([1, 1]);
});

test('the close button and the backdrop ask to close', () => {
  const onClose = jest.fn();
  render(<KeyboardSafeFormModal visible title="Product" onClose={onClose} alwaysFloating />);
  fireEvent.press(screen.getByLabelText('Close Product'));
  // "Close form" is the `closeName` that the modal gives its layer.
  fireEvent.press(screen.getByLabelText('Close form'));
  expect(onClose).toHaveBeenCalledTimes(2);
});

test('a dialog as high as its fields grows with what stands above and below them', () => {
  const form = (failure?: string) => (
    <KeyboardSafeFormModal
      visible
      title="Bill"
      onClose={() => undefined}
      alwaysFloating
      preferredHeight="content"
      testID="card"
      pinnedHeader={failure && <Text>{failure}</Text>}
      footer={<Text>Save</Text>}
    >
      <Text>Fields</Text>
    </KeyboardSafeFormModal>
  );
  const { rerender } = render(form());
  // The event climbs from the text to the nearest parent with an `onLayout`, which is the measured
  // frame part or the wrapper of the fields.
  const lies = (text: string, height: number) =>
    fireEvent(screen.getByText(text), 'layout', { nativeEvent: { layout: { height } } });
  const cardHeight = () => StyleSheet.flatten(screen.getByTestId('card').props.style).height;
  lies('Bill', 56);
  lies('Fields', 300);
  lies('Save', 64);
  const before = cardHeight();
  // 56 + 300 + 64 = 420, to which the padding around the fields is added.
  expect(before).toBeGreaterThanOrEqual(420);
  rerender(form('No network'));
  lies('No network', 90);
  expect(cardHeight()).toBe(before + 90);
});

test('a heading that somebody typed is no word of the app', () => {
  setKorvelLanguage('filipino');
  const close = () => undefined;
  render(<KeyboardSafeFormModal visible title="Apple" asTyped="title" subtitle="Payment" onClose={close} />);
  expect(screen.getByText('Apple')).toBeTruthy();
  expect(screen.getByText('Bayad')).toBeTruthy();
  // The language is a setting shared by the whole module, so it is put back for whatever runs
  // next.
  setKorvelLanguage('english');
});
