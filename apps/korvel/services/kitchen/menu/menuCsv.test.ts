import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { levelsOf } from '@/apps/korvel/offline/inventory/stockLedger';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { rowsToCsv } from '@/platform/values/csvText';
import { blankDish } from './dish';
import { importMenuCsv, menuCsvRows } from './importMenuCsv';
import { buildMenuTemplateCsv, MENU_CSV_HEADERS, parseMenuCsv } from './menuCsv';
import { saveDish } from './saveDish';

const scope = { businessId: 'shop', branchId: 'main' };

test('a file is read under the headings that people give it', () => {
  expect(parseMenuCsv(buildMenuTemplateCsv())).toMatchObject({
    rows: [
      { rowNumber: 3, menuName: 'Sample Iced Coffee', sellingPrice: 120, sku: 'MENU-001', available: true },
    ],
    issues: [],
  });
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
  expect(issues).toEqual([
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
  const file = parseMenuCsv(rowsToCsv(MENU_CSV_HEADERS, rows));
  expect(await importMenuCsv(scope, file.rows)).toMatchObject({ created: 0, updated: 1, issues: [] });
  expect(await products.get(scope, id)).toMatchObject({
    sellingPrice: 45,
    inventoryPolicy: 'direct',
    sku: 'COLA',
  });
  expect(await levelsOf(scope, [{ productId: id }])).toMatchObject([{ quantity: 24 }]);

  const few = parseMenuCsv('name,price,available\ncola,50,no\nTaho,25,\nTAHO,30,');
  expect(await importMenuCsv(scope, few.rows)).toMatchObject({ created: 1, updated: 2, issues: [] });
  expect(await products.get(scope, id)).toMatchObject({
    sellingPrice: 50,
    sku: 'COLA',
    availability: 'out_of_stock',
  });

  const unpriced = parseMenuCsv('name,price\nCola,\nBulalo,');
  expect(await importMenuCsv(scope, unpriced.rows)).toMatchObject({
    ...{ created: 0, updated: 1 },
    issues: ['Row 3 (Bulalo): A new dish needs a price.'],
  });
  expect(await products.get(scope, id)).toMatchObject({ sellingPrice: 50 });
});
