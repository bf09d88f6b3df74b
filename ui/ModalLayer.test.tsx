import { act, render, screen } from '@testing-library/react-native';
import { DeviceEventEmitter, StyleSheet, Text } from 'react-native';
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context';
import { KeyboardRoom, useWindowRoom } from '@/platform/app/KeyboardRoom';
import { AppText } from './AppText';
import { ScreenShownContext } from './context/screenShown';
import { ModalLayer } from './ModalLayer';

test('a layer lies over its own page alone, and over that again after Back', async () => {
  const shop = (isShown: boolean) => (
    <ScreenShownContext value={isShown}>
      <ModalLayer visible name="Customer" closeName="Close" onClose={() => undefined}>
        <AppText>Owed on account</AppText>
      </ModalLayer>
    </ScreenShownContext>
  );
  const app = await render(shop(true));
  for (const isShown of [false, true]) {
    await app.rerender(shop(isShown));
    expect(screen.queryAllByText('Owed on account')).toHaveLength(Number(isShown));
  }
});

const WINDOW = 1334;
const KEYBOARD = 500;

const Footer = () => (
  <Text>{`${useWindowRoom().height} high, ${useSafeAreaInsets().bottom} above the phone's edge`}</Text>
);

function Form({ isOpen = false }) {
  return (
    <SafeAreaInsetsContext value={{ top: 24, bottom: 34, left: 0, right: 0 }}>
      <KeyboardRoom>
        <Footer />
      </KeyboardRoom>
      <ModalLayer visible={isOpen} name="Customer" closeName="Close" onClose={() => undefined}>
        <Text>Name</Text>
      </ModalLayer>
    </SafeAreaInsetsContext>
  );
}

/** What the keyboard covers of the window around a text. */
const coveredAround = (text: string) => {
  let view = screen.getByText(text).parent;
  while (view && StyleSheet.flatten(view.props.style)?.paddingBottom === undefined) view = view.parent;
  return StyleSheet.flatten(view?.props.style).paddingBottom;
};

test('a page and a card over it end where the phone’s keyboard begins, also one that opens later', () => {
  render(<Form />);
  screen.getByText("1334 high, 34 above the phone's edge");
  const endCoordinates = { screenX: 0, screenY: WINDOW - KEYBOARD, width: 750, height: KEYBOARD };
  act(() => DeviceEventEmitter.emit('keyboardWillShow', { duration: 0, endCoordinates }));
  const page = "834 high, 0 above the phone's edge";
  expect(coveredAround(page)).toBe(KEYBOARD);
  screen.rerender(<Form isOpen />);
  expect(coveredAround('Name')).toBe(KEYBOARD);
  act(() => DeviceEventEmitter.emit('keyboardWillHide', { duration: 0, endCoordinates }));
  expect(coveredAround('Name')).toBe(0);
  screen.getByText("1334 high, 34 above the phone's edge");
});
