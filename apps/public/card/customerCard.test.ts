/*
 * Checks how lookUpCard reads the cloud's answers, with fetch replaced: a missing credit is not a
 * failed one, and a past expiry date overrides an active status.
 */
import { NoAnswer } from '@/apps/public/kit/cloud';
import { lookUpCard } from './customerCard';

jest.mock('@/platform/cloud/cloudProject', () => ({
  cloudProject: { address: 'https://cloud.test', publicKey: 'public' },
}));

test('a card whose utang nobody has answered for is not shown as one without utang', async () => {
  const ofCredit = { status: 404 };
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    // The status is read at each call, so changing ofCredit later affects the next lookup.
    const { status } = String(address).includes('customer_credit') ? ofCredit : { status: 200 };
    // A body can be read only once, hence a new Response for each request.
    return new Response('{}', { status });
  });
  // A cloud of before, which knows of none.
  await expect(lookUpCard('pass')).resolves.toMatchObject({ credit: undefined });
  ofCredit.status = 502;
  await expect(lookUpCard('pass')).rejects.toBeInstanceOf(NoAnswer);
});

test('a membership whose last day is over is an expired one, which the cloud says of none', async () => {
  // September 2 in Greenwich and in Manila alike, so the card ending that day is still active.
  jest.useFakeTimers({ now: new Date('2026-09-02T02:00:00Z') });
  const programs = ['2026-09-02', '2026-09-01'].map((expires_at) => ({ status: 'active', expires_at }));
  jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => new Response(JSON.stringify({ programs }), { status: 200 }));
  const card = await lookUpCard('pass');
  expect(card?.programs.map(({ status }) => status)).toEqual(['active', 'expired']);
  jest.useRealTimers();
});
