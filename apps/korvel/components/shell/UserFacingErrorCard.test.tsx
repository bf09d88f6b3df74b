import { fireEvent, render, screen } from '@testing-library/react-native';
import { listIssueReports } from '@/apps/korvel/services/support/issueReports';
import { UserFacingErrorCard } from './UserFacingErrorCard';

test('two quick presses save one report, with where the failure was met', async () => {
  await render(
    <UserFacingErrorCard
      kind="SYSTEM_ISSUE"
      title="Not saved."
      message="The app could not complete the request."
      technicalDetails="Error: boom"
      reportContext={{ route: '/korvel/pos', role: 'cashier' }}
    />,
  );
  const button = screen.getByText('Report Issue');
  fireEvent.press(button);
  fireEvent.press(button);
  expect(await screen.findByText('Issue saved')).toBeTruthy();
  expect(await listIssueReports()).toMatchObject([
    { route: '/korvel/pos', role: 'cashier', sanitizedError: 'Error: boom', status: 'pending' },
  ]);
});

test('what the user can mend alone is not for support', async () => {
  await render(
    <UserFacingErrorCard kind="USER_ACTION_NEEDED" title="Not sent." message="Enter your email." />,
  );
  expect(screen.getByText('Enter your email.')).toBeTruthy();
  expect(screen.queryByText('Report Issue')).toBeNull();
});
