import { NoAnswer } from '@/apps/public/kit/cloud';
import { lookUpCard } from './customerCard';

jest.mock('@/platform/cloud/cloudProject', () => ({
  cloudProject: { address: 'https://cloud.test', publicKey: 'public' },
}));

test('a card whose utang nobody has answered for is not shown as one without utang', async () => {
  const ofCredit = { status: 404 };
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    const { status } = String(address).includes('customer_credit') ? ofCredit : { status: 200 };
    return new Response('{}', { status });
  });
  // A cloud of before, which knows of none.
  await expect(lookUpCard('pass')).resolves.toMatchObject({ credit: undefined });
  ofCredit.status = 502;
  await expect(lookUpCard('pass')).rejects.toBeInstanceOf(NoAnswer);
});
