import { sendSplittingRefusals, type WriteAnswer } from './splitRefusals';

const ok: WriteAnswer = { error: null, status: 201 };

test('refused rows end up alone, all others get through', async () => {
  const stored = new Set<number>();
  let requests = 0;
  const outcome = await sendSplittingRefusals(
    Array.from({ length: 100 }, (_, index) => index),
    async (rows) => {
      requests += 1;
      const bad = rows.find((row) => row === 13 || row === 77);
      if (bad !== undefined) return { error: { message: `row ${bad} is bad`, code: '23514' }, status: 400 };
      for (const row of rows) stored.add(row);
      return ok;
    },
  );
  expect(stored.size).toBe(98);
  expect([...outcome.failed]).toEqual([
    [13, 'row 13 is bad'],
    [77, 'row 77 is bad'],
  ]);
  expect([...outcome.refused].sort()).toEqual([13, 77]);
  expect(requests).toBeLessThan(30);
});

test.each([
  ['no network', true, { error: { message: 'Failed to fetch', code: '' }, status: 0 }],
  ['an expired sign-in', false, { error: { message: 'JWT expired', code: 'PGRST303' }, status: 401 }],
  ['a busy server', false, { error: { message: 'try later', code: '57014' }, status: 500 }],
])('%s fails the request once, whole', async (_, isCutOff, answer) => {
  const send = jest.fn(async () => answer);
  const outcome = await sendSplittingRefusals([1, 2, 3], send);
  expect(send).toHaveBeenCalledTimes(1);
  expect(outcome.failed.size).toBe(3);
  expect(outcome).toMatchObject({ refused: new Set(), isCutOff });
});

test('a cloud that refuses everything is not asked for every row', async () => {
  const send = jest.fn(async () => ({ error: { message: 'not yours', code: '42501' }, status: 403 }));
  const outcome = await sendSplittingRefusals(
    Array.from({ length: 500 }, (_, index) => index),
    send,
  );
  expect(outcome.failed.size).toBe(500);
  expect(send.mock.calls.length).toBeLessThan(60);
});
