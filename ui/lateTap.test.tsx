/*
 * Presses real `Tappable`s in and below a `ModalLayer` to see which taps `isLateTap` drops. A tap
 * is dropped when it follows a change on the screen at once and lands where the last accepted one
 * did. Place and time of that tap are kept between the tests, so each one first makes the tap that
 * it compares with.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { ModalLayer } from './ModalLayer';
import { Tappable } from './Tappable';

// Faked timers move `Date.now` too, by which taps and changes are timed.
beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('a second tap in one place does nothing to what a layer has uncovered, and the next one does', async () => {
  const onPress = jest.fn();
  const onSave = jest.fn();
  const shop = (isOpen: boolean) => (
    <>
      <Tappable aria-label="Soap" onPress={onPress} />
      <ModalLayer visible={isOpen} name="Count" closeName="Close" onClose={() => undefined}>
        <Tappable aria-label="Save" onPress={onSave} />
      </ModalLayer>
    </>
  );
  const tap = (name: string, pageX: number) =>
    fireEvent.press(screen.getByLabelText(name), { nativeEvent: { pageX, pageY: 300 } });
  const app = await render(shop(true));
  // Both are meant for what has just come.
  for (let times = 0; times < 2; times++) {
    jest.advanceTimersByTime(100);
    tap('Save', 180);
  }
  expect(onSave).toHaveBeenCalledTimes(2);
  await app.rerender(shop(false));
  jest.advanceTimersByTime(200);
  // Late: 200 ms after the layer went, under the 350, and 4 points from the last tap, under the
  // 24.
  tap('Soap', 184);
  expect(onPress).not.toHaveBeenCalled();
  // 120 points away, so it counts. The next one is on the same spot, but 400 ms after the change.
  tap('Soap', 60);
  jest.advanceTimersByTime(200);
  tap('Soap', 60);
  expect(onPress).toHaveBeenCalledTimes(2);
  // The phone's clock ran ahead, and is put right.
  await app.rerender(shop(true));
  await app.rerender(shop(false));
  jest.setSystemTime(Date.now() - 3_600_000);
  // Same place and no newer tap: it counts only because the time now lies before that of the
  // change.
  tap('Soap', 60);
  expect(onPress).toHaveBeenCalledTimes(3);
});

test.each([
  ['a double click', 2, 0],
  ['two clicks', 1, 1],
])('%s of a mouse on what has opened, and on what lies there then', async (_, detail, times) => {
  const onPress = jest.fn();
  const shop = (isOpen: boolean) => (
    <ModalLayer visible={isOpen} name="Paid" closeName="Close" onClose={() => undefined}>
      <Tappable aria-label="New Sale" onPress={onPress} />
    </ModalLayer>
  );
  const app = await render(shop(true));
  const place = { pageX: 400, pageY: 500, pointerType: 'mouse' };
  fireEvent.press(screen.getByLabelText('New Sale'), { nativeEvent: { ...place, detail: 1 } });
  await app.rerender(shop(false));
  await app.rerender(shop(true));
  // Forgets the first click, so that only the second is counted. No time passes between them: for
  // a mouse, `detail` decides alone.
  onPress.mockClear();
  fireEvent.press(screen.getByLabelText('New Sale'), { nativeEvent: { ...place, detail } });
  expect(onPress).toHaveBeenCalledTimes(times);
});
