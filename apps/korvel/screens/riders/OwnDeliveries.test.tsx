import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { deliveries, riders } from '@/apps/korvel/offline/riders/riderRecords';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { OwnDeliveries } from './OwnDeliveries';

const scope = { businessId: 'test-business', branchId: 'test-branch' };
const record = { ...scope, updatedAt: '' };

test.each([
  ['picked_up', 'Brought it back'],
  ['assigned', 'Remove'],
] as const)('nobody is given what was called off: %s', async (status, label) => {
  await openScreen(<OwnDeliveries scope={scope} />, { path: '/korvel/rider-dispatch', vertical: 'resto' });
  await riders.save([{ ...record, id: 'jun', displayName: 'Jun', isAvailable: true, active: true }]);
  const order = { orderId: 'bill', orderNumber: '401', toCollect: 0, isCalledOff: true };
  const assignedAt = new Date().toISOString();
  await deliveries.save([{ ...record, ...order, id: 'delivery', riderId: 'jun', status, assignedAt }]);
  fireEvent.press(await screen.findByText('Jun'));
  fireEvent.press(await screen.findByText(label));
  await screen.findByText('Nothing to deliver.');
  await waitFor(async () => expect((await deliveries.get(scope, 'delivery'))?.status).toBe('cancelled'));
});

test('the address is back that was pressed in place of another', async () => {
  await openScreen(<OwnDeliveries scope={scope} />, { path: '/korvel/rider-dispatch', vertical: 'resto' });
  await riders.save([{ ...record, id: 'jun', displayName: 'Jun', isAvailable: true, active: true }]);
  const carried = { ...record, riderId: 'jun', toCollect: 80, status: 'picked_up' } as const;
  const assignedAt = new Date().toISOString();
  const given = ['Purok 1', 'Purok 2'].map((address) => ({
    ...carried,
    assignedAt,
    pickedUpAt: assignedAt,
    address,
  }));
  await deliveries.save(
    given.map((each) => ({ ...each, id: each.address, orderId: each.address, orderNumber: '' })),
  );
  fireEvent.press(await screen.findByText('Jun'));
  // A thumb that taps twice finds the button of the next address in the same place.
  jest.spyOn(Date, 'now').mockReturnValue(Date.now());
  const tap = () =>
    fireEvent.press(screen.getAllByText('Given to customer')[0] as never, {
      nativeEvent: { pageX: 90, pageY: 250 },
    });
  await screen.findAllByText('Given to customer');
  tap();
  await screen.findByText('Not given yet');
  tap();
  fireEvent.press(screen.getByText('Not given yet'));
  await waitFor(() => expect(screen.getAllByText('Open map')).toHaveLength(2));
});
