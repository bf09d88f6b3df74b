import { configurationOf, draftOfProgram, faultsOfProgram } from './programDraft';

const typed = (kind: 'points' | 'punch' | 'membership', part: object) => ({
  ...draftOfProgram(kind),
  ...part,
});
const wrongOf = (kind: 'points' | 'punch' | 'membership', part: object) =>
  Object.entries(faultsOfProgram(kind, typed(kind, part))).flatMap(([name, fault]) => (fault ? [name] : []));

test('what was typed for a card is read once it is saved: numbers with a comma, lines with their breaks', () => {
  const catalog: never[] = [];
  expect(wrongOf('punch', { targetCount: '1', catalog })).toEqual(['targetCount']);
  expect(configurationOf('punch', typed('punch', { targetCount: '10' }))).toMatchObject({ targetCount: 10 });
  expect(
    configurationOf('points', typed('points', { spendAmount: '1,500', expirationDays: '0' })),
  ).toMatchObject({
    spendAmount: 1500,
    expirationDays: undefined,
  });
  const lines = Array.from({ length: 15 }, (_, index) => ` Perk ${index} `);
  const member = typed('membership', { feeAmount: '1,500', benefits: ['', ...lines].join('\n\n') });
  const saved = configurationOf('membership', member);
  expect(saved).toMatchObject({ feeAmount: 1500, billingCycle: 'monthly', paymentMethods: ['counter_cash'] });
  expect(saved.benefits).toEqual(lines.slice(0, 12).map((line) => line.trim()));
});

test('a card is not offered with a reward that no till could give', () => {
  expect(wrongOf('punch', {})).toEqual(['catalog']);
  expect(wrongOf('points', {})).toEqual([]);
  const plan = { id: 'a', label: 'Gold', cycle: 'monthly', price: '1,200', months: '0' };
  expect(wrongOf('membership', { plans: [plan], takesQr: true })).toEqual(['plans', 'qr']);
});
