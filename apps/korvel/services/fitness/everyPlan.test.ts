import type { MemberPlan } from '@/apps/korvel/offline/fitness/memberPlan';
import { WRONG_PAYMENT } from '@/apps/korvel/offline/sales/chargedAgain';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { cashDrawerService } from '@/apps/korvel/services/cash/cashDrawerService';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { orderToCharge } from '@/apps/korvel/services/orders/bills/openBills';
import { settleCart } from '@/apps/korvel/services/orders/bills/settleCart';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { newPaymentEntry, readPayment } from '@/apps/korvel/services/pos/payments/paymentEntry';
import { findPosProduct } from '@/apps/korvel/services/pos/posCatalog';
import { computeLiveReports } from '@/apps/korvel/services/reports/liveReports';
import { returnGoods, voidSale } from '@/apps/korvel/services/sales/takeBack';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { newUuid } from '@/platform/values/newUuid';
import { findGymMembers, type GymMember } from './fitnessEntitlements';
import { checkIn, updateFitnessEntitlement } from './gymDoor';

const PRICE = 1000;
const PLANS: Readonly<Record<string, MemberPlan>> = {
  month: { kind: 'membership', unit: 'month', length: 1, goodFor: '' },
  visits: { kind: 'membership', uses: 10, goodFor: '' },
  trainer: { kind: 'trainer_session', uses: 10, goodFor: 'Training' },
  classes: { kind: 'class_pack', unit: 'month', length: 1, uses: 8, goodFor: 'Zumba' },
};

/**
 * What Jun does with each plan, by the days of a year, and what comes of it: the money that he has left here, until when he is let
 * in, and how often still. "1" and "2" are his receipts.
 */
const TABLE = `
what happens             | days                                                | paid | month                       | visits, trainer | classes
sold                     | 03-02 buy come                                      | 1000 | to 04-01                    | 9               | 7 to 04-01
charged again            | 03-02 buy charge-1 come                             | 1000 | to 04-01                    | 9               | 7 to 04-01
two at once              | 03-02 buy-two come                                  | 2000 | to 05-01                    | 19              | 15 to 05-01
renewed early            | 03-02 buy come, 03-20 buy come                      | 2000 | to 04-01 + 04-02 to 05-01   | 8 + 10          | 6 to 04-01 + 8 04-02 to 05-01
renewed late             | 03-02 buy come, 04-10 buy come                      | 2000 | to 05-09                    | 8 + 10          | 7 to 05-09
frozen                   | 03-02 buy come, 03-05 freeze                        | 1000 | frozen                      | frozen          | frozen
resumed                  | 03-02 buy come, 03-05 freeze, 03-15 resume come     | 1000 | to 04-01                    | 8               | 6 to 04-01
three instead of one     | 03-02 buy come, 03-12 return-1 buy-three come       | 3000 | to 06-11                    | 29              | 23 to 06-11
upgraded for the rest    | 03-02 buy come, 03-12 return-half buy-three come    | 3500 | to 03-16 + 03-17 to 06-16   | 3 + 30          | 2 to 03-16 + 24 03-17 to 06-16
refunded at once         | 03-02 buy come return-1                             | 0    | cancelled                   | cancelled       | cancelled
refunded later           | 03-02 buy come, 03-12 return-1                      | 0    | cancelled                   | cancelled       | cancelled
half of it refunded      | 03-02 buy come, 03-12 return-half                   | 500  | to 03-16                    | 4               | 3 to 03-16
voided                   | 03-02 buy come void-1                               | 0    | cancelled                   | cancelled       | cancelled
twice, the second voided | 03-02 buy buy come void-2                           | 1000 | to 04-01                    | 9               | 7 to 04-01
twice, the first voided  | 03-02 buy come buy void-1                           | 1000 | to 04-01                    | 10              | 8 to 04-01
early, the first refunded| 03-02 buy come, 03-20 buy, 03-25 return-1 come      | 1000 | to 04-24                    | 9               | 7 to 04-24
`;

