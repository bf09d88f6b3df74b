import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { sayOfClock } from '@/apps/korvel/offline/store/believedClock';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { confirmClock, doubtfulDays, lookAtClock } from './doubtfulDates';

const mockTell = jest.fn();
jest.mock('@/platform/cloud/openCloud', () => ({ openCloud: async () => ({ rpc: mockTell }) }));

const branch = { businessId: 'shop', branchId: 'main' };
const HOUR = 3_600_000;

const sold = (id: string, deviceId: string, after: number, isDateDoubtful?: boolean) =>
  ({
    ...branch,
    id,
    deviceId,
    isDateDoubtful,
    createdAt: new Date(Date.now() + after).toISOString(),
    status: 'completed',
    total: 10,
    items: [],
    payments: [],
  }) as unknown as SaleTransaction;

test('nobody is asked for the day of what a right clock has dated: by the word of the cloud, or at another till', async () => {
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const here = await getOrCreateDeviceId();
  // After a long rest somebody sells before the cloud has said what time it is.
  await salesLedger.save([sold('first', here, 0, true)]);
  mockTell.mockImplementation(async () => ({ data: new Date().toISOString() }));
  expect(await lookAtClock()).toEqual({ is: 'right' });
  expect(await doubtfulDays(branch)).toEqual([]);

  // This clock is hours behind, on the same day: that of the other till is right.
  await sayOfClock(true);
  await salesLedger.save([sold('theirs', 'another till', 3 * HOUR), sold('own', here, 40 * 24 * HOUR)]);
  await confirmClock();
  expect((await doubtfulDays(branch)).map(({ id }) => id)).toEqual(['own']);
});
