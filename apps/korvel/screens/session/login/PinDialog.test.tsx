import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { PinDialog } from './PinDialog';

test('a wrong PIN is checked once, told, and gone from the field', async () => {
  const onEnter = jest.fn(async () => 'That PIN is not right.');
  render(
    <PinDialog
      name="Ben"
      hint="Enter your quick PIN"
      accent="#000000"
      onClose={jest.fn()}
      onEnter={onEnter}
    />,
  );
  for (const digit of ['1', '2', '0', '4']) fireEvent.press(screen.getByText(digit));
  await act(async () => {
    fireEvent.press(screen.getByText('Continue'));
    fireEvent.press(screen.getByText('Continue'));
  });
  expect(onEnter.mock.calls).toEqual([['1204']]);
  expect(screen.getByText('That PIN is not right.')).toBeTruthy();
  expect(screen.getByLabelText('PIN').props.value).toBe('');
});
