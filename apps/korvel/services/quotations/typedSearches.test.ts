import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { searchLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import { listCustomers } from '@/apps/korvel/services/customers/customerLists';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { supplierBills } from '@/apps/korvel/services/purchasing/supplierBills';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { plenboDocumentRepository } from './papers/plenboDocumentRepository';
import { plenboAccountingRepository } from './receivables/plenboAccountingRepository';
import { plenboReportingRepository } from './receivables/plenboReportingRepository';

const branch = { businessId: 'shop', branchId: 'main' };
const today = philippineBusinessDate();

test('"%" and "_" find what has them in its name, and nothing else', async () => {
  await enterWorkplace({ userId: 'rosa', role: 'owner', ...branch, businessVertical: 'duvozoz' });
  const goods = {
    itemKind: 'stock_item',
    inventoryPolicy: 'direct',
    status: 'active',
    availability: 'available',
  } as const;
  const priced = { categoryId: '', sellingPrice: 5, unit: 'unit', updatedAt: '' };
  for (const name of ['Luzon', 'Luzon 5%_']) {
    await products.save([{ ...branch, ...goods, ...priced, id: name, name }]);
    const { id: customerId } = await customerService.createCustomer({ ...branch, customerName: name });
    await plenboAccountingRepository.createManualReceivable({ ...branch, customerId, amount: 100 });
    await plenboReportingRepository.generateStatement({
      customerId,
      periodStart: today,
      periodEnd: today,
      identity: { ...branch, businessName: 'Green Valley', branchName: 'Main', preparedBy: 'Rosa' },
    });
    const bill = { billNumber: name, amount: 100, billDate: today, dueDate: today };
    await supplierBills.create({ ...branch, ...bill, supplierName: name });
  }
  const found = async (search: string) => [
    (await searchLocalProducts({ ...branch, query: search })).length,
    (await listCustomers({ ...branch, query: search })).length,
    (await plenboAccountingRepository.searchReceivables({ ...branch, search })).records.length,
    (await plenboDocumentRepository.searchDocuments({ ...branch, search })).records.length,
    (await supplierBills.search({ ...branch, search })).records.length,
  ];
  expect(await found('luzon')).toEqual([2, 2, 2, 2, 2]);
  for (const typed of ['%', '_', '%_']) expect([typed, await found(typed)]).toEqual([typed, [1, 1, 1, 1, 1]]);
});
