import { cardDiscounts } from '@/apps/korvel/offline/pos/cardDiscountRecords';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { settingsAuditService } from '@/apps/korvel/services/audit/settingsAuditService';
import { testKeyValueStore } from '@/platform/testing/keyValueStore';
import {
  exceedsThreshold,
  getDiscountPolicy,
  isCovered,
  saveDiscountPolicy,
  shareDiscountPolicy,
} from './discounts/largeDiscountPolicy';
import { memberDiscountPolicyService } from './discounts/memberDiscountPolicyService';
import {
  loadPosDiscountConfigurations,
  savePosDiscountConfiguration,
} from './discounts/posDiscountConfigurations';

const session: KorvelSession = { userId: 'nena', businessId: 'shop', branchId: 'main', role: 'owner' };
jest.mock('@/apps/korvel/services/session/korvelSession', () => ({ getKorvelSession: async () => session }));

test('what a card gives is the branch’s once a till has set it; the other card stays as the device had it', async () => {
  const stored = { pwd: { name: 'PWD', percentage: 20, minimumSubtotal: 100 }, senior: { percentage: 15 } };
  testKeyValueStore.writeFromAnotherTab({
    set: [['korvel.pos-discounts.v1:shop:main', JSON.stringify(stored)]],
  });
  const senior = { name: 'Lolo at Lola', percentage: 20, minimumSubtotal: 0 };
  await savePosDiscountConfiguration('shop', 'main', 'senior', { ...senior, percentage: 2 });
  await savePosDiscountConfiguration('shop', 'main', 'senior', senior);
  expect(await loadPosDiscountConfigurations('shop', 'main')).toEqual({ pwd: stored.pwd, senior });
  // All that the other tills hear of.
  expect(await cardDiscounts.find({ businessId: 'shop' })).toMatchObject([{ card: 'senior', ...senior }]);
  expect((await loadPosDiscountConfigurations('shop', 'other')).senior.percentage).toBe(10);
});

test('a branch has one discount for members, within bounds', async () => {
  expect(await memberDiscountPolicyService.get('shop', 'main')).toMatchObject({
    enabled: false,
    percentage: 10,
  });
  const patch = { name: '   ', enabled: true, percentage: 120, minimumSubtotal: -5 };
  await memberDiscountPolicyService.save('shop', 'main', patch);
  await memberDiscountPolicyService.save('shop', 'main', { name: 'Suki '.repeat(20) });
  const policy = await memberDiscountPolicyService.get('shop', 'main');
  expect(policy).toMatchObject({ enabled: true, percentage: 100, minimumSubtotal: 0 });
  expect(policy.name).toHaveLength(60);
});

test.each([
  ['both', 15, 500, false],
  ['both', 15.01, 100, true],
  ['both', 5, 500.01, true],
  ['peso', 90, 400, false],
  ['percent', 5, 9000, false],
] as const)(
  'by %s, %s%% or ₱%s is too large without the owner: %s',
  async (mode, percent, pesos, isLarge) => {
    expect(exceedsThreshold({ ...(await getDiscountPolicy(session)), mode }, percent, pesos)).toBe(isLarge);
  },
);

test.each([
  ['one more piece at the same share', [20, 800], [20, 820], true],
  ['the same amount off fewer goods', [20, 1000], [50, 1000], true],
  ['goods worth far more at the same share', [50, 50], [50, 25_000], false],
  ['more off the same goods', [20, 800], [25, 1000], false],
] as const)('what the owner allowed covers %s: %s, then %s: %s', async (_, allowed, now, covers) => {
  const of = ([percent, pesos]: readonly [number, number]) => ({ percent, pesos });
  expect(isCovered(await getDiscountPolicy(session), of(allowed), of(now))).toBe(covers);
});

test('the limit of the owner’s device becomes the branch’s once, and never changes without a trace', async () => {
  testKeyValueStore.writeFromAnotherTab({
    set: [['korvel.discountPolicy.v1', '{"mode":"percent","percentThreshold":30,"pesoThreshold":"1"}']],
  });
  const branch = { businessId: 'shop', branchId: 'main' };
  await shareDiscountPolicy(branch);
  await saveDiscountPolicy(branch, { percentThreshold: 20, requireOwnerPin: false }, session);
  await shareDiscountPolicy(branch);
  const limit = { mode: 'percent', percentThreshold: 20, pesoThreshold: 500, requireOwnerPin: false };
  expect(await getDiscountPolicy(branch)).toEqual(limit);
  expect(await settingsAuditService.listRecords()).toMatchObject([
    { previousValue: '>30% · PIN on', newValue: '>20% · PIN off' },
  ]);
});
