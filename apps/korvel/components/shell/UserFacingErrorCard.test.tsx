import { fireEvent, render, screen } from '@testing-library/react-native';
import { listIssueReports } from '@/apps/korvel/services/sync/issueReports';
import { UserFacingErrorCard } from './UserFacingErrorCard';

const card = (errorReferenceId: string) => (
  <UserFacingErrorCard
    kind="SYSTEM_ISSUE"
    title="Not saved."
    message="The app could not complete the request."
    technicalDetails="Error: boom"
    errorReferenceId={errorReferenceId}
    reportContext={{ route: '/korvel/pos', role: 'cashier' }}
  />
);

test('two quick presses save one report, with where the failure was met; the next failure is another', async () => {
  await render(card('ERR-1'));
  const button = screen.getByText('Report Issue');
  fireEvent.press(button);
  fireEvent.press(button);
  expect(await screen.findByText('Issue saved')).toBeTruthy();
  expect(await listIssueReports()).toMatchObject([
    { id: 'ERR-1', route: '/korvel/pos', role: 'cashier', sanitizedError: 'Error: boom', status: 'pending' },
  ]);
  await screen.rerender(card('ERR-2'));
  expect(screen.getByText('Report Issue')).toBeTruthy();
});

test('what the user can mend alone is not for support', async () => {
  await render(
    <UserFacingErrorCard kind="USER_ACTION_NEEDED" title="Not sent." message="Enter your email." />,
  );
  expect(screen.getByText('Enter your email.')).toBeTruthy();
  expect(screen.queryByText('Report Issue')).toBeNull();
});
