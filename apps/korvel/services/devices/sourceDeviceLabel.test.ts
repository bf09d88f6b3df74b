import { terminalLabel } from '@/apps/korvel/services/orders/rows/orderRow';
import { setDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';
import { sourceDeviceLabel } from './sourceDeviceLabel';

jest.mock('@/apps/korvel/offline/devices/deviceId', () => ({
  getOrCreateDeviceId: async () => '2a46d73b-88f6-0491952c1-6f1a',
}));

test('a waiter’s phone is told from the others, and from the counters', async () => {
  const branch = { businessId: 'shop', branchId: 'main' };
  expect(terminalLabel(await sourceDeviceLabel(branch))).toBe('Main');
  await setDeviceMode('order_taker');
  expect(terminalLabel(await sourceDeviceLabel(branch))).toBe('Order Taker 6F1A');
  expect(['Order Taker 02', 'pos #3'].map((label) => terminalLabel(label))).toEqual(['POS-2', 'POS-3']);
});
