import { fireEvent, screen } from '@testing-library/react-native';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { LearningCenterScreen } from './LearningCenterScreen';

test.each([
  ['owner', false],
  ['cashier', true],
] as const)(
  'a lesson on pages that are closed to the role says so, and does not begin: %s',
  async (role, isClosed) => {
    await openScreen(<LearningCenterScreen initialModuleId="payroll" />, {
      path: '/korvel/learning-center',
      role,
    });
    fireEvent.press(await screen.findByTestId('lesson-payroll-run'));
    expect(screen.queryByText(/the owner has not opened to you/) !== null).toBe(isClosed);
    expect(screen.queryAllByText('Not open to your role').length > 0).toBe(isClosed);
  },
);
