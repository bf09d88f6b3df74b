import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { View } from 'react-native';
import { loginActivityService } from '@/apps/korvel/services/audit/loginActivityService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { readText } from '@/platform/storage/files';
import { testShare } from '@/platform/testing/share';
import { LoginActivityScreen } from './LoginActivityScreen';

jest.spyOn(View.prototype, 'measureInWindow').mockImplementation((tell) => tell(10, 100, 300, 40));

test('the file holds every entry that the filters leave, not only the page that is shown', async () => {
  for (let index = 1; index <= 25; index += 1) {
    await loginActivityService.record({ email: `staff${index}@kape.ph`, status: 'success', message: '' });
  }
  await loginActivityService.record({ email: 'boss@kape.ph', status: 'success', message: '' });
  await openScreen(<LoginActivityScreen />, { path: '/korvel/login-activity' });
  await screen.findByText('boss@kape.ph');

  fireEvent.changeText(screen.getByLabelText('User email'), 'staff');
  fireEvent(screen.getByLabelText('User email'), 'submitEditing');
  await screen.findByText('Total: 25');
  expect(screen.getAllByText(/^staff\d+@kape.ph$/)).toHaveLength(20);
  fireEvent.press(screen.getByLabelText('Export data'));
  await act(async () => fireEvent.press(screen.getByText('CSV spreadsheet')));
  await waitFor(() => expect(testShare.shared()).toHaveLength(1));
  const [file] = testShare.shared();
  expect((await readText((file as { uri: string }).uri)).split('\n')).toHaveLength(1 + 25);
});

test('a sign-in early in the morning stands on its day, at the time that the shop’s clock showed', async () => {
  const timestamp = '2026-12-23T22:16:00.000Z';
  await loginActivityService.record({ timestamp, email: 'early@kape.ph', status: 'success', message: '' });
  expect(await loginActivityService.list({ date: '2026-12-24', user: 'early' })).toHaveLength(1);
  await openScreen(<LoginActivityScreen />, { path: '/korvel/login-activity' });
  await screen.findByText(/Dec 24, 2026, 6:16 AM$/);
});

test('staff without an email are called by their names, and whoever lost access is found as blocked', async () => {
  await loginActivityService.record({ name: 'Lito Cruz', status: 'success', message: '' });
  await loginActivityService.record({ name: 'Ben Santos', status: 'blocked', message: '' });
  // Whoever had the device before worked in another business.
  await loginActivityService.record({ name: 'Ana', businessId: 'before', status: 'success', message: '' });
  await openScreen(<LoginActivityScreen />, { path: '/korvel/login-activity' });
  await screen.findByText('Lito Cruz');
  expect(screen.queryByText('Ana')).toBeNull();
  fireEvent.press(screen.getByLabelText('Filters'));
  fireEvent.press(screen.getByLabelText('Filter login activity by status'));
  const [choice, row] = screen.getAllByText('Blocked');
  expect(row).toBeTruthy();
  if (choice) fireEvent.press(choice);
  await waitFor(() => expect(screen.queryByText('Lito Cruz')).toBeNull());
  expect(screen.getByText('Ben Santos')).toBeTruthy();
});
