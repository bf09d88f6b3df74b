import { act, fireEvent, screen } from '@testing-library/react-native';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { testDialogs } from '@/platform/testing/dialogs';
import { ReasonPanel } from './ReasonPanel';

test('a dish that cannot be called off stays, and the cashier hears why', async () => {
  const refuse = () => Promise.reject(new UserActionError('This bill is closed.'));
  await openScreen(<ReasonPanel title="Cancel Sinigang" onGiven={refuse} onClose={() => undefined} />, {
    path: '/korvel/pos',
  });
  await act(async () => fireEvent.press(screen.getByText('Wrong item')));
  expect(testDialogs.shown()?.message).toBe('This bill is closed.');
});
