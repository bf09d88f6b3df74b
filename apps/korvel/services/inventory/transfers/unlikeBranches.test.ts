/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import type { CatalogItem } from '@/apps/korvel/offline/catalog/types';
import {
  openTestBusiness,
  sessionOf,
  type TestTill,
  until,
  type Worker,
} from '@/apps/korvel/testing/openTestBusiness';
import { seeded } from '@/apps/korvel/testing/schedule';
import { hire } from '@/cloud/testing/openShop';

const load = () => {
  const { createTransfer }: typeof import('./createTransfer') = require('./createTransfer');
  const receiving: typeof import('./receivingSteps') = require('./receivingSteps');
  const sending: typeof import('./sendingSteps') = require('./sendingSteps');
  const { inventoryTransfers }: typeof import('@/apps/korvel/offline/inventory/transfers/transferRecords') =
    require('@/apps/korvel/offline/inventory/transfers/transferRecords');
  const { levelsOf, recordStock }: typeof import('@/apps/korvel/offline/inventory/stockLedger') =
    require('@/apps/korvel/offline/inventory/stockLedger');
  const { createProduct }: typeof import('@/apps/korvel/services/catalog/goodsWrites') =
    require('@/apps/korvel/services/catalog/goodsWrites');
  const { searchLocalProducts }: typeof import('@/apps/korvel/offline/catalog/catalogSearch') =
    require('@/apps/korvel/offline/catalog/catalogSearch');
  const { branchService }: typeof import('@/apps/korvel/services/workspace/branchService') =
    require('@/apps/korvel/services/workspace/branchService');
  const { enterWorkplace }: typeof import('@/apps/korvel/services/session/workplace') =
    require('@/apps/korvel/services/session/workplace');
  const { statusOf }: typeof import('@/apps/korvel/offline/inventory/transfers/transferStatus') =
    require('@/apps/korvel/offline/inventory/transfers/transferStatus');
  const { bulkUpdateProducts }: typeof import('@/apps/korvel/services/inventory/bulkUpdateProducts') =
    require('@/apps/korvel/services/inventory/bulkUpdateProducts');
  const { pageTransfers }: typeof import('./transferList') = require('./transferList');
  return {
    ...receiving,
    ...sending,
    createTransfer,
    inventoryTransfers,
    pageTransfers,
    createProduct,
    searchLocalProducts,
    levelsOf,
    recordStock,
    statusOf,
    enterWorkplace,
    bulkUpdateProducts,
    listBranches: branchService.listTransferBranches,
  };
};
type Till = TestTill<ReturnType<typeof load>> & { branch: { businessId: string; branchId: string } };

let business: Awaited<ReturnType<typeof openTestBusiness<ReturnType<typeof load>>>>;
beforeAll(async () => {
  business = await openTestBusiness({ load });
});
afterAll(() => business?.end());

const names = ['Divisoria', 'Makati', 'Cebu'];

async function openBranches() {
  const { cloud, shop, openTill } = business;
  const places = names.map(() => randomUUID());
  const workers: Worker[] = [];
  for (const [index, branch] of places.entries()) {
    await cloud.sql(
      `insert into korvel_branches (id, business_id, branch_name) values ('${branch}', '${shop.business}', '${names[index]}')`,
    );
    const role = 'branch_sales_manager';
    workers.push({ ...(await hire(cloud, { ...shop, branch }, role)), role });
  }
  async function workOn(worker: Worker): Promise<Till> {
    const till = await openTill(undefined, worker);
    await till.own.enterWorkplace(sessionOf(worker));
    await till.own.listBranches(worker.business);
    return { ...till, branch: { businessId: worker.business, branchId: worker.branch } };
  }
  const managers = await Promise.all(workers.map(workOn));
  const openOwner = (branch = '') => workOn({ ...shop, branch, role: 'owner' });
  return { managers, places, openOwner };
}

