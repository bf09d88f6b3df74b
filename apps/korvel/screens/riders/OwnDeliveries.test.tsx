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
