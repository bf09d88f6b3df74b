import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { saveBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { attendancePolicyService } from './attendancePolicyService';

let mockPlace = { latitude: 0, longitude: 0 };
jest.mock('@/platform/device/location', () => ({
  requestPermission: async () => 'granted',
  currentPosition: async () => ({ ...mockPlace, accuracy: 20 }),
}));

test('each branch has its own place, which can be told again from there', async () => {
  const [home, main, market] = [14.7, 14.6, 14.5].map((latitude) => ({ latitude, longitude: 121 }));
  const [first, second] = ['main', 'market'].map((branchId) => ({ businessId: 'shop', branchId }));
  if (!home || !main || !market || !first || !second) throw new Error('Nobody is anywhere.');
  await enterWorkplace({ userId: 'nena', ...first, role: 'owner' });
  // She set up the shop at home.
  await saveBusinessProfile({ businessId: 'shop', defaultBranchId: 'main', ...home });

  mockPlace = main;
  await expect(attendancePolicyService.validateLocation(first)).rejects.toThrow('about 11119 m away');
  await attendancePolicyService.setPlace(first);
  expect(await attendancePolicyService.validateLocation(first)).toMatchObject({
    locationVerification: 'verified',
  });

  mockPlace = market;
  const there = () => attendancePolicyService.validateLocation(second);
  expect(await there()).toEqual({ locationVerification: 'review_required' });
  await attendancePolicyService.setPlace(second);
  expect(await there()).toMatchObject({ locationVerification: 'verified' });
  await expect(attendancePolicyService.validateLocation(first)).rejects.toThrow('m away');
});
