/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import {
  openTestBusiness,
  type TestBusiness,
  type TestTill,
  until,
} from '@/apps/korvel/testing/openTestBusiness';

const loadCatalog = () => {
  const { productCatalogRepository }: typeof import('./productCatalogRepository') =
    require('./productCatalogRepository');
  const { listProductCatalogSyncConflicts }: typeof import('@/apps/korvel/offline/catalog/codeConflicts') =
    require('@/apps/korvel/offline/catalog/codeConflicts');
  return { ...productCatalogRepository, listProductCatalogSyncConflicts };
};
type Till = TestTill<ReturnType<typeof loadCatalog>>;

let business: TestBusiness<ReturnType<typeof loadCatalog>>;
beforeAll(async () => {
  business = await openTestBusiness({ load: loadCatalog });
});
afterAll(() => business?.end());

const shelfOf = async ({ own }: Till) =>
  (await own.searchLocalProducts(business.session)).map(({ name, sellingPrice, sku = '' }) => [
    name,
    sellingPrice,
    sku,
  ]);
const holds = (device: Till, shelf: unknown[]) =>
  until(async () => JSON.stringify(await shelfOf(device)) === JSON.stringify(shelf));

test('two devices that were apart have all products afterwards, and the later one mends a code that both gave', async () => {
  const { session, openTill } = business;
  const [office, till] = [await openTill(), await openTill()];
  const { businessId, branchId } = session;
  const add = ({ own }: Till, name: string, sku: string) =>
    own.createProduct({ businessId, branchId, categoryId: '', unit: 'pcs', sellingPrice: 10, name, sku });
  const rice = await add(office, 'Rice', 'RICE');
  await office.own.createVariant({
    businessId,
    branchId,
    productId: rice.id,
    name: '5kg',
    sellingPrice: 260,
  });
  await holds(till, [
    ['Rice', 10, 'RICE'],
    ['Rice 5kg', 260, 'RICE'],
  ]);

  till.setOnline(false);
  const soap = await add(till, 'Soap', 'NEW');
  await till.own.updateProduct(session, rice.id, { sellingPrice: 54 });
  await add(office, 'Sugar', 'NEW');
  await office.own.updateProduct(session, rice.id, { name: 'Rice, white' });
  till.setOnline(true);

  const shelf = (ofSoap: string) => [
    ['Rice, white', 54, 'RICE'],
    ['Rice, white 5kg', 260, 'RICE'],
    ['Soap', 10, ofSoap],
    ['Sugar', 10, 'NEW'],
  ];
  await holds(till, shelf('NEW'));
  await until(async () => (await till.own.listProductCatalogSyncConflicts(session)).length > 0);
  expect(await till.own.listProductCatalogSyncConflicts(session)).toEqual([
    {
      entity: 'product',
      id: soap.id,
      message: 'SKU NEW already belongs to another product or variant in this branch.',
    },
  ]);
  expect(await office.own.listProductCatalogSyncConflicts(session)).toEqual([]);
  await till.own.updateProduct(session, soap.id, { sku: 'SOAP' });
  for (const device of [office, till]) await holds(device, shelf('SOAP'));
  expect(await till.own.listProductCatalogSyncConflicts(session)).toEqual([]);
}, 120_000);
