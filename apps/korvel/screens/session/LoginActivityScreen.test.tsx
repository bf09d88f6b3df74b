import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { loginActivityService } from '@/apps/korvel/services/audit/loginActivityService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { readText } from '@/platform/storage/files';
import { testShare } from '@/platform/testing/share';
import { LoginActivityScreen } from './LoginActivityScreen';

const owner = 'owner';

test('the file holds every entry that the filters leave, not only the page that is shown', async () => {
  for (let index = 1; index <= 25; index += 1) {
    await loginActivityService.record({ email: `staff${index}@kape.ph`, status: 'success', message: '' });
  }
  await loginActivityService.record({ email: 'boss@kape.ph', status: 'success', message: '' });
  await openScreen(<LoginActivityScreen role={owner} />, { path: '/korvel/login-activity' });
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
