/*
 * Plays random days of sales, voids, refunds, cash movements and hand-overs at two tills, and
 * keeps its own count of the cash beside that of the services. Each step draws from one seeded
 * source, so the same seed gives the same choices. At the end everything is handed over, and the
 * hand-overs that count must add up to the test's own sum. All amounts are compared in whole
 * centavos, since sums of fractions would drift.
 */
import { remittances } from '@/apps/korvel/offline/cash/cashLedger';
import { isEffectiveRemittanceRecord } from '@/apps/korvel/offline/cash/cashRules';
import { cashLeftByKind } from '@/apps/korvel/offline/cash/drawerCashRecords';
import type { CashDrawer, Remittance } from '@/apps/korvel/offline/cash/types';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { reviewRemittance } from '@/apps/korvel/services/remittance/reviewRemittance';
import { submitRemittance } from '@/apps/korvel/services/remittance/submitRemittance';
import { issueRefund, voidTransaction } from '@/apps/korvel/services/sales/saleChanges';
import { settleLocal } from '@/apps/korvel/services/sales/settlement';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { atWrongTime } from '@/apps/korvel/testing/clock';
import { seeded } from '@/apps/korvel/testing/schedule';
import { cashDrawerService } from './cashDrawerService';
import { recordCashMovement, recordDeduction } from './cashMovements';

// Whole days at two tills, made at random: whatever happens in them, the cash adds up to the centavo.
//   DAYS=1000 npx jest cashDays      SEED=7 npx jest cashDays      one day again
const DAYS = Number(process.env.DAYS ?? 25);
const FIRST = Number(process.env.SEED ?? 1);

const recipient = { destination: 'owner' as const, recipientName: 'Nena', location: 'Store' };

