/*
 * Pins how askCloud treats an empty body: it resolves to null with a 204 but rejects with NoAnswer
 * with a 502, so the status decides and not the body.
 */
import { askCloud, NoAnswer } from './cloud';

jest.mock('@/platform/cloud/cloudProject', () => ({
  cloudProject: { address: 'https://cloud.test', publicKey: 'public' },
}));

test('what was done without a word has been done; a fault without a word has not', async () => {
  const fetched = jest.spyOn(globalThis, 'fetch');
  fetched.mockResolvedValueOnce(new Response(null, { status: 204 }));
  await expect(askCloud('acknowledge', {})).resolves.toBeNull();
  fetched.mockResolvedValueOnce(new Response(null, { status: 502 }));
  await expect(askCloud('acknowledge', {})).rejects.toBeInstanceOf(NoAnswer);
});
