import { act, screen } from '@testing-library/react-native';
import { type NamedClaim, rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { CustomerCardholdersPanel } from './CustomerCardholdersPanel';

test('cardholders and their search come with the claims above them, and do not drop when those are read', async () => {
  let answer = (_claims: NamedClaim[]) => {};
  const claims = new Promise<NamedClaim[]>((resolve) => {
    answer = resolve;
  });
  jest.spyOn(rewardProgramService, 'listNamedClaims').mockReturnValue(claims);
  const branch = { businessId: 'test-business', branchId: 'test-branch' };
  await openScreen(<CustomerCardholdersPanel branch={branch} kind="punch" header={null} />);
  const below = [/^Loyalty Punch Cardholders$/, /^No customers have chosen the Punch card yet/];
  await screen.findByText('Configure');
  for (const text of below) expect(screen.queryByText(text)).toBeNull();
  expect(screen.queryByLabelText('Name, phone or card')).toBeNull();
  await act(async () => answer([]));
  for (const text of below) await screen.findByText(text);
  expect(screen.getByLabelText('Name, phone or card')).toBeTruthy();
});
