import { render } from '@testing-library/react-native';
import { weeklyReportEmailService } from '@/apps/korvel/services/reports/weeklyReportEmailService';
import { WeeklyReportHost } from './WeeklyReportHost';

let mockRole = 'cashier';
jest.mock('@/apps/korvel/components/session/KorvelAccessProvider', () => ({
  useVerifiedKorvelSession: () => ({ role: mockRole, businessId: 'shop', branchId: 'main' }),
}));

test('the weekly report is looked after as long as an owner is here, and by no cashier', async () => {
  jest.useFakeTimers();
  const send = jest.spyOn(weeklyReportEmailService, 'sendIfDue').mockResolvedValue({ sent: true });
  const here = await render(<WeeklyReportHost />);
  await jest.advanceTimersByTimeAsync(3_600_000);
  expect(send).not.toHaveBeenCalled();
  mockRole = 'owner';
  await here.rerender(<WeeklyReportHost />);
  await jest.advanceTimersByTimeAsync(1000);
  expect(send.mock.calls).toEqual([[{ businessId: 'shop', branchId: 'main' }]]);
  await jest.advanceTimersByTimeAsync(3_600_000);
  expect(send.mock.calls.length).toBeGreaterThan(1);
});
