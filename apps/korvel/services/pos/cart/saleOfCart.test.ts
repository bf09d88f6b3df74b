import type { Customer } from '@/apps/korvel/offline/customers/types';
import type { OrderType, PosDiscount, PosProduct } from '@/apps/korvel/offline/pos/types';
import { chargeOfLine } from './checkoutCharges';
import { createPosCart, type PosCart } from './posCart';

const goods = { status: 'available', unit: 'pc' } as const;
const PRODUCTS: PosProduct[] = [
  { ...goods, id: 'candy', productId: 'candy', name: 'Candy', price: 7 },
  {
    ...goods,
    id: 'soap',
    productId: 'soap',
    name: 'Soap',
    price: 100,
    wholesalePrice: 80,
    wholesaleMinQuantity: 12,
  },
  { ...goods, id: 'sealer', productId: 'sealer', name: 'Sealer', price: 600 },
  { ...goods, id: 'nails', productId: 'nails', name: 'Nails', price: 90, unit: 'kg', sellByKg: true },
];
const CUSTOMERS: Array<Customer & { memberDiscount?: PosDiscount }> = [
  {
    id: 'ana',
    businessId: 'b1',
    customerName: 'Ana',
    phone: '0917 000 0001',
    address: 'Purok 1',
    memberDiscount: { type: 'member', rate: 5, minimumSubtotal: 1000 },
  },
  { id: 'ben', businessId: 'b1', customerName: 'Ben', phone: '0918 111 2222', address: 'Purok 2' },
  {
    id: 'cora',
    businessId: 'b1',
    customerName: 'Cora',
    priceTier: 'wholesale',
    memberDiscount: { type: 'member', rate: 10 },
  },
];
const PRESET: PosDiscount = { type: 'preset', rate: 10 };
const SENIOR: PosDiscount = { type: 'senior', rate: 20, idNumber: 'OSCA-7' };

const [, soap, sealer] = PRODUCTS as [PosProduct, PosProduct, PosProduct];
const [ana, ben] = CUSTOMERS as [(typeof CUSTOMERS)[0], (typeof CUSTOMERS)[0]];

const keyOf = (cart: PosCart, { id }: PosProduct) =>
  cart.view().cart.find(({ catalogItemId }) => catalogItemId === id)?.cartLineId ?? '';
function setQuantity(cart: PosCart, product: PosProduct, quantity: number) {
  if (quantity > 0 && !keyOf(cart, product)) cart.addProduct(product);
  cart.updateQty(keyOf(cart, product), quantity);
}
/** Attaches a customer as the till does: what members get is read once they are attached. */
function attach(cart: PosCart, customer?: (typeof CUSTOMERS)[0]) {
  cart.setCustomer(customer);
  if (customer) cart.learnOfCustomer(customer.id, { memberDiscount: customer.memberDiscount });
}
function addFee(
  cart: PosCart,
  product: PosProduct,
  basis: Parameters<typeof chargeOfLine>[0]['basis'],
  value: number,
) {
  const line = cart.view().cart.find(({ catalogItemId }) => catalogItemId === product.id);
  const kind = value < 0 ? 'discount' : 'fee';
  if (line)
    cart.setCharge(
      chargeOfLine({ kind, basis, name: '', value: Math.abs(value), visibility: 'line_item' }, line),
    );
}

test('members get their discount from its minimum on, and none on top of wholesale prices', () => {
  const cart = createPosCart('b1');
  setQuantity(cart, sealer, 2);
  attach(cart, ana);
  expect(cart.view().due).toBe(1140);
  setQuantity(cart, sealer, 1);
  expect(cart.view()).toMatchObject({ due: 600, discount: undefined });
  setQuantity(cart, soap, 11);
  expect(cart.view().due).toBe(1615);
  setQuantity(cart, soap, 12);
  expect(cart.view().due).toBe(1560);
  expect(cart.prepareTransaction()).toMatchObject({ total: 1560, discountType: undefined });
});

