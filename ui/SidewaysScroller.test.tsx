import { fireEvent, render, screen } from '@testing-library/react-native';
import { createRef } from 'react';
import { ScrollView, StyleSheet, Text } from 'react-native';
import { SidewaysScroller, type Strip } from './SidewaysScroller';

test('the arrow of a row that is too wide has a place of its own, and none where all is in sight', () => {
  render(
    <SidewaysScroller testID="strip">
      <Text>Hot Coffee</Text>
    </SidewaysScroller>,
  );
  const strip = () => screen.getByTestId('strip');
  const roomForArrow = () => StyleSheet.flatten(strip().props.style)?.marginRight ?? 0;
  fireEvent(strip(), 'layout', { nativeEvent: { layout: { width: 300 } } });
  fireEvent(strip(), 'contentSizeChange', 300, 40);
  expect(roomForArrow()).toBe(0);
  fireEvent(strip(), 'contentSizeChange', 500, 40);
  expect(roomForArrow()).toBeGreaterThanOrEqual(28);
});

test('whoever was led to the last choice sees all of it beside the arrow', () => {
  const scrollTo = jest.spyOn(ScrollView.prototype, 'scrollTo').mockImplementation();
  const strip = createRef<Strip>();
  render(<SidewaysScroller ref={strip} testID="strip" />);
  strip.current?.scrollTo({ x: 200 });
  scrollTo.mockClear();
  fireEvent(screen.getByTestId('strip'), 'layout', { nativeEvent: { layout: { width: 300 } } });
  fireEvent(screen.getByTestId('strip'), 'contentSizeChange', 500, 40);
  expect(scrollTo).toHaveBeenCalledWith({ x: 200, animated: false });
});
