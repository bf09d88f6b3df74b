import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { LearningCenterScreen } from './LearningCenterScreen';

test.each([
  ['cashier', true],
  ['vertical_operator', false],
] as const)('a first sale is shown to whoever may sell: %s', async (role, isShown) => {
  const branch = { businessId: 'test-business', branchId: 'test-branch' };
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  await roleManagementService.setRoleActive(role, true, branch);
  await openScreen(<LearningCenterScreen />, { path: '/korvel/learning-center', role });
  await screen.findByText('Guided Walkthrough for New Users');
  await waitFor(() => expect(screen.queryByText('Make your first sale') !== null).toBe(isShown));
});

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
