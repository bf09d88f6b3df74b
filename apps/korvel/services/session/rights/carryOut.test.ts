/*
 * Runs three deeds to see that a change and its audit entry are stored together or not at all.
 * Each deed is prepared, tried while the audit store refuses one save, and then tried again for
 * real. The first try must leave neither the change nor the entry, the second both.
 */
import { auditEvents } from '@/apps/korvel/offline/audit/auditEventRecords';
import { remittances } from '@/apps/korvel/offline/cash/cashLedger';
import type { Remittance } from '@/apps/korvel/offline/cash/types';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { reviewRemittance } from '@/apps/korvel/services/remittance/reviewRemittance';
import { voidTransaction } from '@/apps/korvel/services/sales/saleChanges';
import { settleLocal } from '@/apps/korvel/services/sales/settlement';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';

const branch = { businessId: 'shop', branchId: 'main' };
const owner = { ...branch, userId: 'nena', firstName: 'Nena', role: 'owner' as const };

/** The deeds of the test: each answers whether it is done. */
const DEEDS = {
  // The key is also the event type by which the trail is searched.
  async 'sale.voided'() {
    const { transaction: sale } = await settleLocal({
      ...branch,
      sessionContext: owner,
      items: [{ name: 'Rice', price: 50, qty: 1, catalogItemId: 'rice', productId: 'rice' }],
      payments: [{ method: 'cash', amount: 50 }],
      subtotal: 50,
      discountTotal: 0,
      taxTotal: 0,
      total: 50,
      tenderContext: { settlementKey: 'settle', online: false },
    });
    const by = { reason: 'Wrong', approval: approvedBy('Owner') };
    return {
      act: () => voidTransaction(sale.businessId, sale.id, by),
      isDone: async () => (await salesLedger.get(branch, sale.id))?.status === 'voided',
    };
  },
  async 'customer.deleted'() {
    const { id } = await customerService.createCustomer({ ...branch, customerName: 'Luz' });
    return {
      act: () => customerService.deleteCustomer(id),
      isDone: async () => (await customerService.getCustomer(id)) === null,
    };
  },
  async 'remittance.disapprove_no_remittance'() {
    const status = 'pending_owner_approval';
    const waiting = { ...branch, id: 'evening', status, varianceItems: [], shift: {}, updatedAt: '' };
    await remittances.save([waiting as unknown as Remittance]);
    return {
      // The decision and the status it ends in have different names: this one ends as rejected.
      act: () => reviewRemittance(branch.businessId, waiting.id, { decision: 'disapprove_no_remittance' }),
      isDone: async () => (await remittances.get(branch, waiting.id))?.status === 'rejected',
    };
  },
};

test.each(Object.entries(DEEDS))('%s is in the trail, or has not happened', async (eventType, prepare) => {
  await enterWorkplace(owner);
  const { act, isDone } = await prepare();
  // Preparing a deed may leave entries of its own, so the trail is narrowed to the type under
  // test.
  const events = async () =>
    (await auditEvents.find(branch)).filter((event) => event.eventType === eventType);
  // Set up after prepare, so that the refusal hits the deed and not the sale or customer made for
  // it.
  const save = jest.spyOn(auditEvents, 'save').mockRejectedValueOnce(new Error('The tab was closed.'));
  await expect(act()).rejects.toThrow('closed');
  save.mockRestore();
  expect([await isDone(), await events()]).toEqual([false, []]);
  // The same act on the same record: the failed try must not have left it half changed.
  await act();
  expect(await isDone()).toBe(true);
  expect(await events()).toMatchObject([{ actor: { id: 'nena', name: 'Nena', role: 'owner' } }]);
});