async function liveDay(seed: number) {
  const random = seeded(seed);
  const upTo = (most: number) => Math.floor(random() * most);
  // At least one centavo and at most the given amount: pesos(900) is between 0.01 and 900.00,
  // never zero.
  const pesos = (most: number) => (1 + upTo(most * 100)) / 100;
  // Each seed has a business of its own, so days that run one after another share no records.
  const branch = { businessId: `shop ${seed}`, branchId: 'main' };
  const session = { userId: 'nena', ...branch, role: 'owner' as const };
  await enterWorkplace(session);

  /** Centavos that came in less those that went out, by the test's own reckoning. */
  let taken = 0;
  const take = (amount: number) => {
    // 0.29 * 100 is 28.999999999999996 in floating point; rounding makes it the 29 centavos that
    // were meant.
    taken += Math.round(amount * 100);
  };
  const sales: SaleTransaction[] = [];
  const handOvers: Remittance[] = [];
  // Draws a till on each call. Whoever needs the same one twice has to keep the result, as
  // moveCash does.
  const till = () => ({ ...branch, posUnitId: `till ${1 + upTo(2)}` });
  let keys = 0;

  async function sell() {
    const total = pesos(900);
    // Three in ten sales are paid in part by other means, with 30% of the total rounded down: of
    // 10.00 that is 3.00, and 7.00 are cash. For a total of 0.03 it comes to zero, and the second
    // payment is left out.
    const byPhone = random() < 0.3 ? Math.floor(total * 30) / 100 : 0;
    const otherMethod = random() < 0.3 ? ('check' as const) : ('gcash' as const);
    const cash = Math.round((total - byPhone) * 100) / 100;
    keys += 1;
    const { transaction } = await settleLocal({
      ...branch,
      sessionContext: session,
      deviceId: till().posUnitId,
      branchName: 'Main',
      items: [{ name: 'Rice', price: total, qty: 1, catalogItemId: 'rice', productId: 'rice' }],
      payments: [
        { method: 'cash', amount: cash },
        ...(byPhone ? [{ method: otherMethod, amount: byPhone, referenceNumber: '1' }] : []),
      ],
      subtotal: total,
      discountTotal: 0,
      taxTotal: 0,
      total,
      idempotencyKey: `${keys}`,
      tenderContext: { settlementKey: `${keys}`, online: false, receiptPrefix: 'or' },
    });
    sales.push(transaction);
    take(cash);
  }

  async function takeBack() {
    // Taken out of the list, so no sale is voided or refunded twice, and the check of covered
    // sales at the end does not ask about it. With no sales yet there is nothing to take, and the
    // step does nothing.
    const [sale] = sales.splice(upTo(sales.length), 1);
    const item = sale?.items[0];
    if (!sale || !item) return;
    if (random() < 0.4) {
      const by = { reason: 'Wrong', approval: approvedBy('Nena') };
      await voidTransaction(branch.businessId, sale.id, by);
      // The first payment is the cash one, because sell puts it there.
      take(-(sale.payments[0]?.amount ?? 0));
      return;
    }
    keys += 1;
    const { refund } = await issueRefund(branch.businessId, {
      transactionId: sale.id,
      idempotencyKey: `${keys}`,
      reason: 'Wet',
      approval: approvedBy('Nena'),
      lines: [{ transactionItemId: item.id, quantity: 0.5, restock: false }],
    });
    // A refund may be split over the ways the sale was paid; only its cash part leaves the drawer.
    for (const { method, amount } of refund.tenderAllocations) if (method === 'cash') take(-amount);
  }

  async function handOver(drawer: Pick<CashDrawer, 'posUnitId'>, difference = 0) {
    const scope = { ...branch, posUnitId: drawer.posUnitId };
    const { expectedCash } = await cashDrawerService.readDrawer(scope);
    // A difference is tried only where cash is expected, and nobody hands over less than nothing.
    // With 100 expected and a difference of -45, 55 are handed over and 45 are short; with 20
    // expected it is 0, and 20 are short.
    const actual = Math.max(0, Math.round((expectedCash + (expectedCash > 0 ? difference : 0)) * 100) / 100);
    const left = Math.round((actual - expectedCash) * 100) / 100;
    const isShort = left < 0;
    keys += 1;
    const submission = {
      ...scope,
      idempotencyKey: `${keys}`,
      expectedCash,
      actualRemittance: actual,
      recipient,
      overallReason: left ? 'Nobody knows' : undefined,
      varianceItems: left
        ? [
            {
              type: isShort ? ('unresolved_shortage' as const) : ('unresolved_overage' as const),
              amount: Math.abs(left),
              title: 'Unresolved',
            },
          ]
        : [],
    };
    const stored = await submitRemittance(submission);
    handOvers.push(stored);
    // The answer got lost, and somebody presses again.
    if (random() < 0.5)
      expect(await submitRemittance(submission)).toMatchObject({ id: stored.id, replayed: true });
    // Short or over, the drawer starts again from zero; the difference stays with the hand-over.
    expect((await cashDrawerService.readDrawer(scope)).expectedCash).toBe(0);
  }

  async function decide() {
    const waiting = handOvers.splice(upTo(handOvers.length), 1)[0];
    if (!waiting) return;
    // Neither decision changes the test's own sum, so the total must come out the same whichever
    // is drawn.
    const decision = random() < 0.5 ? 'approve_no_deduction' : 'disapprove_no_remittance';
    await reviewRemittance(branch.businessId, waiting.id, { decision });
  }

  async function moveCash() {
    const drawer = till();
    const kind = random();
    if (kind < 0.3) {
      const { openingBalance } = await cashDrawerService.readDrawer(drawer);
      const float = pesos(1000);
      await cashDrawerService.setOpeningBalance(drawer, float);
      // Only the change counts: from an opening balance of 300 to one of 500, 200 have come in.
      take(float - openingBalance);
      return;
    }
    const amount = pesos(200);
    if (kind < 0.5) {
      await recordDeduction({
        ...drawer,
        sourceType: 'expense',
        label: 'Ice',
        paymentMethod: 'cash',
        amount,
      });
      take(-amount);
      return;
    }
    const direction = kind < 0.75 ? 'in' : 'out';
    // Read before the movement starts, because afterwards the amount would already be in it.
    // Taking out more than this must be refused, and then the test's own sum stays as it is.
    const { expectedCash } = await cashDrawerService.readDrawer(drawer);
    const move = recordCashMovement(drawer, direction, { amount, remarks: 'Change' });
    if (direction === 'out' && amount > expectedCash) {
      await expect(move).rejects.toThrow('available');
      return;
    }
    await move;
    take(direction === 'in' ? amount : -amount);
  }

  for (let step = 0; step < 30; step += 1) {
    // Of the steps, 50% are sales, 15% voids or refunds, 20% cash movements, 8% hand-overs and 7%
    // decisions. A hand-over is off by 0, 1 or 2 times an amount from -45.00 to 44.99, so at least
    // a third of them have no difference.
    const kind = random();
    // The clock of one of the tills may run ahead.
    if (kind < 0.5) await atWrongTime(random() < 0.2 ? 20 * 60_000 : 0, sell);
    else if (kind < 0.65) await takeBack();
    else if (kind < 0.85) await moveCash();
    else if (kind < 0.93) await handOver(till(), upTo(3) * (upTo(9000) / 100 - 45));
    else await decide();
    expect(await cashLeftByKind(branch)).toEqual(await cashLeftByKind(branch, '9999'));
  }
  // The owner takes along what is in both.
  await handOver({});

  const held = (await remittances.find(branch)).filter(isEffectiveRemittanceRecord);
  const sumOf = (amountOf: (remittance: Remittance) => number) =>
    held.reduce((sum, remittance) => sum + Math.round(amountOf(remittance) * 100), 0);
  // First the expected cash of all that counts must be what came in less what went out. Then
  // expected cash with overages added and shortages taken off must be what was handed over, such
  // as 100 less 45 for 55.
  expect(sumOf(({ expectedCash }) => expectedCash)).toBe(taken);
  expect(
    sumOf(({ expectedCash, varianceItems }) =>
      varianceItems.reduce(
        (sum, { type, amount }) => sum + (type === 'unresolved_overage' ? amount : -amount),
        expectedCash,
      ),
    ),
  ).toBe(sumOf(({ actualRemittance = 0 }) => actualRemittance));
  const covered = held.flatMap(({ coveredTransactions }) =>
    coveredTransactions.map(({ transactionId }) => transactionId),
  );
  for (const { id, payments } of sales) {
    // A sale with cash belongs to exactly one hand-over that counts: twice would count its money
    // double, and not at all would lose it.
    expect(covered.filter((receipt) => receipt === id)).toHaveLength((payments[0]?.amount ?? 0) > 0 ? 1 : 0);
  }
}

test(`${DAYS} days add up`, async () => {
  for (let seed = FIRST; seed < FIRST + DAYS; seed += 1) {
    try {
      await liveDay(seed);
    } catch (error) {
      // Names the seed, so that the day can be played again from SEED, and keeps the first error
      // as the cause.
      throw new Error(`The day of SEED=${seed} does not add up.`, { cause: error });
    }
  }
}, 600_000);
