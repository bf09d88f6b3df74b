import { DEFAULT_BRANCH } from '@/apps/korvel/services/workspace/branchDirectory';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { saveBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { paperPolicy, usualPrefix } from './paperPolicy';
import { previewNumber } from './quotationNumbers';

test.each([
  ['Aling Nena Agri-Vet Supply', 'ANAV-Q'],
  ['Agrivet', 'AGRI-Q'],
  ['Ñ', 'Q'],
  [undefined, 'Q'],
])('%s numbers its quotations %s', (name, prefix) => {
  expect(usualPrefix(name)).toBe(prefix);
});

test('no two branches give a quotation the same number', async () => {
  const businessId = 'farm-supply';
  await saveBusinessProfile({ businessId, businessName: 'Aling Nena Agri Supply', defaultBranchId: 'main' });
  const other = { ...DEFAULT_BRANCH, id: 'north', branchName: 'San Juan' };
  await branchService.seedCachedBranches(businessId, [other]);
  const firstOf = async (branchId: string) =>
    previewNumber(await paperPolicy({ businessId, branchId }), 1, '2026-03-02');
  expect(await firstOf('main')).toBe('ANAS-Q-2026-0001');
  expect(await firstOf('north')).toBe('ANAS-Q-SJ-2026-0001');
});