test('a fee for each piece grows with its line, and a discount takes no more than the line costs', () => {
  const cart = createPosCart('b1');
  setQuantity(cart, soap, 1);
  addFee(cart, soap, 'piece', 10);
  addFee(cart, soap, 'fixed', -150);
  expect(cart.view().due).toBe(10);
  setQuantity(cart, soap, 3);
  expect(cart.view().due).toBe(300 + 30 - 150);
});

test('whoever was chosen by mistake takes along what was theirs, and nobody else’s', () => {
  const cart = createPosCart('b1');
  setQuantity(cart, sealer, 2);
  cart.selectOrderType('delivery');
  attach(cart, ana);
  cart.enterPayment({ method: 'utang', debtor: { phone: '0999 999 9999' } });
  cart.setServing({ projectId: 'house', projectName: 'Bahay ni Ana' });
  expect(cart.view()).toMatchObject({ due: 1140, deliveryAddress: 'Purok 1' });
  cart.setCustomer();
  expect(cart.view()).toMatchObject({ due: 1200, deliveryAddress: undefined, projectId: undefined });
  attach(cart, ben);
  expect(cart.view()).toMatchObject({
    customerName: 'Ben',
    deliveryAddress: 'Purok 2',
    deliveryContact: ben.phone,
    payment: { method: 'utang', debtor: undefined },
  });
  cart.setServing({ deliveryAddress: 'Lot 9, site office' });
  attach(cart, ana);
  expect(cart.view()).toMatchObject({ deliveryAddress: 'Lot 9, site office', deliveryContact: ana.phone });
});

test.each([
  ['read before they leave', true],
  ['not read yet', false],
])('the address of a parked delivery goes with its customer, whose record was %s', (_, isRead) => {
  const cart = createPosCart('b1');
  const { id: catalogItemId, price: unitPrice, ...item } = sealer;
  const lines = [{ ...item, id: 'line', catalogItemId, unitPrice, quantity: 1, status: 'draft' }];
  const order = { id: 'bill', orderNumber: 'ORD-1', orderType: 'delivery' as const, lines };
  cart.resumeOperationalOrder({
    ...order,
    customerId: ana.id,
    customerName: ana.customerName,
    deliveryAddress: ana.address,
    deliveryContact: ana.phone,
  });
  const { address: deliveryAddress, phone: deliveryContact } = ana;
  if (isRead) cart.learnOfCustomer(ana.id, { place: { deliveryAddress, deliveryContact } });
  attach(cart, ben);
  expect(cart.view()).toMatchObject({ deliveryAddress: 'Purok 2', deliveryContact: ben.phone });
});

const billOf = (order: Partial<Parameters<PosCart['resumeOperationalOrder']>[0]>, ...paidBy: string[]) => {
  const { id: catalogItemId, price: unitPrice, ...item } = sealer;
  const line = { ...item, catalogItemId, unitPrice, quantity: 1, status: 'sent' };
  return {
    id: 'bill',
    orderNumber: 'ORD-1',
    customerId: ana.id,
    customerName: ana.customerName,
    ...order,
    lines: [{ ...line, id: 'owed' }, ...paidBy.map((sale) => ({ ...line, id: `of-${sale}`, paidBy: sale }))],
  };
};

test.each([
  ['is given from what all of the bill comes to, also where a part is paid', billOf({}, 'first sale'), 570],
  ['is not given below that', billOf({}), 600],
  [
    'stays off where somebody took it off before it was parked',
    billOf({ isDiscountRefused: true }, 'first sale'),
    600,
  ],
  [
    'takes nothing off what they were told, and have paid ahead',
    billOf({ sourceAdvanceOrderId: 'bill', paidAhead: 600 }, 'first sale'),
    0,
  ],
])('of a bill that is taken up, a member’s discount %s', (_, bill, due) => {
  const cart = createPosCart('b1');
  cart.resumeOperationalOrder(bill);
  cart.learnOfCustomer(ana.id, { memberDiscount: ana.memberDiscount });
  expect(cart.view().due).toBe(due);
});

