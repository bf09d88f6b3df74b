import { fireEvent, render, screen } from '@testing-library/react-native';
import { DateInput } from './DateInput';

beforeEach(() => jest.useFakeTimers({ now: new Date(2026, 5, 15, 9) }));
afterEach(() => jest.useRealTimers());

function open(value: string) {
  const onChange = jest.fn();
  render(<DateInput label="Due date" value={value} onChange={onChange} />);
  fireEvent.press(screen.getByLabelText('Due date'));
  return onChange;
}

test('a leap day opens its own month; a day of it is reported and closes the calendar', () => {
  const onChange = open('2024-02-29');
  expect(screen.getByText('February 2024')).toBeTruthy();
  expect(screen.getByLabelText('February 29, 2024')).toBeSelected();
  fireEvent.press(screen.getByLabelText('February 1, 2024'));
  expect(onChange.mock.calls).toEqual([['2024-02-01']]);
  expect(screen.queryByText('February 2024')).toBeNull();
});

test('a text that is no date opens the current month, and can be cleared', () => {
  const onChange = open('2023-02-29');
  expect(screen.getByText('Choose date')).toBeTruthy();
  expect(screen.getByText('June 2026')).toBeTruthy();
  expect(screen.queryAllByRole('button', { selected: true })).toEqual([]);
  fireEvent.press(screen.getByText('Clear'));
  expect(onChange.mock.calls).toEqual([['']]);
});

test('a year outside the list is offered, and jumps within the same month', () => {
  const onChange = open('1850-07-04');
  fireEvent.press(screen.getByLabelText('Choose year'));
  expect(screen.getByLabelText('Year 1850')).toBeSelected();
  fireEvent.press(screen.getByLabelText('Year 2030'));
  fireEvent.press(screen.getByLabelText('Previous month'));
  expect(screen.getByText('June 2030')).toBeTruthy();
  fireEvent.press(screen.getByText('Today'));
  expect(onChange.mock.calls).toEqual([['2026-06-15']]);
});

test('closing without a choice reports nothing', () => {
  const onChange = open('');
  fireEvent.press(screen.getByLabelText('Next month'));
  fireEvent.press(screen.getByLabelText('Close calendar'));
  expect(onChange).not.toHaveBeenCalled();
  fireEvent.press(screen.getByLabelText('Due date'));
  expect(screen.getByText('June 2026')).toBeTruthy();
});