const pack = { purchasePackName: 'sack', purchasePackQuantity: 50 };
type Kind = Pick<CatalogItem, 'name'> & Partial<CatalogItem> & { units: Array<object & { unit: string }> };
/** The names and units that branches type in, each as it counts; the first is the unit of the tally. */
const kinds: Kind[] = [
  { name: 'Sardines in Tomato Sauce 155g', units: [{ unit: 'pcs' }] },
  { name: 'Sardines in Tomato Sauce Hot 155g', units: [{ unit: 'pcs' }, { unit: 'piece' }] },
  { name: 'Mantika', units: [{ unit: 'L' }, { unit: 'ml' }] },
  { name: 'Bigas', units: [{ unit: 'kg', ...pack }, { unit: 'sack' }, { unit: 'g' }] },
  { name: 'Itlog', itemKind: 'stock_item', units: [{ unit: 'pcs' }] },
  { name: 'Itlog', itemKind: 'menu_item', units: [{ unit: 'pcs' }] },
];
const inTally: Readonly<Record<string, number>> = { ml: 0.001, g: 0.001, sack: 50 };
const kindOf = ({ name, itemKind = 'stock_item' }: Pick<Kind, 'name' | 'itemKind'>) => `${itemKind} ${name}`;

/** How much of each kind a branch has. */
async function shelfOf({ own, branch }: Till) {
  const items = await own.searchLocalProducts(branch);
  const levels = await own.levelsOf(branch, items);
  return items.map((item, index) => ({
    kind: kindOf(item),
    item,
    quantity: levels[index]?.quantity ?? 0,
    amount: (levels[index]?.quantity ?? 0) * (inTally[item.unit] ?? 1),
  }));
}

// SEED=7 SCHEDULES=20 tries others.
const first = Number(process.env.SEED ?? 1);
const seeds = Array.from({ length: Number(process.env.SCHEDULES ?? 1) }, (_, index) => first + index);

