import {
  generateInternalBarcode,
  generateReadableSku,
  isGeneratedOrOpaqueSku,
  plainSku,
  startOfSku,
} from './productCodes';

const freshMilk = { brand: 'Sunny Farm', name: 'Sunny Farm Fresh Milk 1L', unit: 'pcs' };
const dishwashing = { name: 'Premium Dishwashing Liquid 500ml' };

test.each([
  [freshMilk, 'SF-FRESH-MILK-PCS'],
  [dishwashing, 'ITEM-PREMIUM-DISHWASHIN-500ML'],
  [
    { brand: 'Bright', name: 'Bright Classic Laundry Soap', size: '125 g', unit: 'pcs' },
    'BRIGHT-LAUNDRY-SOAP-125G',
  ],
  [{ name: 'Cooking Oil 1.5L' }, 'ITEM-COOKING-OIL-1-5L'],
  [{ name: 'Pack of 12 pcs Candles' }, 'ITEM-CANDLES-12PCS'],
  [
    { brand: 'Northwindcraft', name: 'Ultralightweight Trekking Backpack Extra', size: 'Extra Large' },
    'NORTHWINDC-ULTRALIGHTWEIGHT-T-EX',
  ],
  [{ name: 'Peña Piña Juice', size: '--', unit: 'pcs' }, 'ITEM-PENA-PINA-JUICE'],
  [{ name: 'New 500ml' }, 'ITEM-ITEM-500ML'],
  [{}, 'ITEM-ITEM'],
])('%j is readable in its SKU', (product, sku) => {
  expect(generateReadableSku(product)).toBe(sku);
});

test('a SKU that is taken, in whatever spelling, gets a number, and stays short enough', () => {
  const taken = ['item premium dishwashin 500ml'];
  expect(generateReadableSku(dishwashing, taken)).toBe('ITEM-PREMIUM-DISHWASHIN-500ML-02');
  const backpack = { brand: 'Northwindcraft', name: 'Ultralightweight Trekking', size: 'Extra Large' };
  const skus: string[] = [];
  for (let count = 0; count < 999; count += 1) {
    const sku = generateReadableSku(backpack, skus);
    expect(sku.length).toBeLessThanOrEqual(32);
    expect(sku.startsWith(startOfSku(plainSku(backpack)))).toBe(true);
    skus.push(sku);
  }
  expect(new Set(skus).size).toBe(999);
  expect(() => generateReadableSku(backpack, skus)).toThrow('Enter a SKU manually.');
});

test('one SKU has one internal barcode, on every device', () => {
  expect(generateInternalBarcode('sf fresh milk pcs')).toBe('2915692510660');
  expect(generateInternalBarcode('ITEM-PREMIUM-DISHWASHIN-500ML-02')).toBe('2919191858490');
  expect(() => generateInternalBarcode('--')).toThrow('Generate or enter an SKU first.');
});

test.each([
  ['', true],
  ['908172', true],
  ['SKU90817', true],
  ['item-ab34c', true],
  ['PROD-1700000000000-k3x9qa', true],
  ['90817', false],
  ['ITEM-ITEM', false],
  ['SF-FRESH-MILK-PCS', false],
])('%p made by a machine: %p', (sku, isOpaque) => {
  expect(isGeneratedOrOpaqueSku(sku)).toBe(isOpaque);
});
