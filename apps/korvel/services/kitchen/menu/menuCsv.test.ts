import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { levelsOf } from '@/apps/korvel/offline/inventory/stockLedger';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { rowsToCsv } from '@/platform/values/csvText';
import { blankDish } from './dish';
import { menuCsvRows, menuImport } from './importMenuCsv';
import { buildMenuTemplateCsv, MENU_CSV_HEADERS, parseMenuCsv } from './menuCsv';
import { pageMenu } from './readMenu';
import { saveDish } from './saveDish';

const scope = { businessId: 'shop', branchId: 'main' };
const save = async (text: string) => {
  const file = await menuImport(scope, 'menu.csv', parseMenuCsv(text));
  return file.save(file.choices);
};

test('a file is read under the headings that people give it', () => {
  expect(parseMenuCsv(buildMenuTemplateCsv())).toMatchObject({
    rows: [
      { rowNumber: 3, menuName: 'Sample Iced Coffee', sellingPrice: 120, sku: 'MENU-001', available: true },
    ],
    issues: [],
  });
  const filledIn = parseMenuCsv(`${buildMenuTemplateCsv()}\r\nSuman,,25`);
  expect(filledIn.rows.map(({ menuName }) => menuName)).toEqual(['Suman']);
  const { rows, issues } = parseMenuCsv(
    [
      '\uFEFFSelling Price (₱),Product/Menu Name,Prep Station,Availability',
      '"₱1,000",Lechon,Grill,SOLD OUT',
      '-5,Tea,bar,',
      ',,bar,',
      '10,Tea,roof,',
    ].join('\r\n'),
  );
  expect(rows).toEqual([
    { rowNumber: 2, menuName: 'Lechon', sellingPrice: 1000, preparationStation: 'grill', available: false },
  ]);
  expect(issues.map(({ message }) => message)).toEqual([
    'Row 3: Selling price must be zero or positive',
    'Row 4: Menu name is required',
    'Row 5: Invalid preparation station',
  ]);
});

test.each([
  ['name,price\n"Tea,5', 'The CSV has an unclosed quoted value.'],
  ['name,cost\nTea,5', /^Missing required column: selling_price/],
  ['name,price\n# Tea,5', 'No valid menu rows were found.'],
])('%j is refused', (text, message) => {
  expect(() => parseMenuCsv(text)).toThrow(message);
});

test('an exported menu comes back with new prices, and everything else as it was', async () => {
  await enterWorkplace({ ...scope, userId: 'nena', role: 'owner' });
  const cola = {
    ...blankDish,
    name: 'Cola',
    price: '40',
    stock: 'direct',
    onHand: '24',
    sku: 'COLA',
  } as const;
  const { id } = await saveDish(scope, undefined, { ...cola, groups: [], asks: [], sizes: [] });
  const rows = (await menuCsvRows(scope)).map((row) => row.map((cell) => (cell === 40 ? 45 : cell)));
  expect(await save(rowsToCsv(MENU_CSV_HEADERS, rows))).toMatchObject({ added: 0, updated: 1, issues: [] });
  expect(await products.get(scope, id)).toMatchObject({
    sellingPrice: 45,
    inventoryPolicy: 'direct',
    sku: 'COLA',
  });
  expect(await levelsOf(scope, [{ productId: id }])).toMatchObject([{ quantity: 24 }]);

  const soldOut = await menuImport(scope, '', parseMenuCsv('name,price,available\nCola,45,no'));
  expect((await soldOut.review(soldOut.choices)).changes).toMatchObject([
    { values: [{ label: 'Available', from: 'yes', to: 'no' }] },
  ]);
  expect(await save('name,price,available\ncola,50,no\nTaho,25,\nTAHO,30,')).toMatchObject({
    added: 1,
    updated: 2,
    issues: [],
  });
  expect(await products.get(scope, id)).toMatchObject({
    sellingPrice: 50,
    sku: 'COLA',
    availability: 'out_of_stock',
  });
  // An empty cell gives no dish away, and a new one asks for its price.
  const { added, updated, issues } = await save('name,price,station\nCola,,bar\nBulalo,,kitchen');
  expect([added, updated, issues]).toEqual([0, 1, [expect.objectContaining({ name: 'Bulalo' })]]);
  expect((await products.get(scope, id))?.sellingPrice).toBe(50);

  // A code that comes again means the same dish.
  expect(await save('name,price,sku\nMami,60,M-1\nBeef mami,75,m-1')).toMatchObject({
    added: 1,
    updated: 1,
    issues: [],
  });
  const mami = await pageMenu({ ...scope, query: 'mami' }, { after: null, limit: 9 });
  expect(mami.records).toMatchObject([{ name: 'Beef mami', sellingPrice: 75 }]);

  // A dish is found by its station, beside whatever is called so.
  await save('name,price,station\nHalo-halo,90,dessert\nDessert wine,300,bar');
  const found = await pageMenu({ ...scope, query: 'dessert' }, { after: null, limit: 9 });
  expect(found.records.map(({ name }) => name).sort()).toEqual(['Dessert wine', 'Halo-halo']);
});

test('a dish in three sizes is one with three prices, and its file brings each back', async () => {
  await enterWorkplace({ ...scope, userId: 'nena', role: 'owner' });
  const menu =
    'Name,Category,Size,Price,SKU\nMilk Tea,Tea,Regular,80,\nMilk Tea,Tea,Large,100,\nMilk Tea,Tea,Jumbo,120,MT-J';
  expect(await save(menu)).toMatchObject({ added: 3, updated: 0, issues: [] });
  const prices = async () =>
    (await menuCsvRows(scope)).map(([name, , price, , size, , sku]) =>
      [name, size, price, sku].join(' ').trim(),
    );
  const [made] = await products.find(scope);
  expect(await prices()).toEqual([
    `Milk Tea Regular 80 ${made?.sku}`,
    'Milk Tea Jumbo 120 MT-J',
    'Milk Tea Large 100',
  ]);
  const exported = rowsToCsv(MENU_CSV_HEADERS, await menuCsvRows(scope));
  expect(await save(exported.replace('100', '105'))).toMatchObject({ added: 0, updated: 3 });
  expect((await prices())[2]).toBe('Milk Tea Large 105');
  expect(await products.count(scope)).toBe(1);
});

test('an ingredient that is called like a dish stays in the kitchen', async () => {
  await enterWorkplace({ ...scope, userId: 'nena', role: 'owner' });
  await createProduct({ ...scope, name: 'Itlog', categoryId: '', unit: 'pcs', sellingPrice: 0 });
  expect(await save('name,price\nItlog,15')).toMatchObject({ added: 1 });
  const found = await products.find(scope);
  expect(found.map(({ itemKind, sellingPrice }) => `${itemKind} ${sellingPrice}`).sort()).toEqual([
    'menu_item 15',
    'stock_item 0',
  ]);
});
