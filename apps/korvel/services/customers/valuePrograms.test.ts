import {
  type CustomerValueProgram,
  canClaimCustomerProgramReward,
  getCustomerValueCardBadge,
  getVisibleCustomerValuePrograms,
} from './valuePrograms';

const cardsOf = (text: string) =>
  text.split(', ').map((each) => {
    const [kind, status] = each.split(': ');
    return { kind, status } as CustomerValueProgram;
  });

test.each([
  ['membership: active, points: active', 'points membership', '2-IN-1 CARD'],
  ['punch: active, membership: pending_payment, points: active', 'points punch membership', '3-IN-1 CARD'],
  ['punch: expired', '', 'CUSTOMER CARD'],
  ['membership: expired', 'membership', 'MEMBERSHIP CARD'],
  ['membership: declined, punch: active, punch: active', 'punch', 'PUNCH CARD'],
  ['points', '', 'CUSTOMER CARD'],
])('of %s the card shows "%s"', (given, shown, badge) => {
  const visible = getVisibleCustomerValuePrograms(cardsOf(given));
  expect(visible.map(({ kind }) => kind).join(' ')).toBe(shown);
  expect(getCustomerValueCardBadge(visible)).toBe(badge);
});

const member = (value?: number, unit?: 'weeks' | 'months' | 'years', expiresAt?: string) => ({
  kind: 'membership' as const,
  status: 'active',
  joinedAt: '2026-01-01',
  membershipDurationValue: value,
  membershipDurationUnit: unit,
  expiresAt,
});
const points = (currentValue?: number, status = 'active') => ({
  kind: 'points' as const,
  status,
  currentValue,
});

test.each([
  [points(120), 100, undefined, true],
  [points(99), 100, undefined, false],
  [points(), 0, undefined, true],
  [points(5), -3, undefined, true],
  [points(10, 'expired'), 10, undefined, false],
  [points(50), Number.NaN, undefined, false],
  [member(), 500, undefined, true],
  [{ ...member(), status: 'pending_payment' }, 0, undefined, false],
  [member(12, 'months'), 0, '6 months', true],
  [member(12, 'months'), 0, '1 years', false],
  [member(1, 'years'), 0, '12 months', true],
  [member(1, 'weeks'), 0, '0 weeks', true],
  [member(undefined, undefined, '2026-07-01'), 0, '6 months', true],
  [member(12, undefined, '2027-02-05'), 0, '1 years', true],
  [member(), 0, '1 weeks', false],
])('whether %j may have what takes %s and %s', (program, requirement, duration, may) => {
  const [value, unit] = duration?.split(' ') ?? [];
  const needed = duration ? { value: Number(value), unit: unit as 'weeks' } : undefined;
  expect(canClaimCustomerProgramReward(program, requirement, needed)).toBe(may);
});
