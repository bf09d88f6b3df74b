import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { operationalOrderOf } from '@/apps/korvel/services/orders/operationalOrder';

import type { PaymentEntry } from '@/apps/korvel/services/pos/payments/paymentEntry';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { until } from '@/apps/korvel/testing/openTestBusiness';
import { type Subject, unlessBehind } from '@/apps/korvel/testing/schedule';
import type { TestCloud } from '@/cloud/testing/testCloud';
import { cloudAccounts, people, receiptAccounts, shelf, shownAccounts, stampCard } from './weekAccounts';
import { keepBooks } from './weekBooks';
import { modules, type Till } from './weekModules';

const recipient = { destination: 'owner' as const, recipientName: 'Nena', location: 'Store' };

/**
 * A shop as it is lived in: sales of every kind through the cart of the sale screen, and what happens between them. What
 * the receipts say has to be in the stock, the drawers, the utang and the points.
 */
export function week(session: KorvelSession & BranchScope, cloud: TestCloud): Subject<Till> {
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  const place = { ...branch, businessVertical: 'retail' as const };
  /**
   * The changes that no receipt tells, as they were made: by product and person, and the cash in centavos.
   */
  const apart = { stock: new Map<string, number>(), utang: new Map<string, number>(), cash: 0 };
  const { books, spend, buy, payStaff, giveForPoints, open } = keepBooks(
    branch,
    Object.keys(shelf),
    (pesos) => takeCash(pesos),
  );
  const settled = new Set<string>();
  /** The ids of hand-overs, by till. */
  const handedOver = new Map<string, string[]>();
  /** Begun when a battery died: either the sale is there, or the cart. */
  let dying: string | undefined;
  let keys = 0;

  const add = (sums: Map<string, number>, id: string, amount: number) =>
    sums.set(id, Math.round(((sums.get(id) ?? 0) + amount) * 1000) / 1000);
  const takeCash = (pesos: number) => {
    apart.cash += Math.round(pesos * 100);
  };

  const oneOf = <T>(list: readonly T[], random: () => number) => list[Math.floor(random() * list.length)];

  async function deliver(own: Till, productId: string, quantity: number) {
    const change = { type: 'purchase' as const, quantityDelta: quantity, reason: 'Delivery' };
    await own.changeStock({ ...branch, productId }, change);
    add(apart.stock, productId, quantity);
  }

  async function fill(own: Till, random: () => number) {
    const { cart } = own;
    if (cart.view().cart.length > 0) return;
    // Only bills of this till are paid: two that are apart would both be paid for one.
    const here = await own.getOrCreateDeviceId();
    const bills = (await own.findOpenOrders(branch)).map(operationalOrderOf);
    const parked = oneOf(
      // One that was restored may not have heard yet that it was paid; whoever paid knows.
      bills.filter(({ deviceId, settlementIdempotencyKey: key }) => deviceId === here && !settled.has(key)),
      random,
    );
    if (parked && random() < 0.5) return cart.resumeOperationalOrder(parked);
    for (const productId of Object.keys(shelf)) {
      const product = random() < 0.6 ? await own.findPosProduct(branch, productId) : undefined;
      if (!product) continue;
      cart.addProduct(product, true);
      const line = cart.view().cart.find((each) => each.productId === productId);
      if (!line) continue;
      const quantity = product.sellByKg ? Math.ceil(random() * 3000) / 1000 : Math.ceil(random() * 4);
      cart.updateQty(posCartLineKey(line), quantity);
    }
    const customerId = random() < 0.5 ? oneOf(Object.keys(people), random) : undefined;
    if (customerId) cart.setCustomer({ id: customerId, customerName: people[customerId] ?? '' });
    if (random() < 0.2) cart.setDiscount({ type: 'senior', rate: 20, idNumber: 'OSCA-7' });
  }

  /** Offers the stamp card on each device by itself: it may sell before it hears of the others. */
  async function offerStamps({ rewardPrograms, programEnrollments }: Till) {
    const card = { ...branch, id: stampCard, kind: 'punch' as const, name: 'Stamps', updatedAt: '' };
    const configuration = { metric: 'visits' as const };
    await rewardPrograms.save([{ ...card, enabled: true, publicRegistrationEnabled: false, configuration }]);
    await programEnrollments.save(
      Object.keys(people).map((customerId, index) => ({
        ...branch,
        id: stampCard.replace(/.$/, String(index + 4)),
        customerId,
        programId: stampCard,
        cardNumber: `ZDR-${index}`,
        status: 'active' as const,
        joinedAt: '2026-01-01T00:00:00.000Z',
        updatedAt: '',
      })),
    );
  }

  /** Makes a payment as the payment sheet has it once the cashier is done. */
  function pay(own: Till, random: () => number) {
    const { due, discount, customerId } = own.cart.view();
    const chance = random();
    const entry: PaymentEntry = { ...own.newPaymentEntry(), reference: '12' };
    if (chance < 0.2) entry.method = 'gcash';
    else if (chance < 0.4 && customerId) entry.method = 'utang';
    else if (chance < 0.6) {
      const inCash = Math.floor(random() * due * 100) / 100;
      const method = customerId && chance < 0.5 ? ('utang' as const) : ('gcash' as const);
      entry.rows = [
        { id: '1', method: 'cash', amount: inCash },
        { id: '2', method, amount: Math.round((due - inCash) * 100) / 100, referenceNumber: '12' },
      ];
    }
    const customer = customerId ? { phone: '0917 123 4567' } : undefined;
    const ready = own.readPayment(entry, { due, discount, customer, creditTermDays: 30 });
    if ('problem' in ready) throw new Error(ready.problem);
    return ready;
  }

  async function sell(own: Till, random: () => number) {
    await fill(own, random);
    if (own.cart.view().cart.length === 0) return;
    if (random() < 0.1) {
      await own.saveOpenBill(own.cart, place, {});
      return;
    }
    const sale = await own.settleCart(own.cart, pay(own, random), place);
    if (sale?.idempotencyKey) settled.add(sale.idempotencyKey);
  }

  async function takeBack(own: Till, random: () => number) {
    const known = await own.salesLedger.find(branch, { order: 'created_at DESC, id', limit: 30 });
    const sale = oneOf(known, random);
    const item = sale && oneOf(sale.items, random);
    if (!item) return;
    if (random() < 0.4) {
      if (sale.status === 'completed') await unlessBehind(own.voidSale(sale, 'Wrong', approvedBy('Nena')));
      return;
    }
    const refunds = await own.refundsLedger.find(branch, { where: 'sale = ?', params: [sale.id] });
    const left = own.remainingQuantity(item, refunds);
    const quantity = item.sellByKg ? left : Math.min(left, 1);
    if (['voided', 'refunded'].includes(sale.status) || quantity <= 0) return;
    const goods = { quantities: { [item.id]: quantity }, reason: 'Wet', restock: random() < 0.5 };
    await unlessBehind(own.returnGoods(sale, goods, approvedBy('Nena')));
  }

  /** A till that was restored has to hear again of its hand-overs before anybody counts the drawer by what it says. */
  const knowsDrawer = async (own: Till, posUnitId: string) => {
    const ids = handedOver.get(posUnitId) ?? [];
    return (await own.remittances.getMany(branch, ids)).length === ids.length;
  };

  async function handOver(own: Till, random: () => number) {
    const { posUnitId } = await own.tillOfDevice(businessId, branchId);
    if (await own.isBehindSinceRestore(branch)) return;
    const { expectedCash } = await own.cashDrawerService.readDrawer({ ...branch, posUnitId });
    if (expectedCash <= 50) return;
    const difference = oneOf([0, -50, 20], random) ?? 0;
    const type = difference < 0 ? ('unresolved_shortage' as const) : ('unresolved_overage' as const);
    keys += 1;
    const { id } = await own.submitRemittance({
      ...branch,
      posUnitId,
      idempotencyKey: `hand-over ${keys}`,
      expectedCash,
      actualRemittance: Math.round((expectedCash + difference) * 100) / 100,
      recipient,
      overallReason: 'Nobody knows',
      varianceItems: difference ? [{ type, amount: Math.abs(difference), title: 'Unresolved' }] : [],
    });
    handedOver.set(posUnitId, [...(handedOver.get(posUnitId) ?? []), id]);
  }

  async function decide(own: Till, random: () => number) {
    const query = { where: "status = 'pending_owner_approval'", order: 'id' };
    const waiting = oneOf(await own.remittances.find(branch, query), random);
    const decision = random() < 0.7 ? 'approve_no_deduction' : 'disapprove_no_remittance';
    if (waiting) await own.reviewRemittance(businessId, waiting.id, { decision });
  }

  /** Cash that no till has yet belongs to whichever hands over first: two that are apart would both do so. */
  async function openDrawer(own: Till) {
    const { posUnitId } = await own.tillOfDevice(businessId, branchId);
    const drawer = { ...branch, posUnitId };
    if (!(await knowsDrawer(own, posUnitId))) return undefined;
    return (await own.cashDrawerService.readDrawer(drawer)).shiftId ? drawer : undefined;
  }

  async function moveCash(own: Till, random: () => number) {
    const amount = Math.ceil(random() * 10_000) / 100;
    const drawer = await openDrawer(own);
    if (!drawer) return;
    const chance = random();
    if (chance < 0.4) {
      const expense = { sourceType: 'expense' as const, label: 'Ice', paymentMethod: 'cash' as const };
      await own.recordDeduction({ ...drawer, ...expense, amount });
      takeCash(-amount);
    } else if (chance < 0.7) {
      await own.recordCashMovement(drawer, 'in', { amount, remarks: 'Change' });
      takeCash(amount);
    } else {
      // The shift itself says how much: of two counts the later one holds, whichever device hears of it first.
      await own.cashDrawerService.setOpeningBalance(drawer, amount);
    }
  }

  async function count(own: Till, random: () => number) {
    const productId = oneOf(Object.keys(shelf), random) ?? '';
    await own.countStock({ ...branch, productId }, Math.ceil(random() * 50), 'Count');
  }

  /** Carts and parked sales with it go on at any price, and say which. */
  async function reprice(own: Till, random: () => number) {
    const productId = oneOf(Object.keys(shelf), random) ?? '';
    const sellingPrice = Math.ceil(random() * 10_000) / 100;
    await own.updateProduct(branch, productId, { sellingPrice });
  }

  async function collect(own: Till, random: () => number) {
    const account = await own.creditService.accountOf(branch, oneOf(Object.keys(people), random) ?? '');
    if (!account || account.balance <= 0 || !(await openDrawer(own))) return;
    const amount = Math.ceil(random() * account.balance * 100) / 100;
    await own.creditService.recordPayment(account.id, amount);
    takeCash(amount);
    add(apart.utang, account.customerId, -Math.round(amount * 100));
  }

  return {
    load: () => {
      const own = modules();
      return { ...own, cart: own.createPosCart(businessId) };
    },
    async open(own) {
      await own.enterWorkplace(session);
      for (const [id, { name, unit, price }] of Object.entries(shelf)) {
        if (await own.products.get(branch, id)) continue;
        await own.createProduct({ ...branch, id, name, unit, categoryId: '', sellingPrice: price });
        await deliver(own, id, 40);
      }
      for (const [id, customerName] of Object.entries(people)) {
        if (await own.customerById(id)) continue;
        const customer = { id, businessId, customerName, status: 'active' as const };
        await own.customers.save([{ ...customer, createdAt: new Date().toISOString(), updatedAt: '' }]);
        await own.creditService.openAccount({ ...branch, customerId: id, customerName, creditLimit: 1e6 });
      }
      await open(own);
      if (!(await own.rewardPrograms.get(branch, stampCard))) await offerStamps(own);
      own.cart.open();
      if (!dying) return;
      const key = dying;
      dying = undefined;
      const isSold = async () => (await own.settledKeysAmong([key])).has(key);
      const isKept = () => own.cart.view().activeSettlementIdempotencyKey === key;
      await until(async () => isKept() || (await isSold()), 2000);
      if (await isSold()) settled.add(key);
    },
    async act(own, random) {
      const chance = random();
      if (chance < 0.56) await sell(own, random);
      else if (chance < 0.59) {
        if (await openDrawer(own)) await spend(own, random);
      } else if (chance < 0.62) {
        if (await openDrawer(own)) await buy(own, random);
      } else if (chance < 0.63) await payStaff(own, random);
      else if (chance < 0.65) await giveForPoints(own, oneOf(Object.keys(people), random) ?? '');
      else if (chance < 0.75) await takeBack(own, random);
      else if (chance < 0.81)
        await deliver(own, oneOf(Object.keys(shelf), random) ?? '', Math.ceil(random() * 50));
      else if (chance < 0.83) await count(own, random);
      else if (chance < 0.84) await reprice(own, random);
      else if (chance < 0.9) await moveCash(own, random);
      else if (chance < 0.94) await collect(own, random);
      else if (chance < 0.98) await handOver(own, random);
      else await decide(own, random);
    },
    async die(own, random) {
      await fill(own, random);
      const { cart, activeSettlementIdempotencyKey } = own.cart.view();
      if (cart.length === 0) return;
      dying = activeSettlementIdempotencyKey;
      own.cart.keep();
      await new Promise((resolve) => setTimeout(resolve, 20));
      own.settleCart(own.cart, pay(own, random), place).catch(() => undefined);
    },
    read: (own) => shownAccounts(own, branch),
    expected: (own) => receiptAccounts(own, branch, settled, { ...apart, books }, cloud),
    inCloud: () => cloudAccounts(cloud, branch),
    evidence: {
      onDevice: [
        ...['drawer_cash', 'remitted_cash', 'drawer_collections', 'drawer_deductions'],
        ...['cash_shifts', 'remittances', 'sales', 'sale_refunds', 'stock_movements', 'loyalty_entries'],
      ],
      inCloud: [
        ...[
          'korvel_drawer_collections',
          'korvel_drawer_deductions',
          'korvel_cash_shifts',
          'korvel_remittances',
        ],
        ...['korvel_transactions', 'korvel_sale_refunds', 'korvel_inventory_movements'],
        ...['korvel_loyalty_entries', 'korvel_products', 'korvel.former_values'],
      ],
    },
  };
}
