import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { configurationOf, draftOfProgram } from '@/apps/korvel/services/customers/programDraft';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { RewardProgramSetupPanel } from './RewardProgramSetupPanel';

test('a card that somebody ends while another renames it stays ended', async () => {
  const branch = { businessId: 'test-business', branchId: 'test-branch' };
  await openScreen(<RewardProgramSetupPanel branch={branch} focusKind="points" />);
  const turn = (enabled: boolean) =>
    act(() =>
      rewardProgramService.saveProgram({
        ...branch,
        kind: 'points',
        name: 'Suki points',
        enabled,
        publicRegistrationEnabled: true,
        configuration: configurationOf('points', draftOfProgram('points')),
      }),
    );
  await turn(true);
  await waitFor(() => screen.getByText('Enabled'));
  await act(async () => fireEvent.press(screen.getByText('Configure')));
  await turn(false);
  await waitFor(() => screen.getByText('Disabled'));
  fireEvent.changeText(screen.getByLabelText('Name'), 'Suki card');
  await act(async () => fireEvent.press(screen.getByText('Save Program')));
  await waitFor(async () =>
    expect((await rewardProgramService.listPrograms(branch))[0]).toMatchObject({
      name: 'Suki card',
      enabled: false,
    }),
  );
});
