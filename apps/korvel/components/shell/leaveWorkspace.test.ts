import { router } from 'expo-router';
import {
  hasExplicitKorvelLogout,
  loadVerifiedKorvelSession,
} from '@/apps/korvel/services/session/verifiedSession';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { getSelectedBusinessBranch } from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { testDialogs } from '@/platform/testing/dialogs';
import { askToLeaveWorkspace } from './leaveWorkspace';

jest.mock('expo-router', () => ({
  router: { canDismiss: () => true, dismissAll: jest.fn(), replace: jest.fn(), push: jest.fn() },
}));

const place = { businessId: 'b1', branchId: 'm1', role: 'cashier' } as const;

async function answer(label: string): Promise<void> {
  await enterWorkplace({ ...place, userId: 'u1', email: 'ben@kape.example' });
  const asked = askToLeaveWorkspace();
  while (!testDialogs.shown()) await new Promise((resolve) => setTimeout(resolve));
  testDialogs.press(label);
  await asked;
}

test('whoever thinks better of it stays at work', async () => {
  await answer('Cancel');
  expect((await loadVerifiedKorvelSession())?.userId).toBe('u1');
  expect(router.replace).not.toHaveBeenCalled();
});

test('whoever logs out leaves neither a sign-in nor an open screen to the next person', async () => {
  await answer('Log out');
  expect([
    await loadVerifiedKorvelSession(),
    await getSelectedBusinessBranch(),
    await hasExplicitKorvelLogout(),
  ]).toEqual([null, null, true]);
  expect(router.dismissAll).toHaveBeenCalled();
  expect(router.replace).toHaveBeenCalledWith('/korvel/login');
});
