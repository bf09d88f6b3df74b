import { act, renderHook, waitFor } from '@testing-library/react-native';
import { createElement, type ReactNode } from 'react';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { cashierViewModeService } from '@/apps/korvel/services/employees/cashierViewModeService';
import { roleManagementService } from '@/apps/korvel/services/employees/roleManagementService';
import { requireRight } from '@/apps/korvel/services/session/requireRight';
import { saveVerifiedKorvelSession } from '@/apps/korvel/services/session/verifiedSession';
import { KorvelAccessProvider } from './KorvelAccessProvider';
import { useCan } from './useCan';

jest.mock('expo-router', () => ({ usePathname: () => '/korvel/expenses' }));

const place = { businessId: 'b', branchId: 'm' };

async function signIn(role: KorvelRole) {
  await saveVerifiedKorvelSession({ userId: 'u', ...place, role });
}

/** What the screen offers; the service behind it has to agree. */
function watch() {
  const wrapper = ({ children }: { children: ReactNode }) =>
    createElement(KorvelAccessProvider, null, children);
  const offered: boolean[] = [];
  const { result } = renderHook(
    () => {
      const may = useCan('expenses.delete');
      offered.push(may);
      return may;
    },
    { wrapper },
  );
  const serviceAllows = () =>
    requireRight('expenses.delete').then(
      () => true,
      () => false,
    );
  return {
    offered,
    async settlesOn(allowed: boolean) {
      await waitFor(() => expect(result.current).toBe(allowed));
      expect(await serviceAllows()).toBe(allowed);
    },
  };
}

test('nobody is signed in: nobody may', async () => {
  await expect(requireRight('pos.use')).rejects.toThrow();
});

test('an owner may delete an expense, counter staff on their device only when the owner has said so', async () => {
  await signIn('owner');
  const screen = watch();
  expect(screen.offered).not.toContain(true);
  await screen.settlesOn(true);
  await act(() => cashierViewModeService.enter());
  await screen.settlesOn(false);
  await act(() => cashierViewModeService.updatePolicy({ expenseDelete: true }));
  await screen.settlesOn(true);
  await act(() => cashierViewModeService.updatePolicy({ expenses: false }));
  await screen.settlesOn(false);
  await act(() => cashierViewModeService.exit());
});

test("a cashier may when the owner adds it to the role, and never sees it before the owner's choice is read", async () => {
  await signIn('cashier');
  await expect(requireRight('expenses.delete')).rejects.toThrow('Your role does not allow this action.');
  const screen = watch();
  await act(() => roleManagementService.saveRolePermissions('cashier', ['expenses.delete'], place));
  await screen.settlesOn(true);
  expect(screen.offered.indexOf(true)).toBeGreaterThan(0);
});