async function openGym(gives: MemberPlan) {
  const place = { businessId: newUuid(), branchId: newUuid(), businessVertical: 'fitness' as const };
  const { businessId, branchId } = place;
  const branch = { businessId, branchId };
  const work = () => enterWorkplace({ userId: 'nena', ...place, role: 'owner' });
  await work();
  const { id: productId } = await createProduct({
    ...branch,
    name: 'Plan',
    unit: 'service',
    categoryId: '',
    sellingPrice: PRICE,
    itemKind: 'service',
    inventoryPolicy: 'none',
    gives,
  });
  const jun = await customerService.createCustomer({ ...branch, customerName: 'Jun' });
  const sales: SaleTransaction[] = [];
  const saleOf = (number: number) => sales[number - 1] as SaleTransaction;
  const found = () => findGymMembers(branch, 'jun');
  const first = async () => ({ ...branch, entitlementId: (await found())[0]?.id ?? '' });

  async function buy(quantity: number) {
    const cart = createPosCart(businessId);
    const plan = await findPosProduct(branch, productId);
    if (plan) cart.addProduct(plan);
    cart.updateQty(cart.view().cart[0]?.cartLineId ?? '', quantity);
    cart.setCustomer(jun);
    const situation = { due: cart.view().total, customer: jun, creditTermDays: 30 };
    const payment = readPayment(newPaymentEntry(), situation);
    if ('problem' in payment) throw new Error(payment.problem);
    const sale = await settleCart(cart, payment, place);
    if (sale) sales.push(sale);
  }
  async function giveBack(number: number, quantity: number) {
    const sale = saleOf(number);
    const quantities = { [sale.items[0]?.id ?? '']: quantity };
    await returnGoods(sale, { quantities, reason: 'Moves away', restock: false }, approvedBy('Nena'));
  }
  const acts: Readonly<Record<string, () => Promise<unknown>>> = {
    buy: () => buy(1),
    'buy-two': () => buy(2),
    'buy-three': () => buy(3),
    come: async () => checkIn(await first()),
    freeze: async () => updateFitnessEntitlement({ ...(await first()), action: 'freeze' }),
    resume: async () => updateFitnessEntitlement({ ...(await first()), action: 'resume' }),
    'return-1': () => giveBack(1, 1),
    'return-half': () => giveBack(1, 0.5),
    'void-1': () => voidSale(saleOf(1), 'Wrong', approvedBy('Nena')),
    /** Its payment was wrong. */
    async 'charge-1'() {
      const voided = await voidSale(saleOf(1), WRONG_PAYMENT, approvedBy('Nena'));
      const bill = await verticalPosService.getOrder({ ...branch, orderId: orderToCharge(voided) });
      const cart = createPosCart(businessId);
      if (bill) cart.resumeOperationalOrder(bill);
      await settleCart(cart, { payments: [{ method: 'cash', amount: PRICE }], tendered: PRICE }, place);
    },
    'void-2': () => voidSale(saleOf(2), 'Wrong', approvedBy('Nena')),
  };

  async function live(days: string) {
    for (const day of days.split(', ')) {
      const [date, ...done] = day.split(' ');
      jest.setSystemTime(Date.parse(`2026-${date}T10:00:00+08:00`));
      await work();
      for (const act of done) {
        jest.advanceTimersByTime(60_000);
        await acts[act]?.();
      }
    }
  }
  async function money() {
    const { sales: sold } = await computeLiveReports(branch, { from: '2026-01-01', until: '2026-12-31' });
    const drawers = await cashDrawerService.listBranchDrawers(businessId, branchId);
    return {
      report: sold.netSales,
      drawer: drawers.reduce((sum, { expectedCash }) => sum + expectedCash, 0),
    };
  }
  const said = ({ refusal, meanwhile, startsAt, expiresAt, remainingUses }: GymMember) =>
    refusal ??
    [remainingUses, meanwhile && startsAt.slice(5), expiresAt && `to ${expiresAt.slice(5)}`]
      .filter((part) => part !== undefined)
      .join(' ');
  async function door() {
    const plans = await found();
    plans.sort((one, other) => one.createdAt.localeCompare(other.createdAt));
    return plans.map(said).join(' + ');
  }
  return { live, money, door };
}

const [head = [], ...rows] = TABLE.trim()
  .split('\n')
  .map((line) => line.split('|').map((cell) => cell.trim()));

beforeEach(() => {
  jest.useFakeTimers({
    now: Date.parse('2026-03-01T10:00:00+08:00'),
    doNotFake: ['setImmediate', 'nextTick'],
  });
});
afterEach(() => jest.useRealTimers());

test.each(rows)('a plan that is %s', async (...row) => {
  const [, days = '', paid, ...expected] = row;
  const cells = head
    .slice(3)
    .flatMap((names, index) => names.split(', ').map((name) => [name, expected[index]] as const));
  for (const [name, atDoor] of cells) {
    jest.setSystemTime(Date.parse('2026-03-01T10:00:00+08:00'));
    const gym = await openGym(PLANS[name] as MemberPlan);
    await gym.live(days);
    const money = { report: Number(paid), drawer: Number(paid) };
    expect({ name, door: await gym.door(), ...(await gym.money()) }).toEqual({
      name,
      door: atDoor,
      ...money,
    });
  }
});
