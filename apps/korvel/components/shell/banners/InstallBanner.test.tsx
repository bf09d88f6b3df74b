import { act, fireEvent, screen } from '@testing-library/react-native';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { InstallBanner } from './InstallBanner';

jest.mock('./useInstallPrompt', () => ({
  useInstallPrompt: () => ({ canInstall: true, installResult: null }),
}));

test('whoever has put the install banner away is not asked again when the app is opened anew', async () => {
  await openScreen(<InstallBanner />);
  await act(async () => fireEvent.press(await screen.findByLabelText('Dismiss install prompt')));
  screen.unmount();
  await openScreen(<InstallBanner />);
  await act(() => jest.advanceTimersByTimeAsync(500));
  expect(screen.queryByLabelText('Dismiss install prompt')).toBeNull();
});
