import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { type ComponentProps, useState } from 'react';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { ReleaseDialog } from './ReleaseDialog';

type Order = ComponentProps<typeof ReleaseDialog>['order'];

const orderOf = (lines: Readonly<Record<string, number>>, released: Order['released'] = {}): Order => ({
  orderNumber: 'Q-1',
  customerName: 'Pedro',
  released,
  lines: Object.entries(lines).map(([id, quantity]) => ({
    id,
    name: id,
    catalogItemId: id,
    productId: id,
    unitPrice: 1,
    quantity,
    lineTotal: quantity,
    seq: 1,
    at: '',
    deviceId: 'till',
    status: 'draft' as const,
  })),
});

const release = jest.fn(async () => undefined);
let change: (order: Order) => void = () => undefined;

function AtCounter() {
  const [order, setOrder] = useState(orderOf({ Cement: 1, Sand: 5, Pipe: 4 }));
  change = setOrder;
  return <ReleaseDialog order={order} status="picked_up" release={release} onClose={() => undefined} />;
}

test('an order that another counter changes while its goods are handed over lets go of what is left by then', async () => {
  await openScreen(<AtCounter />, { vertical: 'hardware' });
  const typed = await screen.findByLabelText('Quantity for Pipe');
  await act(async () => fireEvent.changeText(typed, '2'));
  await act(async () => change(orderOf({ 'More cement': 10, Sand: 5, Pipe: 4 }, { Sand: 3 })));
  await act(async () => fireEvent.press(screen.getAllByText('Hand over goods').at(-1) as never));
  await waitFor(() => expect(release).toHaveBeenCalled());
  expect(release).toHaveBeenCalledWith({
    claimedBy: 'Pedro',
    quantities: { 'More cement': 10, Sand: 2, Pipe: 2 },
  });
});
