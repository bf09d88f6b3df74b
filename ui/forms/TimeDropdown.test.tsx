/*
 * Opens the time field in both its forms, picks entries in the clock and checks what is shown and
 * what is reported.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { TimeDropdown } from './TimeDropdown';

/** The hour list stands before the minute list. */
function pressEntry(digits: string, list: 'hour' | 'minute') {
  // Both lists have to hold the digits, as they do for 15 and 23. A single match would be taken
  // for the hour, and asking for the minute would throw.
  const [hour, minute] = screen.getAllByRole('radio', { name: digits });
  const entry = list === 'hour' ? hour : minute;
  if (!entry) throw new Error(`No ${list} ${digits}`);
  fireEvent.press(entry);
}

test('an empty field shows no digits, opens at eight and reports the chosen time', () => {
  const onChange = jest.fn();
  render(<TimeDropdown label="Time in" value="" onChange={onChange} />);
  expect(screen.getAllByText('--')).toHaveLength(2);
  expect(screen.getByText('Choose time')).toBeTruthy();
  fireEvent.press(screen.getByLabelText('Time in hour'));
  expect(screen.getByText('Use 08:00')).toBeTruthy();
  pressEntry('15', 'minute');
  // Picking an entry changes only the text of the button; the time is reported once that button is
  // pressed.
  expect(onChange).not.toHaveBeenCalled();
  fireEvent.press(screen.getByText('Use 08:15'));
  expect(onChange.mock.calls).toEqual([['08:15']]);
});

test('the compact box shows what it was given, and a dismissed choice is forgotten', () => {
  const onChange = jest.fn();
  render(<TimeDropdown value="7:30" onChange={onChange} compact allowClear={false} />);
  // "7:30" lacks its leading zero: the box shows it as it is, but the clock cannot read it and
  // opens at 08:00.
  fireEvent.press(screen.getByLabelText('Time 7:30'));
  expect(screen.queryByText('Clear')).toBeNull();
  pressEntry('23', 'hour');
  fireEvent.press(screen.getByLabelText('Close time picker'));
  fireEvent.press(screen.getByLabelText('Time 7:30'));
  expect(screen.getByText('Use 08:00')).toBeTruthy();
  expect(onChange).not.toHaveBeenCalled();
});
