import { categories, products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { findLocalProductsByCode, pageLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { CatalogCategory, CatalogProduct } from '@/apps/korvel/offline/catalog/records';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { Order } from '@/apps/korvel/offline/orders/records';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { type BackupIndex, piecesOf } from '@/apps/korvel/services/backup/backupForm';
import { copyBusiness } from '@/apps/korvel/services/backup/copyBusiness';
import { openDeviceFolder } from '@/apps/korvel/services/backup/deviceFolder';
import { restoreBusiness } from '@/apps/korvel/services/backup/restoreBusiness';
import { readHome } from '@/apps/korvel/services/dashboard/readHome';
import { computeLiveReports } from '@/apps/korvel/services/reports/liveReports';
import { pageSalesHistory, summarizePeriod } from '@/apps/korvel/services/sales/salesHistory';
import { transactionService } from '@/apps/korvel/services/sales/transactionService';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { storeRecords } from './storeRecords';

// A shop of any size, and what its till does all day.

const branch = { businessId: 'b1', branchId: 'main' };
let lastBackup: BackupIndex | undefined;
const session = { userId: 'ana', ...branch, role: 'cashier' as const };
const ownerRights = getKorvelPermissions('owner');
const START = Date.UTC(2026, 0, 1);

const barcodeOf = (index: number) => String(4_800_000_000_000 + index * 17);

const product = (index: number): CatalogProduct => ({
  ...branch,
  id: `product-${index}`,
  updatedAt: '2026-01-01T00:00:00.000Z',
  categoryId: 'food',
  name: `Corned beef ${index}`,
  sellingPrice: 25,
  unit: 'pc',
  barcode: barcodeOf(index),
  itemKind: 'stock_item',
  inventoryPolicy: 'direct',
  status: 'active',
  availability: 'available',
});

const linesOf = (index: number, count: number) =>
  [1, 2, 3].map((line) => {
    const productId = `product-${(index * 7 + line) % count}`;
    return { catalogItemId: productId, productId, name: 'Corned beef', price: 25, qty: line };
  });

/** As a till numbers them, which sells once a minute. */
const numberOf = (index: number) =>
  `${new Date(START + index * 60_000).toISOString().slice(0, 10).replaceAll('-', '')}-AAAAAA-${String((index % 1440) + 1).padStart(4, '0')}`;

export function sale(index: number): SaleTransaction {
  const createdAt = new Date(START + index * 60_000).toISOString();
  return {
    ...branch,
    id: `tx-${index}`,
    transactionNumber: `TX-${numberOf(index)}`,
    receiptNumber: `RCP-${numberOf(index)}`,
    deviceId: 'device',
    items: linesOf(index, 50).map((line, place) => ({
      ...line,
      id: String(place),
      lineTotal: 25 * line.qty,
    })),
    payments: [
      { method: 'cash', amount: 150, intentId: 'i', status: 'confirmed', idempotencyKey: `k${index}` },
    ],
    subtotal: 150,
    discountTotal: 0,
    serviceChargeTotal: 0,
    taxTotal: 0,
    total: 150,
    status: 'completed',
    syncStatus: 'synced',
    createdAt,
    updatedAt: createdAt,
    idempotencyKey: `settle:old-${index}`,
  };
}

/** The last tables are still eating. */
function order(index: number, isOpen: boolean): Order {
  const createdAt = new Date(START + index * 60_000).toISOString();
  const item = { seq: 1, at: createdAt, deviceId: 'device' };
  const line = { ...item, id: `line-${index}`, catalogItemId: 'lomi', productId: 'lomi', name: 'Lomi' };
  return {
    ...branch,
    ...{ id: `order-${index}`, kind: 'bill', vertical: 'resto', number: `ORD-${index}`, resetEpoch: 0 },
    ...{ createdAt, updatedAt: createdAt, deviceId: 'device' },
    lines: [{ ...line, quantity: 1, unitPrice: 150 }],
    payments: isOpen ? [] : [{ ...item, id: `tx-${index}`, amount: 150, tenders: [] }],
    ...{ sends: [], releases: [], turns: [], changes: [], receipts: [] },
  };
}

let settled = 0;

const growth = {
  async fill(saleCount: number, productCount: number) {
    await storeRecords(
      categories,
      1,
      (): CatalogCategory => ({
        ...branch,
        id: 'food',
        name: 'Food',
        sortOrder: 0,
        status: 'active',
        updatedAt: '2026-01-01T00:00:00.000Z',
      }),
    );
    await storeRecords(products, productCount, product);
    await storeRecords(salesLedger, saleCount, sale);
    await storeRecords(orders, saleCount, (index) => order(index, index >= saleCount - 20));
  },

  /** Three lines: the sale, its number, its tender, its stock, and all that waits for the cloud. */
  async settle() {
    settled += 1;
    const key = `settle:new-${settled}`;
    const request = {
      ...branch,
      sessionContext: session,
      branchName: 'Main',
      items: linesOf(settled, 50),
      payments: [{ method: 'cash' as const, amount: 150 }],
      subtotal: 150,
      discountTotal: 0,
      taxTotal: 0,
      total: 150,
      idempotencyKey: key,
      tenderContext: { settlementKey: key, online: false, receiptPrefix: 'RCP' },
    };
    await transactionService.settleLocal(request);
  },

  async findReceipt(index: number) {
    const found = await transactionService.findLocalReference(branch, `rcp ${numberOf(index)}`);
    if (found?.id !== `tx-${index}`) throw new Error('Not the sale that was asked for.');
  },

  async firstPage() {
    const { records } = await pageSalesHistory(branch, { period: {} });
    if (records.length !== 50) throw new Error('Not a full page.');
  },

  /** By the end of a receipt's number, which few sales share, and by a word that stands in each. */
  async search(index: number) {
    for (const search of [`-00${10 + (index % 90)}`, 'corned']) {
      const { records } = await pageSalesHistory(branch, { period: {}, search });
      if (records.length === 0) throw new Error(`Nothing found for ${search}.`);
    }
  },

  async sumDay() {
    const from = START - 8 * 3_600_000;
    const { count } = await summarizePeriod(branch, { from, until: from + 24 * 3_600_000 - 1 });
    if (count === 0) throw new Error('Nothing sold.');
  },

  /** All that the home page shows an owner. */
  async home() {
    const { sales, hasSold } = await readHome(branch, ownerRights);
    if (!sales || !hasSold) throw new Error('Home knows of no sales.');
  },

  /** Of the last twelve months that anything was sold in. */
  async yearOfFigures() {
    const { sales } = await computeLiveReports(branch, { from: '2025-06-01', until: '2026-05-31' });
    if (!sales.transactionCount) throw new Error('A year without sales.');
  },

  async openOrders() {
    const open = await orders.find(branch, { where: 'is_open = 1', limit: 50 });
    if (open.length !== 20) throw new Error(`${open.length} open orders.`);
  },

  /** As after the first letters of a word that stands in many names. */
  async findProducts() {
    const { records } = await pageLocalProducts({ ...branch, query: 'bee' });
    if (records.length !== 50) throw new Error('Not a full page.');
  },

  async scan(index: number) {
    const [found] = await findLocalProductsByCode(branch, barcodeOf(index));
    if (found?.id !== `product-${index}`) throw new Error('Not the product that was scanned.');
  },

  /** A backup into the browser's own files. */
  async backup() {
    const start = performance.now();
    lastBackup = await copyBusiness(branch.businessId, await openDeviceFolder());
    const pieces = piecesOf(lastBackup);
    const sum = (of: 'rows' | 'bytes') => pieces.reduce((total, piece) => total + piece[of], 0);
    const seconds = (performance.now() - start) / 1000;
    return { seconds, pieces: pieces.length, rows: sum('rows'), textMB: sum('bytes') / 1e6 };
  },

  /** Puts the last backup in the place of all that there is. */
  async restore() {
    if (!lastBackup) throw new Error('There is no backup.');
    const start = performance.now();
    const folder = await openDeviceFolder();
    await restoreBusiness(lastBackup, folder, {
      isInCloud: false,
      isSameTill: true,
      copyBefore: () => copyBusiness(branch.businessId, folder),
    });
    return { seconds: (performance.now() - start) / 1000, sales: await salesLedger.count(branch) };
  },

  /** Answers how many milliseconds 1,000 records took. */
  async startAgainFromBackup() {
    const start = performance.now();
    const count = await salesLedger.count(branch);
    const { rows } = await growth.backup();
    if ((await growth.restore()).sales !== count) throw new Error('The backup lost sales.');
    return (performance.now() - start) / (rows / 1000);
  },
};

export type Growth = typeof growth;

Object.assign(globalThis, { growth });
