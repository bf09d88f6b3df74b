import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { customers } from '@/apps/korvel/offline/customers/customerBook';
import { declarePlainRecords } from '@/apps/korvel/offline/store/plainRecords';
import { link, text } from '@/apps/korvel/offline/store/recordFields';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { listLinked, plainRecordService } from './plainRecordService';

const shop = { businessId: 'b1', branchId: 'main' };
const repairs = declarePlainRecords({
  name: 'test_repairs',
  called: 'Repair',
  fields: {
    fault: text('Fault', { needed: 'Enter what is broken.', isSearched: true }),
    customerId: link('Customer', customers, { needed: 'Choose a customer.' }),
    productId: link('Product', products),
  },
  listedBy: 'fault',
  access: {
    dataset: 'purchasing',
    read: ['purchase_orders.manage'],
    add: ['purchase_orders.manage'],
    change: ['purchase_orders.manage'],
    remove: [],
  },
});

test('a record that names a customer and a product is found by either, and new ones are offered no archived goods', async () => {
  await enterWorkplace({ ...shop, userId: 'nena', role: 'owner' });
  const add = (name: string, sku: string) =>
    createProduct({ ...shop, name, sku, categoryId: '', unit: 'pcs', sellingPrice: 20 });
  const fan = await add('Fan 20 inch', 'F-20');
  const old = await add('Fan 16 inch', 'F-16');
  const luz = { id: 'luz', customerName: 'Luz Peña', phone: '0917 123 4567', updatedAt: '' };
  await customers.save([{ ...shop, ...luz }]);
  const fields = { fault: 'Hums', customerId: 'luz', productId: old.id };
  await plainRecordService.save(repairs, shop, fields);
  await products.save([{ ...old, status: 'archived' }]);

  const { records } = await plainRecordService.page(repairs, shop, {});
  expect(records.map(({ linked }) => [linked.get('luz'), linked.get(old.id)])).toEqual([
    ['Luz Peña', 'Fan 16 inch'],
  ]);
  const found = (search: string) => plainRecordService.count(repairs, shop, { search });
  for (const search of ['pena', '0917-123', 'fan 16', 'F-16', 'hums']) {
    expect([search, await found(search)]).toEqual([search, 1]);
  }
  expect([await found('fan 20'), await found('rosa')]).toEqual([0, 0]);
  const offered = async (current?: string) =>
    (await listLinked(products, shop, current)).map(({ label }) => label);
  expect([await offered(), await offered(old.id)]).toEqual([[fan.name], [old.name, fan.name]]);
});
