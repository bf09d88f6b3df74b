/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { randomUUID } from 'node:crypto';
import { openTestDrive } from '@/apps/korvel/services/backup/testing/openTestDrive';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { cashSale } from '@/apps/korvel/testing/cashSale';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('./submitRemittance') as typeof import('./submitRemittance')),
  ...(require('@/apps/korvel/services/backup/copyBusiness') as typeof import('@/apps/korvel/services/backup/copyBusiness')),
  ...(require('@/apps/korvel/services/backup/restoreBusiness') as typeof import('@/apps/korvel/services/backup/restoreBusiness')),
  ...(require('@/apps/korvel/services/cash/cashDrawerService') as typeof import('@/apps/korvel/services/cash/cashDrawerService')),
  ...(require('@/apps/korvel/services/cash/tillOfDevice') as typeof import('@/apps/korvel/services/cash/tillOfDevice')),
  ...(require('@/apps/korvel/services/cloud/syncRegistry') as typeof import('@/apps/korvel/services/cloud/syncRegistry')),
  ...(require('@/apps/korvel/services/reports/figuresOf') as typeof import('@/apps/korvel/services/reports/figuresOf')),
  ...(require('@/apps/korvel/services/sales/takeBack') as typeof import('@/apps/korvel/services/sales/takeBack')),
  ...(require('@/apps/korvel/services/sales/settlement') as typeof import('@/apps/korvel/services/sales/settlement')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
  ...(require('@/platform/values/businessDate') as typeof import('@/platform/values/businessDate')),
});

let business: Awaited<ReturnType<typeof openTestBusiness<ReturnType<typeof load>>>>;
beforeEach(async () => {
  business = await openTestBusiness({ load });
});
afterEach(() => business.end());

test.each([{ isVoided: false }, { isVoided: true }])(
  'a till that was restored hands over and pays back nothing twice, with a void since the backup: $isVoided',
  async ({ isVoided }) => {
    const { session } = business;
    const branch = { businessId: session.businessId, branchId: session.branchId };
    const till = await business.openTill();
    const { own } = till;
    const rice = randomUUID();
    await own.enterWorkplace(session);
    const { posUnitId } = await own.tillOfDevice(branch.businessId, branch.branchId);

    const sell = async (total: number) => {
      const { transaction } = await own.settleLocal(cashSale(session, total, { productId: rice }));
      return transaction;
    };
    const handOver = async () => {
      const { expectedCash } = await own.cashDrawerService.readDrawer({ ...branch, posUnitId });
      const { actualRemittance } = await own.submitRemittance({
        ...branch,
        posUnitId,
        expectedCash,
        actualRemittance: expectedCash,
        idempotencyKey: randomUUID(),
        recipient: { destination: 'owner', recipientName: 'Nena', location: 'Store' },
        varianceItems: [],
      });
      return actualRemittance;
    };
    const hasSent = async () => {
      const waiting = own.operationalOutboxes().map((outbox) => outbox.health(session));
      return (await Promise.all(waiting)).every(({ pendingCount }) => pendingCount === 0);
    };
    const copy = (drive = openTestDrive()) => own.copyBusiness(branch.businessId, drive, { isInCloud: true });

    await sell(100);
    const wrong = await sell(50);
    await until(hasSent);
    const drive = openTestDrive();
    const backup = await copy(drive);
    if (isVoided) await own.voidSale(wrong, 'Wrong', approvedBy('Nena'));
    expect(await handOver()).toBe(isVoided ? 100 : 150);
    await until(hasSent);

    till.setOnline(false);
    till.stopSync();
    await own.restoreBusiness(backup, drive, { isInCloud: true, isSameTill: true, copyBefore: () => copy() });
    till.startSync(session, 'retail');
    await sell(30);
    await expect(handOver()).rejects.toThrow('This device was restored from a backup');
    const returned = { quantities: { [wrong.items[0]?.id ?? '']: 1 }, reason: 'Wet', restock: true };
    await expect(own.returnGoods(wrong, returned, approvedBy('Nena'))).rejects.toThrow(
      'This device was restored from a backup',
    );
    // What the device had sent itself, its void among it, it still knows.
    await expect(own.voidSale(wrong, 'Wrong', approvedBy('Nena'))).rejects.toThrow(
      isVoided ? 'already voided' : 'may have paid this back already',
    );
    const today = { from: own.philippineBusinessDate(), until: own.philippineBusinessDate() };
    expect((await own.figuresOf(branch, today)).isPartial).toBe(true);
    // The device can void what it has just sold: it knows everything about that sale.
    await own.voidSale(await sell(20), 'Wrong', approvedBy('Nena'));

    till.setOnline(true);
    let handedOver: number | undefined;
    await until(async () => {
      handedOver = await handOver().catch(() => undefined);
      return handedOver !== undefined;
    });
    expect(handedOver).toBe(30);
    const again = own.voidSale(wrong, 'Wrong', approvedBy('Nena')).then(({ status }) => status);
    await (isVoided
      ? expect(again).rejects.toThrow('already voided')
      : expect(again).resolves.toBe('voided'));
  },
  90_000,
);
