/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  openTestBusiness,
  type TestBusiness,
  type TestTill,
  until,
} from '@/apps/korvel/testing/openTestBusiness';

const loadCatalog = () => {
  const goods: typeof import('./goodsWrites') = require('./goodsWrites');
  const { createCategory }: typeof import('./categoryWrites') = require('./categoryWrites');
  const search: typeof import('@/apps/korvel/offline/catalog/catalogSearch') =
    require('@/apps/korvel/offline/catalog/catalogSearch');
  const { permanentlyDeleteBranchCatalog }: typeof import('./catalogDeletes') = require('./catalogDeletes');
  const { listProductCatalogSyncConflicts }: typeof import('@/apps/korvel/offline/catalog/codeConflicts') =
    require('@/apps/korvel/offline/catalog/codeConflicts');
  const { importSuggestions }: typeof import('./starter/suggestedProducts') =
    require('./starter/suggestedProducts');
  const { starterCatalog }: typeof import('./starter/starterCatalog') = require('./starter/starterCatalog');
  const { renumberRefused }: typeof import('./renumberRefused') = require('./renumberRefused');
  const { fillMissingCodes }: typeof import('@/apps/korvel/services/inventory/fillMissingCodes') =
    require('@/apps/korvel/services/inventory/fillMissingCodes');
  return {
    ...goods,
    ...search,
    fillMissingCodes,
    createCategory,
    permanentlyDeleteBranchCatalog,
    listProductCatalogSyncConflicts,
    renumberRefused,
    fillShelf: (scope: BranchScope) => importSuggestions(scope, 'cafe', starterCatalog('cafe')),
  };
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
  // The device that reaches the cloud second has to mend the code.
  await until(async () => {
    const { data } = await office.cloud.from('korvel_products').select('id').eq('sku', 'NEW');
    return data?.length === 1;
  });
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
});

test('two phones that are apart file the same goods: in one category, and under codes that nobody has to mend', async () => {
  const { session, openTill } = business;
  const phones = [await openTill(), await openTill()];
  const { businessId, branchId } = session;
  const tuyo = {
    businessId,
    branchId,
    categoryId: '',
    unit: 'pcs',
    sellingPrice: 15,
    name: 'Tuyo',
    barcode: '4801',
  };
  for (const phone of phones) phone.setOnline(false);
  for (const [index, { own }] of phones.entries()) {
    const { id: categoryId } = await own.createCategory({ businessId, branchId, name: 'Ulam' });
    await own.createProduct({ ...tuyo, categoryId }, { generateSkuIfMissing: true });
    const cap = { ...tuyo, name: 'Cap', color: 'Red', barcode: `481${index}` };
    await own.fillMissingCodes(session, [(await own.createProduct(cap)).id]);
  }
  for (const phone of phones) phone.setOnline(true);
  // Their barcode is on the pack: that somebody has to look at, and the code stays as it is until then.
  const refused = async () => {
    const all = phones.map(async ({ own }) => ({
      own,
      of: await own.listProductCatalogSyncConflicts(session),
    }));
    return (await Promise.all(all)).find(({ of }) => of[0]?.message.startsWith('Barcode 4801'));
  };
  await until(async () => (await refused()) !== undefined);
  const { own, of = [] } = (await refused()) ?? {};
  await own?.renumberRefused(session);
  await own?.updateProduct(session, of[0]?.id ?? '', { barcode: '4802' });
  const made = ['ITEM-CAP-RED-PCS', 'ITEM-CAP-RED-PCS-02', 'ITEM-TUYO-PCS', 'ITEM-TUYO-PCS-02'];
  for (const phone of phones) {
    const codes = async () =>
      (await shelfOf(phone))
        .flatMap(([name, , sku]) => (name === 'Tuyo' || name === 'Cap' ? sku : []))
        .sort();
    await until(async () => (await codes()).join() === made.join(), 60_000);
    const named = (await phone.own.listLocalCategories(session)).filter(({ name }) => name === 'Ulam');
    expect(named).toHaveLength(1);
  }
});

test('what is not offered for a while is so on every device, and comes back', async () => {
  const { session, openTill } = business;
  const [office, till] = [await openTill(), await openTill()];
  const { businessId, branchId } = session;
  const fields = { businessId, branchId, categoryId: '', unit: 'pcs', sellingPrice: 10, name: 'Rented pump' };
  const pump = await office.own.createProduct({ ...fields, status: 'inactive', modelNumber: 'WB-30' });
  const found = async (status: 'active' | 'inactive') =>
    (await till.own.searchLocalProducts({ ...session, status, query: 'wb-30' })).length;
  await until(async () => (await found('inactive')) === 1);
  await office.own.updateProduct(session, pump.id, { status: 'active' });
  await until(async () => (await found('active')) === 1);
  await office.own.updateProduct(session, pump.id, { status: 'archived' });
  await until(async () => (await found('active')) + (await found('inactive')) === 0);
});

test('a picture that one device takes is seen on the other without it, and is gone from both when either takes it away', async () => {
  const { session, openTill } = business;
  const [phone, till] = [await openTill(), await openTill()];
  const { businessId, branchId } = session;
  const ube = await phone.own.createProduct({
    businessId,
    branchId,
    categoryId: '',
    unit: 'pcs',
    sellingPrice: 10,
    name: 'Ube',
    photoUri: 'file:///documents/pictures/ube.jpg',
    thumbnailUri: 'data:image/jpeg;base64,AAAA',
  });
  const pictureOn = async ({ own }: Till) => {
    const [item] = await own.getLocalProductsByIds(session, [ube.id]);
    return item && [item.photoUri, item.thumbnailUri];
  };
  const shows = (device: Till, picture: Array<string | undefined>) =>
    until(async () => JSON.stringify(await pictureOn(device)) === JSON.stringify(picture));
  await shows(till, [undefined, 'data:image/jpeg;base64,AAAA']);
  expect(await pictureOn(phone)).toEqual([
    'file:///documents/pictures/ube.jpg',
    'data:image/jpeg;base64,AAAA',
  ]);
  await till.own.updateProduct(session, ube.id, { photoUri: '' });
  await shows(phone, [undefined, undefined]);
});

test('two tills that put up the same first shelf while they are apart have each product once', async () => {
  const { session, openTill } = business;
  const [counter, office] = [await openTill(), await openTill()];
  const tills = [counter, office];
  const [{ before } = { before: 0 }] = await business.cloud.sql<{ before: number }>(
    'select count(*)::int as before from korvel_products',
  );
  for (const { own } of tills) await until(async () => (await own.countLocalProducts(session)) === before);
  for (const till of tills) till.setOnline(false);
  const { imported } = await counter.own.fillShelf(session);
  await office.own.fillShelf(session);
  for (const till of tills) till.setOnline(true);
  const late = { businessId: session.businessId, branchId: session.branchId, categoryId: '', unit: 'pcs' };
  for (const [index, { own }] of tills.entries()) {
    await own.createProduct({ ...late, name: `Last ${index}`, sellingPrice: 1 });
  }
  for (const { own } of tills) {
    await until(async () => (await own.countLocalProducts(session)) === before + imported + 2);
    expect(await own.listProductCatalogSyncConflicts(session)).toEqual([]);
  }

  // Deleted for good, the same shelf can be put up again.
  await counter.own.permanentlyDeleteBranchCatalog(session);
  await until(async () => (await office.own.countLocalProducts(session)) === 0);
  await office.own.fillShelf(session);
  await until(async () => (await counter.own.countLocalProducts(session)) === imported);
});
