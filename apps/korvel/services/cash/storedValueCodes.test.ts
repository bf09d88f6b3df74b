import { type CodeDetails, makeCode, redeemCode } from './storedValueCodes';

const details: CodeDetails = {
  type: 'gift_card',
  name: 'Pasko',
  amount: 500,
  oneTimeClaim: false,
  maxReceipts: 2,
  prefix: 'pasko 2026!',
};

test('a code pays as many receipts as it may, and none after that', () => {
  const code = makeCode(details, []);
  expect(code.code).toMatch(/^PASKO2026-[0-9A-Z]{6}$/);
  expect(makeCode({ ...details, prefix: '!', oneTimeClaim: true }, [])).toMatchObject({
    code: expect.stringMatching(/^GIFT-/),
    maxReceipts: 1,
  });
  const once = redeemCode([code], ` ${code.code.toLowerCase()} `);
  const twice = redeemCode(once, code.code);
  expect([once, twice].map(([used]) => used?.status)).toEqual(['active', 'redeemed']);
  expect(() => redeemCode(twice, code.code)).toThrow('used up');
  expect(() => redeemCode([{ ...code, status: 'disabled' }], code.code)).toThrow('disabled');
  expect(() => redeemCode([{ ...code, expiresAt: '2026-01-01' }], code.code)).toThrow('expired');
  expect(() => redeemCode([code], 'PASKO')).toThrow('no such code');
});
