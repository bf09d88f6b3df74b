import { fireEvent, render, screen } from '@testing-library/react-native';
import { MarkupTools } from './MarkupTools';

test.each([
  [12.5, '13.75'],
  // Rice by the gram: a centavo more would be a quarter of its cost.
  [0.04, '0.044'],
])('ten percent more than ₱%d are ₱%s', async (cost, price) => {
  const onPrice = jest.fn();
  await render(<MarkupTools cost={cost} onPrice={onPrice} />);
  await fireEvent.press(screen.getByText('+10%'));
  expect(onPrice).toHaveBeenCalledWith(price);
});
