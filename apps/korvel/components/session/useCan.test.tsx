import { act, screen } from '@testing-library/react-native';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { testKeyValueStore } from '@/platform/testing/keyValueStore';
import { AppText } from '@/ui/AppText';
import { useCan } from './useCan';

const offered: boolean[] = [];

function Expenses() {
  const may = useCan('expenses.delete');
  offered.push(may);
  return <AppText>{may ? 'Delete' : 'Locked'}</AppText>;
}

/** Checks what the screen offers; the service behind it has to agree. */
async function settlesOn(allowed: boolean) {
  await screen.findByText(allowed ? 'Delete' : 'Locked');
  const answer = requireRight('expenses.delete');
  if (allowed) await expect(answer).resolves.toMatchObject({ businessId: 'test-business' });
  else await expect(answer).rejects.toThrow('Your role does not allow this action.');
}

test('nobody is signed in: nobody may', async () => {
  await expect(requireRight('pos.use')).rejects.toThrow();
});

test('an owner may delete an expense, counter staff on their device only when the owner has said so', async () => {
  await openScreen(<Expenses />, { path: '/korvel/expenses' });
  // Nothing is offered before it is known who they are.
  expect(offered[0]).toBe(false);
  await settlesOn(true);
  await act(() => cashierViewModeService.enter());
  await settlesOn(false);
  await act(() => cashierViewModeService.updatePolicy({ expenseDelete: true }));
  await settlesOn(true);
  await act(() => cashierViewModeService.updatePolicy({ expenses: false }));
  await settlesOn(false);
  await act(() => cashierViewModeService.exit());
});

test('a cashier may once the owner adds it to the role', async () => {
  const { session } = await openScreen(<Expenses />, { path: '/korvel/expenses', role: 'cashier' });
  await settlesOn(false);
  const { businessId, branchId } = session;
  const override = { role: 'cashier', permissions: ['expenses.delete'], active: true, businessId, branchId };
  const value = JSON.stringify({ overrides: [{ ...override, updatedAt: new Date().toISOString() }] });
  // The owner does it in another tab.
  await act(async () => {
    testKeyValueStore.writeFromAnotherTab({ set: [['korvel.roleManagement.settings.v1', value]] });
  });
  await settlesOn(true);
});
