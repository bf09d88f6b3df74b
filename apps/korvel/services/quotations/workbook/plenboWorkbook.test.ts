import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { countLocalProducts, searchLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import { listCustomers } from '@/apps/korvel/services/customers/customerLists';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { buildTemplate } from '@/apps/korvel/services/setupImport/setupWorkbook';
import { importPlenboWorkbookMasterData, plenboImport } from './importPlenboWorkbook';
import { mapPlenboWorkbookSheet, PLENBO_TEMPLATE_SHEETS, previewPlenboWorkbook } from './plenboWorkbook';

const scope = { businessId: 'shop', branchId: 'main' };
const csv = (...lines: string[]) =>
  previewPlenboWorkbook('list.csv', new TextEncoder().encode(lines.join('\n')));

beforeEach(() => enterWorkplace({ userId: 'nena', role: 'owner', ...scope }));

test('the template says what each sheet is; filled in, it is stored once, however often it is read', async () => {
  const preview = previewPlenboWorkbook('template.xlsx', await buildTemplate(PLENBO_TEMPLATE_SHEETS));
  expect(
    preview.sheets.map(({ name, target, rows, valid, errors }) => [name, target, rows, valid, errors]),
  ).toEqual([
    ['Catalogue', 'catalogue', 1, 1, 0],
    ['Clients', 'clients', 1, 1, 0],
    ['Client Account', 'account_history', 1, 1, 0],
    ['Employees', 'employees', 1, 1, 0],
  ]);
  const reviewedSheets = ['Client Account', 'Employees'];
  expect(await importPlenboWorkbookMasterData({ ...scope, preview })).toEqual({
    catalogued: 1,
    customers: 1,
    skipped: 0,
    reviewedSheets,
    issues: [],
  });
  expect(await searchLocalProducts({ ...scope, query: 'sample' })).toMatchObject([
    {
      name: 'Sample spare part',
      sku: 'SAM-EQU-GEN-001',
      barcode: '890000000001',
      unit: 'pc',
      costPrice: 900,
      sellingPrice: 1250,
      categoryName: 'Imported catalogue',
    },
  ]);
  expect((await listCustomers(scope))[0]).toMatchObject({ legalName: 'Sample Client' });
  expect(await importPlenboWorkbookMasterData({ ...scope, preview })).toMatchObject({
    catalogued: 0,
    customers: 0,
    skipped: 2,
  });
});

test("once somebody has filled in a sheet of the template, its own lines are nobody's goods and clients", async () => {
  const [catalogue, ...others] = PLENBO_TEMPLATE_SHEETS;
  const filled = [catalogue[0], { ...catalogue[1], Item: 'Pump' }] as const;
  const { sheets } = previewPlenboWorkbook('template.xlsx', await buildTemplate([filled, ...others]));
  expect(sheets.map(({ rows, valid }) => [rows, valid])).toEqual([
    [1, 1],
    [0, 0],
    [0, 0],
    [0, 0],
  ]);
});

test('all of a long list is stored; a code that other goods have stays theirs', async () => {
  await importPlenboWorkbookMasterData({
    ...scope,
    preview: csv('Item,Barcode,Retail Price', 'Vet wrap,480001,5'),
  });
  const lines = Array.from(
    { length: 1200 },
    (_, index) => `Feed ${index},${index === 7 ? '480001' : ''},"PHP 1,250"`,
  );
  const preview = csv(
    'Price list 2026',
    '',
    'ITEM,BARCODE,RET. PRICE',
    ...lines,
    'Feed 3,,1',
    'Salt lick,,"540,50"',
    ',,5',
    'TOTAL,,9',
  );
  const result = await importPlenboWorkbookMasterData({ ...scope, preview });
  expect(result).toMatchObject({ catalogued: 1201, skipped: 1 });
  expect(result.issues).toEqual([
    'Feed 7: 480001 belongs to something else, it got a new one.',
    'Salt lick: "540,50" is no amount, and is left out.',
  ]);
  expect(await countLocalProducts({ ...scope, status: 'active' })).toBe(1202);
  const prices = new Set((await products.find(scope)).map(({ sellingPrice }) => sellingPrice));
  expect([...prices].sort()).toEqual([0, 1250, 5]);
});

test('a sheet that could be two things waits for somebody to say', () => {
  const cash = csv('Date,Description,Price,Quantity,Account balance', '2026-01-02,Hose,5,1,20');
  expect(cash.sheets[0]).toMatchObject({ target: 'review', rows: 1 });
  expect(mapPlenboWorkbookSheet(cash, 'Sheet1', 'catalogue').catalogueRows).toMatchObject([
    { name: 'Hose', price: 5 },
  ]);
});

test('goods are called by their own name, and not by their kind; each model is one, and what stays in the file is named', async () => {
  const preview = csv(
    'ITEM,NAME,MODEL,RET. PRICE,STOCK ON HAND',
    'Feeds,Hog Grower 50kg,,1500,12',
    'Feeds,Hog Starter 50kg,,1600,8',
    'Tools,Sprayer,A1,900,1',
    'Tools,Sprayer,B2,950,1',
  );
  const file = await plenboImport(scope, 'list.csv', preview);
  const { changes, notes } = await file.review(file.choices);
  expect(changes.map(({ name }) => name)).toEqual([
    'Hog Grower 50kg',
    'Hog Starter 50kg',
    'Sprayer',
    'Sprayer',
  ]);
  expect(notes).toEqual(['Not taken: ITEM, STOCK ON HAND']);
  expect(await file.save(file.choices)).toMatchObject({ added: 4 });
  const later = await plenboImport(
    scope,
    '',
    csv('NAME,MODEL,RET. PRICE', 'Sprayer,A1,990', 'Sprayer,B2,950'),
  );
  expect((await later.review(later.choices)).notes).toEqual([
    'They keep their price, though this file has another: 1 (Sprayer)',
  ]);
});
