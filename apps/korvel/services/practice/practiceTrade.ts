import { dayAfter, startOfBusinessDay } from '@/platform/values/businessDate';

// The practice shop has this behind it when somebody opens it: each figure on its pages can be worked out
// from these few lines.

interface PracticeGoods {
  name: string;
  description: string;
  sellingPrice: number;
  costPrice: number;
  unit: string;
  sku: string;
  barcode: string;
  brand: string;
  wholesalePrice?: number;
  wholesaleMinQuantity?: number;
  purchasePackName?: string;
  purchasePackQuantity?: number;
  purchasePackCost?: number;
}

const BRAND = 'Korvel Sample';

/** `left` lies on the shelf after the week below, and counts as low from `alert` on. */
export const GOODS = {
  drink: {
    goods: {
      name: 'Sample Bottled Drink',
      description: 'Healthy-stock sample item.',
      sellingPrice: 25,
      costPrice: 18,
      unit: 'bottle',
      sku: 'DEMO-DRINK-350ML',
      barcode: 'KV-DEMO-DRINK-350ML',
      brand: BRAND,
    },
    left: 24,
    alert: 8,
  },
  can: {
    goods: {
      name: 'Sample Canned Goods',
      description: 'Low-stock sample item.',
      sellingPrice: 42,
      costPrice: 31,
      unit: 'can',
      sku: 'DEMO-CANNED-155G',
      barcode: 'KV-DEMO-CANNED-155G',
      brand: BRAND,
    },
    left: 4,
    alert: 8,
  },
  rice: {
    goods: {
      name: 'Sample Rice 5kg',
      description: 'Out-of-stock sample item for Purchase Orders.',
      sellingPrice: 280,
      costPrice: 245,
      unit: 'bag',
      sku: 'DEMO-RICE-5KG',
      barcode: 'KV-DEMO-RICE-5KG',
      brand: BRAND,
    },
    left: 0,
    alert: 5,
  },
  egg: {
    goods: {
      name: 'Sample Tray Eggs',
      description: 'Sample bulk-cost and optional wholesale pricing.',
      sellingPrice: 8,
      costPrice: 200 / 30,
      unit: 'pcs',
      sku: 'DEMO-EGG-TRAY30',
      barcode: 'KV-DEMO-EGG-TRAY30',
      brand: 'Local Farm',
      wholesalePrice: 7,
      wholesaleMinQuantity: 30,
      purchasePackName: 'Tray',
      purchasePackQuantity: 30,
      purchasePackCost: 200,
    },
    left: 60,
    alert: 12,
  },
} as const satisfies Record<string, { goods: PracticeGoods; left: number; alert: number }>;

export type GoodsKey = keyof typeof GOODS;
export const GOODS_KEYS = Object.keys(GOODS) as GoodsKey[];

interface PracticeSale {
  daysAgo: number;
  sold: Partial<Record<GoodsKey, number>>;
  /** Absent: cash. */
  paid?: 'gcash' | 'utang';
}

/** The sales in the order in which they were made. */
export const SALES: readonly PracticeSale[] = [
  { daysAgo: 6, sold: { rice: 1, egg: 12 } },
  { daysAgo: 6, sold: { drink: 3, can: 2 } },
  { daysAgo: 5, sold: { can: 4, egg: 6 } },
  { daysAgo: 5, sold: { rice: 2 }, paid: 'gcash' },
  { daysAgo: 4, sold: { drink: 6, egg: 12 } },
  { daysAgo: 3, sold: { egg: 30 } },
  { daysAgo: 3, sold: { rice: 1, can: 3 }, paid: 'utang' },
  { daysAgo: 2, sold: { drink: 4, can: 2 } },
  { daysAgo: 2, sold: { rice: 1, drink: 2 } },
  { daysAgo: 1, sold: { can: 3, egg: 12 }, paid: 'gcash' },
  { daysAgo: 1, sold: { rice: 1, drink: 5 } },
  { daysAgo: 0, sold: { drink: 2, egg: 6 } },
  { daysAgo: 0, sold: { can: 2 }, paid: 'gcash' },
  { daysAgo: 0, sold: { drink: 1, can: 1, egg: 12 } },
];

export const soldInAll = (key: GoodsKey): number =>
  SALES.reduce((sum, { sold }) => sum + (sold[key] ?? 0), 0);

/** The price as the till works it out: by the tray, eggs have their wholesale price. */
export function priceOf(key: GoodsKey, quantity: number): number {
  const { sellingPrice, wholesalePrice, wholesaleMinQuantity = 1 }: PracticeGoods = GOODS[key].goods;
  return wholesalePrice !== undefined && quantity >= wholesaleMinQuantity ? wholesalePrice : sellingPrice;
}

const HOUR_MS = 60 * 60 * 1000;
const OPENS_AT = 9;
export const CLOSES_AT = 20;

export const hourOn = (day: string, hour: number): string =>
  new Date(Date.parse(startOfBusinessDay(day)) + hour * HOUR_MS).toISOString();

/** When each was made: through the day, and today up to a moment ago, however early it is. */
export function timesOfSales(today: string, now: number): string[] {
  return SALES.map(({ daysAgo }, index) => {
    const sameDay = SALES.filter((sale) => sale.daysAgo === daysAgo).length;
    const place = index - SALES.findIndex((sale) => sale.daysAgo === daysAgo) + 1;
    if (daysAgo > 0) return hourOn(dayAfter(today, -daysAgo), OPENS_AT + place * 3);
    const began = Math.max(Date.parse(startOfBusinessDay(today)), now - 3 * HOUR_MS);
    return new Date(began + ((now - began) * place) / (sameDay + 1)).toISOString();
  });
}
