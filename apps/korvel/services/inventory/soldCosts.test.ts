import { products, variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct, CatalogVariant } from '@/apps/korvel/offline/catalog/types';
import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { TransactionItem } from '@/apps/korvel/offline/sales/types';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { settleLocal } from '@/apps/korvel/services/sales/settlement';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { inventoryCostService } from './inventoryCostService';
import { returnVoidedStock, takeSaleFromStock } from './saleStock';
import { saveServiceConsumables } from './serviceConsumables';

const scope = { businessId: 'shop', branchId: 'main' };
const session: KorvelSession = { ...scope, userId: 'nena', role: 'owner' };

const stocked = { itemKind: 'stock_item', inventoryPolicy: 'direct' };
const goods = (id: string, more: Partial<CatalogProduct & CatalogVariant> = {}) =>
  ({ ...scope, ...stocked, id, name: id, categoryId: 'all', status: 'active', ...more }) as CatalogProduct &
    CatalogVariant;
const line = (productId: string, more: Partial<TransactionItem> = {}) =>
  ({ productId, catalogItemId: productId, name: productId, price: 10, qty: 1, ...more }) as TransactionItem;
const roofing = { lengthMeters: 3, pricedPerMeter: true } as TransactionItem['roofing'];
const service = { itemKind: 'service', inventoryPolicy: 'none' } as const;

function sell(items: TransactionItem[]) {
  const total = items.reduce((sum, { price, qty }) => sum + price * qty, 0);
  return settleLocal({
    ...scope,
    sessionContext: session,
    items,
    payments: [{ method: 'cash', amount: total }],
    subtotal: total,
    discountTotal: 0,
    taxTotal: 0,
    total,
    tenderContext: { settlementKey: items.map(({ name }) => name).join(), online: false },
  });
}

test('a sale keeps what a unit of its goods costs on that day, and nothing where nobody has said so', async () => {
  await enterWorkplace(session);
  await products.save([
    goods('screw', { costPrice: 2 }),
    goods('soap', { sellingPrice: 30, costPrice: 20 }),
    goods('wire', { costPrice: 18 }),
    goods('sheet', { costPrice: 100, tracksMeters: true, metersPerUnit: 2.4, unit: 'pcs' }),
    goods('candy', { costPrice: 0 }),
    goods('photocopy', { ...service, costPrice: 0 }),
    goods('load', service),
    goods('colouring', { ...service, costPrice: 50 }),
    goods('dye', { costPrice: 90, unit: 'bottle' }),
    goods('gloves', { unit: 'pair' }),
  ]);
  await variants.save([
    goods('soap-large', { productId: 'soap', sellingPrice: 70, costPrice: 45 }),
    goods('soap-huge', { productId: 'soap', sellingPrice: 99 }),
    goods('soap-free', { productId: 'soap', sellingPrice: 30, costPrice: 0 }),
  ]);
  await inventoryCostService.recordReceipt([
    { ...scope, productId: 'screw', type: 'purchase', quantityDelta: 100, unitCost: 1.5 },
  ]);
  await saveServiceConsumables(scope, 'colouring', [
    { productId: 'dye', name: 'Dye', unit: 'bottle', quantity: 1, serves: 2 },
    { productId: 'gloves', name: 'Gloves', unit: 'pair', quantity: 1, serves: 1 },
  ]);
  await recordStock([{ ...scope, productId: 'dye', type: 'purchase', quantityDelta: 10 }]);
  const { transaction: sale } = await sell([
    line('screw', { qty: 2, unit: 'box', baseUnitQuantity: 50, baseQuantity: 100 }),
    line('soap'),
    line('soap', { variantId: 'soap-large' }),
    line('soap', { variantId: 'soap-huge' }),
    line('soap', { variantId: 'soap-free' }),
    line('wire', { qty: 2, roofing, baseQuantity: 6 }),
    line('wire', { qty: 2, roofing, baseQuantity: 0.06 }),
    line('sheet', { qty: 5 }),
    line('candy'),
    line('photocopy', service),
    line('load', service),
    line('Delivery fee', { inventoryPolicy: 'none' }),
    line('colouring', { ...service, qty: 4 }),
  ]);
  expect(sale.items.map(({ unitCost }) => unitCost)).toEqual([
    1.5,
    20,
    45,
    20,
    undefined,
    18,
    // The cost of a roll of 100 m.
    1800,
    240,
    undefined,
    0,
    undefined,
    undefined,
    // Half a bottle of dye.
    45,
  ]);
  expect(sale.items.at(-1)?.uses).toEqual([
    { productId: 'dye', quantity: 0.5, unit: 'bottle', unitCost: 90 },
    { productId: 'gloves', quantity: 1, unit: 'pair' },
  ]);

  // A void gives back what was taken, whatever the service needs by then.
  const dye = async () => (await levelsOf(scope, [{ productId: 'dye' }]))[0]?.quantity;
  await writeTogether((together) => takeSaleFromStock(sale, together));
  expect(await dye()).toBe(8);
  await saveServiceConsumables(scope, 'colouring', []);
  await writeTogether((together) => returnVoidedStock({ ...sale, id: 'not heard of here' }, together));
  expect(await dye()).toBe(10);
});
