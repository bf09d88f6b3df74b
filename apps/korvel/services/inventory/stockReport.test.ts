import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { MovementInput } from '@/apps/korvel/offline/inventory/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { bulkUpdateProducts } from './bulkUpdateProducts';
import { stockInNewUnit } from './changedUnit';
import {
  correctedReport,
  correctionsOf,
  makeStockReport,
  type ReportPeriod,
  stockReportCsv,
  stockReportHtml,
  stockReportTotal,
} from './stockReport';

const scope = { businessId: 'shop', branchId: 'main' };
const move = (
  productId: string,
  type: MovementInput['type'],
  quantityDelta: number,
  lots?: MovementInput['lots'],
) => recordStock([{ ...scope, productId, type, quantityDelta, lots }]);
const lines = async (period: ReportPeriod) =>
  (await makeStockReport(scope, period, 'Poblacion')).lines.map(
    ({ name, opening, delivered, movement, closing }) => [name, opening, delivered, movement, closing],
  );

test('the evening begins with what the morning found, and tells what the day has made of it', async () => {
  const add = async (name: string) =>
    (await createProduct({ ...scope, name, categoryId: '', unit: 'pcs', sellingPrice: 10 })).id;
  const [rice, soap] = [await add('Rice'), await add('Soap')];
  const eggs = await add('Eggs');
  // Nobody has counted them: there is no number to tell.
  await move(eggs, 'sale', -3);
  await move(rice, 'purchase', 10);
  await move(soap, 'purchase', 4);
  expect(await lines('AM')).toEqual([
    ['Rice', 0, 10, 0, 10],
    ['Soap', 0, 4, 0, 4],
  ]);
  // A movement within the same millisecond would count for both.
  await new Promise((resolve) => setTimeout(resolve, 5));
  await move(rice, 'purchase', 5);
  await move(rice, 'sale', -7);
  await move(soap, 'sale', -4);
  await move(eggs, 'stock_count', 12);
  expect(await lines('PM')).toEqual([
    ['Eggs', 0, 0, 0, 12],
    ['Rice', 10, 5, 7, 8],
    ['Soap', 4, 0, 4, 0],
  ]);
});

test('goods that are weighed in grams since noon were there in the morning as grams', async () => {
  const { id } = await createProduct({
    ...scope,
    name: 'Asin',
    categoryId: '',
    unit: 'kg',
    sellingPrice: 20,
  });
  const pause = () => new Promise((resolve) => setTimeout(resolve, 5));
  const salt = async (period: ReportPeriod) => (await lines(period)).filter(([name]) => name === 'Asin');
  await move(id, 'purchase', 10);
  await salt('AM');
  await pause();
  await move(id, 'purchase', 1);
  await move(id, 'sale', -2);
  await pause();
  await enterWorkplace({ ...scope, userId: 'nena', role: 'owner' });
  await bulkUpdateProducts(scope, [id], { unit: 'g' });
  await pause();
  await move(id, 'sale', -500);
  expect(await salt('PM')).toEqual([['Asin', 10_000, 1000, 2500, 8500]]);
});

test('goods of which somebody has counted the boxes since noon came in as boxes', async () => {
  const eggs = { ...scope, name: 'Itlog', categoryId: '', unit: 'pcs', sellingPrice: 9 };
  const product = await createProduct(eggs);
  await move(product.id, 'purchase', 48);
  await move(product.id, 'sale', -12);
  await new Promise((resolve) => setTimeout(resolve, 5));
  await writeTogether(async (together) => {
    const { movements } = await stockInNewUnit(product, { unit: 'tray' }, 3, together);
    await recordStock(movements, together);
  });
  expect((await lines('PM')).filter(([name]) => name === 'Itlog')).toEqual([['Itlog', 0, 4, 1, 3]]);
});

test('an evening without a morning report tells what was sold all the same', async () => {
  const { id } = await createProduct({
    ...scope,
    name: 'Suka',
    categoryId: '',
    unit: 'bottle',
    sellingPrice: 25,
  });
  const uncounted = await createProduct({
    ...scope,
    name: 'Toyo',
    categoryId: '',
    unit: 'bottle',
    sellingPrice: 20,
  });
  await move(uncounted.id, 'sale', -3);
  await move(id, 'stock_count', 12);
  await move(id, 'purchase', 3);
  await move(id, 'sale', -15);
  expect(await lines('PM')).toEqual([['Suka', 12, 3, 15, 0]]);
  expect(stockReportCsv(await makeStockReport(scope, 'PM', 'Poblacion')).split('\n')).toEqual([
    'PM Inventory Report',
    'Branch,Poblacion',
    expect.stringMatching(/^Report date,/),
    '',
    'Item,Expiry Date,Existing,Delivered,Sold / Used,Remaining,Unit,Status',
    'Suka,—,12,3,15,0,bottle,out of stock',
    'TOTAL,,12,3,15,0,,',
  ]);
});

test('what expires on different days has lines of its own, also when one of them is sold out', async () => {
  const milk = await createProduct({
    ...scope,
    name: 'Milk',
    categoryId: '',
    unit: 'can',
    sellingPrice: 30,
  });
  const lot = (expiryDate: string, quantityDelta: number) => ({
    lotId: expiryDate,
    quantityDelta,
    details: { expiryDate, source: 'purchase' as const, receivedAt: '2026-01-01' },
  });
  await move(milk.id, 'purchase', 9, [lot('2027-05-01', 2), lot('2027-06-01', 4)]);
  await lines('AM');
  await new Promise((resolve) => setTimeout(resolve, 5));
  await move(milk.id, 'sale', -3);
  expect(await lines('PM')).toEqual([
    ['Milk · 2027-05-01', 2, 0, 2, 0],
    ['Milk · 2027-06-01', 4, 0, 1, 3],
    ['Milk · No expiry', 3, 0, 0, 3],
  ]);
});

test('a name is a text on the sheet, and nothing else', async () => {
  const { id } = await createProduct({
    ...scope,
    name: 'Oil <b>"1L"',
    categoryId: '',
    unit: 'pcs',
    sellingPrice: 10,
  });
  await move(id, 'purchase', 1);
  const html = stockReportHtml(await makeStockReport(scope, 'AM', 'A & B'), scope, (text) => text);
  expect(html).toContain('Oil &lt;b&gt;&quot;1L&quot;');
  expect(html).not.toContain('Oil <b>');
});

test('sums and file follow a corrected number, and a new count wins over the old correction', async () => {
  const { id } = await createProduct({
    ...scope,
    name: 'Asukal',
    categoryId: '',
    unit: 'kg',
    sellingPrice: 80,
  });
  await move(id, 'purchase', 61);
  const report = await makeStockReport(scope, 'AM', 'Poblacion');
  const corrections = correctionsOf(report, { [`${report.lines[0]?.id}_closing`]: '200 kg' });
  const corrected = correctedReport(report, corrections);
  expect(stockReportCsv(corrected)).toContain('Asukal,—,0,61,200,kg');
  expect(stockReportTotal(corrected, 'closing')).toBe(200);
  await move(id, 'stock_count', -11);
  const later = correctedReport(await makeStockReport(scope, 'AM', 'Poblacion'), corrections);
  expect(later.lines[0]?.closing).toBe(50);
});
