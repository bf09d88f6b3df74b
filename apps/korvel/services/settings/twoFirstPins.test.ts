/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('./voidPinService') as typeof import('./voidPinService')),
  ...(require('@/apps/korvel/offline/settings/sharedPinRecords') as typeof import('@/apps/korvel/offline/settings/sharedPinRecords')),
  ...(require('@/apps/korvel/offline/sync/syncCursors') as typeof import('@/apps/korvel/offline/sync/syncCursors')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test.each(['as they were set', 'the other way round'])(
  'of two first PINs that were set apart one holds, and the other device says so; they come back %s',
  async (order) => {
    const { session, openTill, end } = await openTestBusiness({ load });
    const tills = [
      { till: await openTill(), pin: '1111' },
      { till: await openTill(), pin: '2222' },
    ];
    for (const { till } of tills) await till.own.enterWorkplace(session);
    for (const { till } of tills) await until(() => till.own.wasPulled('employees', session));
    for (const { till } of tills) till.setOnline(false);
    for (const { till, pin } of tills) await till.own.setVoidPin(pin);
    if (order === 'the other way round') tills.reverse();
    for (const { till } of tills) {
      till.setOnline(true);
      await until(async () => !(await till.hasUnsent()));
    }
    const saltOf = async ({ till }: (typeof tills)[number]) =>
      (await till.own.branchPins.get(session, session.branchId))?.salt;
    const [first, last] = tills as [(typeof tills)[number], (typeof tills)[number]];
    await until(async () => (await saltOf(first)) === (await saltOf(last)));
    const areRight = (pin: string) =>
      Promise.all(tills.map(async ({ till }) => (await till.own.verifyVoidPin(pin)).authorized));
    const areTold = () =>
      Promise.all(tills.map(async ({ till }) => (await till.own.pinInPlaceOfOwn()) !== undefined));
    expect(await areRight(first.pin)).toEqual([false, false]);
    expect(await areTold()).toEqual([true, false]);
    // Whoever has typed it knows it.
    expect(await areRight(last.pin)).toEqual([true, true]);
    expect(await areTold()).toEqual([false, false]);
    await end();
  },
);