test.each(seeds)(
  'what branches send about that typed in their goods in another order and unit is neither lost nor something else (%i)',
  async (seed) => {
    const { managers, openOwner } = await openBranches();
    const chance = seeded(seed);
    const random = (below: number) => Math.floor(chance() * below);
    const pick = <T>(all: readonly T[]) => all[random(all.length)] as T;
    const opened = new Map<string, number>();
    for (const { own, branch } of managers) {
      const order = [...kinds].sort(() => chance() - 0.5).slice(random(2));
      for (const { units, ...goods } of order) {
        const counted = pick(units);
        const { id: productId } = await own.createProduct(
          { ...branch, categoryId: '', sellingPrice: 20, ...goods, ...counted } as never,
          { generateSkuIfMissing: true },
        );
        const amount = 100;
        const quantityDelta = amount / (inTally[counted.unit] ?? 1);
        await own.recordStock([{ ...branch, productId, type: 'purchase', quantityDelta }]);
        opened.set(kindOf(goods), (opened.get(kindOf(goods)) ?? 0) + amount);
      }
    }
    const owner = await openOwner(managers[0]?.branch.branchId);
    const devices = [...managers, owner];
    const listOf = async ({ own, branch }: Till) =>
      (await own.pageTransfers(branch, { limit: 500 } as never)).records;
    const refused: string[] = [];
    const attempt = async (work: () => Promise<unknown>) => {
      await work().catch((error) => {
        if (error.name !== 'UserActionError') throw error;
        refused.push(error.message);
      });
    };
    /** The factor that whoever receives types in where nothing else says it. */
    const unitsFor = async (till: Till, id: string) => {
      const transfer = await till.own.inventoryTransfers.get(till.branch, id);
      const toEnter = transfer ? await till.own.unitsToEnter(transfer) : {};
      return Object.fromEntries(
        (transfer?.items ?? []).flatMap(({ id: line, unit }) => {
          const own = toEnter[line]?.unit;
          return own ? [[line, (inTally[unit] ?? 1) / (inTally[own] ?? 1)]] : [];
        }),
      );
    };
    const isSettled = async () => {
      const counted = await business.cloud.sql<{ id: string; stock: number; unit: string }>(
        `select coalesce(variant_id, product_id) as id, current_stock::float as stock, product.unit
         from korvel_inventory level join korvel_products product on product.id = product_id`,
      );
      const told = new Map(counted.map(({ id, stock, unit }) => [id, `${stock} ${unit}`]));
      const shelves = (await Promise.all(managers.map(shelfOf))).flat();
      return shelves.every(
        ({ item, quantity }) => (told.get(item.id) ?? `0 ${item.unit}`) === `${quantity} ${item.unit}`,
      );
    };
    /**
     * Changes units in the evening, when all is counted: what is still on its way was sent in the unit of
     * before.
     */
    async function changeUnits() {
      await until(isSettled);
      for (const manager of managers) {
        const { item, kind } = pick(await shelfOf(manager));
        const units = kinds.find((each) => kindOf(each) === kind)?.units ?? [];
        const { unit } = pick(units.filter((each) => each.unit !== 'sack'));
        // How much is in a sack, only some have entered.
        if (item.unit === 'sack') continue;
        await manager.own.bulkUpdateProducts(manager.branch, [item.id], { unit });
      }
      await until(isSettled);
    }
    for (let step = 0; step < 60; step += 1) {
      if (step % 20 === 19) await changeUnits();
      const device = pick(devices);
      const { own, branch } = device;
      const other = pick(managers.filter((each) => each.branch.branchId !== branch.branchId));
      const shelf = (await shelfOf(device)).filter(({ quantity }) => quantity > 0);
      const known = await listOf(device);
      const transfer = known.length > 0 ? pick(known) : undefined;
      const id = transfer?.id ?? '';
      const chosen = shelf.length > 0 ? pick(shelf) : undefined;
      const part = Math.round(((chosen?.quantity ?? 0) / (2 + random(5))) * 1000) / 1000;
      const branches = (kind: string) =>
        kind === 'transfer'
          ? { sourceBranchId: branch.branchId, targetBranchId: other.branch.branchId }
          : { sourceBranchId: other.branch.branchId, targetBranchId: branch.branchId };
      const lines = chosen ? [{ item: chosen.item, quantity: part }] : [];
      const create = (kind: 'transfer' | 'order_request') => () =>
        own.createTransfer({ kind, ...branches(kind), lines });
      const changes = [
        create('transfer'),
        create('transfer'),
        create('order_request'),
        async () => own.receiveTransfer(id, {}, await unitsFor(device, id)),
        async () => own.receiveTransfer(id, {}, await unitsFor(device, id)),
        () => own.dispatchRequest(id, {}),
        () => own.cancelInTransit(id),
        () => own.resolveTransfer(id, 'recall', 'Needed'),
      ];
      await attempt(pick(changes));
      await new Promise((resolve) => setTimeout(resolve, random(60)));
    }
    // Whatever is still on its way arrives, as soon as it is heard of.
    const takeIn = async (till: Till) => {
      for (const transfer of await listOf(till)) {
        const isHere = transfer.targetBranchId === till.branch.branchId;
        if (!isHere || till.own.statusOf(transfer) !== 'transfer_sent') continue;
        await attempt(async () =>
          till.own.receiveTransfer(transfer.id, {}, await unitsFor(till, transfer.id)),
        );
      }
    };
    const rounded = (all: ReadonlyMap<string, number>) =>
      [...all].map(([kind, amount]) => `${kind}: ${amount.toFixed(1)}`).sort();
    let last: unknown;
    await until(async () => {
      for (const manager of managers) await takeIn(manager);
      const sums = new Map<string, number>();
      for (const { kind, amount } of (await Promise.all(managers.map(shelfOf))).flat()) {
        sums.set(kind, (sums.get(kind) ?? 0) + amount);
      }
      last = [rounded(sums), rounded(opened), refused];
      return JSON.stringify(rounded(sums)) === JSON.stringify(rounded(opened));
    }).catch((error) => {
      throw new Error(`${error.message} ${JSON.stringify(last, null, 1)}`);
    });
    for (const manager of managers) {
      const all = (await shelfOf(manager)).map(({ kind }) => kind);
      expect(all.filter((kind, index) => all.indexOf(kind) !== index)).toEqual([]);
    }
  },
  180_000,
);
