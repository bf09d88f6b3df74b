/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import type { MovementInput } from '@/apps/korvel/offline/inventory/types';
import { openTestBusiness, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';

type Own = {
  ledger: typeof import('@/apps/korvel/offline/inventory/stockLedger');
  history: typeof import('./pullMovements');
  list: typeof import('@/apps/korvel/offline/inventory/inventoryRepository');
  commands: typeof import('./stockCommands');
  counts: typeof import('./stockCountService');
  records: typeof import('@/apps/korvel/offline/inventory/stockCountRecords');
  goods: typeof import('@/apps/korvel/services/catalog/goodsWrites');
  session: typeof import('@/apps/korvel/offline/session/verifiedSession');
};

const seed = Number(process.env.SEED ?? 7);
/** The same numbers for the same seed. */
function dice(from: number) {
  let state = from;
  return (sides: number) => {
    state = (Math.imul(state, 1103515245) + 12345) & 0x7fffffff;
    return (state >>> 8) % sides;
  };
}

test(`whatever two tills do in a week, each apart in turn, ends with the same stock everywhere (SEED=${seed})`, async () => {
  const business = await openTestBusiness({
    load: (): Own => ({
      ledger: require('@/apps/korvel/offline/inventory/stockLedger'),
      history: require('./pullMovements'),
      list: require('@/apps/korvel/offline/inventory/inventoryRepository'),
      commands: require('./stockCommands'),
      counts: require('./stockCountService'),
      records: require('@/apps/korvel/offline/inventory/stockCountRecords'),
      goods: require('@/apps/korvel/services/catalog/goodsWrites'),
      session: require('@/apps/korvel/offline/session/verifiedSession'),
    }),
  });
  const { cloud, session, openTill } = business;
  const scope = { businessId: session.businessId, branchId: session.branchId };
  const tills = [await openTill(), await openTill()] as [TestTill<Own>, TestTill<Own>];
  for (const { own } of tills) await own.session.saveVerifiedKorvelSession(session);
  const [first, second] = tills;
  const made = await first.own.goods.createProduct({
    ...scope,
    name: 'Gatas',
    categoryId: '',
    unit: 'can',
    sellingPrice: 30,
  });
  const item = { ...scope, id: made.id, productId: made.id };
  const rowOf = ({ own }: TestTill<Own>) => own.list.inventoryRepository.get(scope, made.id);
  await until(async () => (await rowOf(second)) !== undefined);

  const roll = dice(seed);
  const sales: MovementInput[] = [];
  const returned = new Set<MovementInput>();
  /** The stock that somebody finds who looks at the shelf. */
  let shelf = 0;
  for (let step = 0; step < 40; step += 1) {
    const till = tills[roll(2)] ?? first;
    const { commands, ledger } = till.own;
    const quantity = 1 + roll(9);
    const choice = roll(6);
    if (choice <= 1) {
      const expiryDate = roll(2) ? `2031-0${1 + roll(9)}-01` : '';
      await commands.changeStock(item, {
        type: 'purchase',
        quantityDelta: 4 * quantity,
        expiryDate,
        reason: '',
      });
      shelf += 4 * quantity;
    } else if (choice === 2) {
      await commands.countStock(item, quantity * 3, 'Stock count');
      shelf = quantity * 3;
    } else if (choice === 3 && sales.length > 0) {
      const sale = sales[roll(sales.length)] as MovementInput;
      await ledger.recordStock([{ ...sale, type: 'void_reversal', quantityDelta: -sale.quantityDelta }]);
      if (!returned.has(sale)) shelf -= sale.quantityDelta;
      returned.add(sale);
    } else {
      const sale: MovementInput = {
        ...item,
        type: 'sale',
        quantityDelta: -quantity,
        sourceId: `sale-${step}`,
      };
      sales.push(sale);
      await ledger.recordStock([sale]);
      shelf -= quantity;
    }
    // Nobody counts and sells within a millisecond.
    await new Promise((resolve) => setTimeout(resolve, 2));
    if (roll(4) === 0) till.setOnline(roll(2) === 0);
  }
  for (const till of tills) till.setOnline(true);

  const stockOf = async (till: TestTill<Own>) => {
    const [level] = await till.own.ledger.levelsOf(scope, [item]);
    const lots = Object.entries(level?.lots ?? {}).map(([id, { quantity }]) => [id, quantity] as const);
    return {
      quantity: level?.quantity,
      lots: Object.fromEntries(lots.sort(([a], [b]) => a.localeCompare(b))),
    };
  };
  const cloudStock = async () => {
    const [found] = await cloud.sql<{
      stock: string;
      sum: string;
      lots: Record<string, { quantity: number }>;
    }>(
      `select current_stock as stock, lots, (select sum(quantity_delta) from korvel_inventory_movements) as sum
       from korvel_inventory`,
    );
    expect(Number(found?.stock)).toBe(Number(found?.sum));
    const lots = Object.entries(found?.lots ?? {}).map(([id, { quantity }]) => [id, quantity] as const);
    return {
      quantity: Number(found?.stock),
      lots: Object.fromEntries(lots.sort(([a], [b]) => a.localeCompare(b))),
    };
  };
  const isSettled = async () => {
    const all = [await stockOf(first), await stockOf(second), await cloudStock()];
    return new Set(all.map((stock) => JSON.stringify(stock))).size === 1;
  };
  await until(isSettled);
  expect((await stockOf(first)).quantity).toBe(shelf);

  // Every till can show all movements of an item, whichever till has made them.
  for (const { own } of tills) {
    await own.history.pullMovements(scope, { item });
    const [sum] = await own.ledger.stockMovements.select<{ sum: number }>(
      "total(json_extract(value, '$.quantityDelta')) AS sum",
      scope,
    );
    expect(sum?.sum).toBe((await stockOf(first)).quantity);
  }

  // Counted at one till, decided by the owner at the other.
  const { id } = await first.own.counts.stockCountService.createDraft(scope);
  const row = await rowOf(first);
  if (!row) throw new Error('No item');
  await first.own.counts.stockCountService.updateDraftItemActual(id, row, { actualStock: 11 });
  await first.own.counts.stockCountService.submitForReview(scope, id);
  const { stockCounts, stockCountItems } = second.own.records;
  await until(
    async () =>
      (await stockCounts.get(scope, id))?.status === 'needs_review' &&
      (await stockCountItems.count(scope)) === 1,
  );
  await second.own.counts.stockCountService.approve(scope, id);
  await first.own.commands.updateLowStockAlert(item, { mode: 'fixed_quantity', value: 11 });
  await until(async () => {
    const rows = [await rowOf(first), await rowOf(second)];
    return rows.every((found) => found?.currentStock === 11 && found.status === 'low_stock');
  });
  await business.end();
}, 180_000);