test('a fee for each piece is also for what is ordered more of a dish that the kitchen has', () => {
  const cart = createPosCart('b1');
  cart.resumeOperationalOrder(billOf({ customerId: undefined }));
  addFee(cart, sealer, 'piece', 10);
  cart.updateQty('owed', 3);
  expect(cart.view()).toMatchObject({ cart: [{ qty: 1 }, { qty: 2 }], due: 3 * 610 });
});

/** These are what a till can do to a sale, and what stands in the end. */
interface Facts {
  quantities: number[];
  customer?: (typeof CUSTOMERS)[0];
  discount?: PosDiscount | 'refused';
  orderType: OrderType;
  address?: string;
  fees: Array<[product: number, basis: 'piece' | 'kilo' | 'percentage' | 'fixed', value: number]>;
}

function build(facts: Facts): PosCart {
  const cart = createPosCart('b1');
  for (const [index, product] of PRODUCTS.entries()) setQuantity(cart, product, facts.quantities[index] ?? 0);
  for (const [product, ...fee] of facts.fees) addFee(cart, PRODUCTS[product] as PosProduct, ...fee);
  cart.selectOrderType(facts.orderType);
  if (facts.address) cart.setServing({ deliveryAddress: facts.address });
  attach(cart, facts.customer);
  if (facts.discount) cart.setDiscount(facts.discount === 'refused' ? undefined : facts.discount);
  return cart;
}

const shownOf = (cart: PosCart) => {
  const {
    due,
    discount,
    discountTotal,
    additionalCharges = [],
    deliveryAddress,
    deliveryContact,
  } = cart.view();
  return {
    due,
    discount,
    discountTotal,
    deliveryAddress,
    deliveryContact,
    charges: additionalCharges.map(({ label, amount }) => [label, amount]),
    settled: cart.prepareTransaction()?.total,
  };
};

test('what is charged follows from what stands in the cart, never from how it came there', () => {
  let seed = 20261226;
  const random = () => {
    seed = (Math.imul(seed, 1664525) + 1013904223) >>> 0;
    return seed / 2 ** 32;
  };
  const pick = <T>(from: readonly T[]) => from[Math.floor(random() * from.length)] as T;
  for (let round = 0; round < 300; round++) {
    const cart = createPosCart('b1');
    const facts: Facts = { quantities: [1, 0, 0, 0], orderType: 'dine_in', fees: [] };
    setQuantity(cart, PRODUCTS[0] as PosProduct, 1);
    const acts = [
      () => {
        const index = pick([1, 2, 3]);
        const quantity = pick([0, 1, 2, 11, 12]);
        facts.quantities[index] = quantity;
        // A fee goes with its line, and the next line of the same item has none.
        if (quantity === 0) facts.fees = facts.fees.filter(([product]) => product !== index);
        setQuantity(cart, PRODUCTS[index] as PosProduct, quantity);
      },
      () => {
        const next = pick([undefined, ...CUSTOMERS]);
        if (next?.id === facts.customer?.id) return;
        if (facts.discount === 'refused') facts.discount = undefined;
        facts.customer = next;
        attach(cart, next);
      },
      () => {
        const discount = pick([undefined, PRESET, SENIOR]);
        facts.discount = discount ?? (facts.customer && 'refused');
        cart.setDiscount(discount);
      },
      () => {
        const product = pick([1, 2, 3]);
        const fee = [
          pick(['piece', 'kilo', 'percentage', 'fixed'] as const),
          pick([10, 35, -20, -500]),
        ] as const;
        if (!facts.quantities[product]) return;
        facts.fees.push([product, ...fee]);
        addFee(cart, PRODUCTS[product] as PosProduct, ...fee);
      },
      () => {
        facts.orderType = pick(['dine_in', 'delivery']);
        cart.selectOrderType(facts.orderType);
      },
      () => {
        facts.address = pick(['Lot 9', 'Site office']);
        cart.setServing({ deliveryAddress: facts.address });
      },
    ];
    for (let step = 0; step < 12; step++) pick(acts)();
    expect(shownOf(cart)).toEqual(shownOf(build(facts)));
  }
});
