import { beginSitting, endSitting, finishLeavings, isSomebodyLeaving, onSittingEnded } from './sittings';

const branch = { businessId: 'b1', branchId: 'br1' };
const [owner, cashier] = [
  { ...branch, userId: 'ana' },
  { ...branch, userId: 'ben' },
];

test('what an app that ended during a logout has left of somebody goes at its next start, unless they are back', async () => {
  const forgotten: string[] = [];
  let end: (() => void) | undefined;
  onSittingEnded(async ({ userId }) => {
    if (end) await new Promise(() => end?.());
    forgotten.push(userId);
  });
  const endWhileLeaving = async () => {
    await beginSitting(owner);
    await new Promise<void>((ended) => {
      end = ended;
      void endSitting();
    });
    end = undefined;
  };

  await endWhileLeaving();
  await finishLeavings();
  await finishLeavings();
  expect(forgotten).toEqual(['ana']);

  await endWhileLeaving();
  await beginSitting(owner);
  await finishLeavings();
  expect(forgotten).toEqual(['ana']);
  await beginSitting(cashier);
  expect(forgotten).toEqual(['ana', 'ana']);
  expect(await isSomebodyLeaving()).toBe(false);
});
