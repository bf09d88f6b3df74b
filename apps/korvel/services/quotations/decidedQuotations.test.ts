import { customerService } from '@/apps/korvel/services/customers/customerService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { addLine, customLine } from './draftEdits';
import { issueQuotation } from './issueQuotation';
import { plenboLifecycleRepository as lifecycle } from './plenboLifecycleRepository';
import { plenboQuotationRepository as quotes } from './plenboQuotationRepository';
import { customerHistory, customerSummary } from './receivables/customerHistory';
import { plenboAccountingRepository } from './receivables/plenboAccountingRepository';

const branch = { businessId: 'farm-supply', branchId: 'main' };
const identity = { ...branch, businessName: 'Green Valley', branchName: 'Main', preparedBy: 'Rosa' };

async function issue(customerName: string) {
  await enterWorkplace({ userId: 'rosa', role: 'owner', ...branch, businessVertical: 'duvozoz' });
  const { id: customerId } = await customerService.createCustomer({ ...branch, customerName });
  const draft = addLine(quotes.newDraft(branch, { customerId }), undefined, customLine('Hose', '900'));
  return (await issueQuotation({ draft, identity })).draft;
}
const accept = (draft: Awaited<ReturnType<typeof issue>>) =>
  lifecycle.acceptInternal({ draft, method: 'manual', acceptedName: 'Ben Cruz' });
/** In the register, and on the customer's page. */
const listed = async (search: string) => {
  const [quotation] = (await quotes.searchQuotes({ ...branch, search })).records;
  const customerId = quotation?.customerId ?? '';
  const [row] = await customerHistory({ ...branch, customerId, documentType: 'quotation' });
  return [quotation?.status, row?.status];
};

test('an accepted quotation that is mailed again is accepted still, and becomes work', async () => {
  const draft = await issue('Ana');
  await accept(draft);
  await lifecycle.markSent(draft, 'device_email');
  expect(await listed('Ana')).toEqual(['accepted', 'accepted']);
  await lifecycle.convertToJobOrder({ draft, scope: 'full' });
  expect(await listed('Ana')).toEqual(['converted', 'converted']);
  await plenboAccountingRepository.recordPayments(draft, [{ amount: 300, method: 'cash' }], 'half');
  await plenboAccountingRepository.recordEntry(draft, { type: 'credit', amount: 50, notes: 'Torn' });
  expect(await customerSummary(branch, draft.customerId ?? '')).toEqual({
    ...{ openReceivables: 550, overdueBalance: 0, totalPaid: 300 },
    ...{ quotationCount: 1, jobOrderCount: 1, statementCount: 0, documentCount: 1 },
  });
});

test('a cancelled quotation takes no answer any more, whatever a screen still shows', async () => {
  const draft = await issue('Luz');
  await lifecycle.cancel(draft, 'Wrong customer');
  await expect(accept(draft)).rejects.toThrow('cannot be accepted');
  await lifecycle.markSent(draft, 'device_email');
  expect(await listed('Luz')).toEqual(['cancelled', 'cancelled']);
});
