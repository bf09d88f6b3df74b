import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { productCatalogRepository as catalog } from '@/apps/korvel/services/catalog/productCatalogRepository';
import { makeStockReport, type ReportPeriod, stockReportHtml } from './stockReport';

const scope = { businessId: 'shop', branchId: 'main' };
const move = (productId: string, type: 'purchase' | 'sale', quantityDelta: number) =>
  recordStock([{ ...scope, productId, type, quantityDelta }]);
const lines = async (period: ReportPeriod) =>
  (await makeStockReport(scope, period, 'Poblacion')).lines.map(
    ({ name, opening, delivered, movement, closing }) => [name, opening, delivered, movement, closing],
  );

test('the evening begins with what the morning found, and tells what the day has made of it', async () => {
  const add = async (name: string) =>
    (await catalog.createProduct({ ...scope, name, categoryId: '', unit: 'pcs', sellingPrice: 10 })).id;
  const [rice, soap] = [await add('Rice'), await add('Soap')];
  await add('Never here');
  await move(rice, 'purchase', 10);
  await move(soap, 'purchase', 4);
  expect(await lines('AM')).toEqual([
    ['Rice', 0, 10, 0, 10],
    ['Soap', 0, 4, 0, 4],
  ]);
  // What comes in within the same millisecond would count for both.
  await new Promise((resolve) => setTimeout(resolve, 5));
  await move(rice, 'purchase', 5);
  await move(rice, 'sale', -7);
  await move(soap, 'sale', -4);
  expect(await lines('PM')).toEqual([
    ['Rice', 10, 5, 7, 8],
    ['Soap', 4, 0, 4, 0],
  ]);
});

test('a name is a text on the sheet, and nothing else', async () => {
  const { id } = await catalog.createProduct({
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
