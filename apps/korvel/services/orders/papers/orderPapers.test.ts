import type { RoofingLine } from '@/apps/korvel/offline/hardware/types';
import { payPart } from '@/apps/korvel/services/orders/bills/payPart';
import { cateringWorkspaceService as catering } from '@/apps/korvel/services/orders/cateringWorkspaceService';
import { findOrder, openOrder } from '@/apps/korvel/services/orders/changeOrder';
import { rowOfOrder } from '@/apps/korvel/services/orders/rows/orderRow';
import { returnGoods } from '@/apps/korvel/services/sales/takeBack';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { testPrint } from '@/platform/testing/print';
import { openTestWebPage } from '@/platform/testing/webPage';
import { printBill } from './billPaper';
import { buildCateringBillingStatementHtml, buildCateringBillingThermalText } from './cateringStatement';

const branch = { businessId: 'shop', branchId: 'main' };
const shop = { businessName: 'Aling Nena’s Catering and Party Needs', branchName: 'Poblacion' };

test('a client with a long name reads what is owed on every paper, and afterwards that all of it is paid', async () => {
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner' });
  const { id: orderId } = await catering.create({
    ...branch,
    vertical: 'resto',
    details: {
      customerName: 'Maria Concepcion Villanueva-Santos & Family <img src=x>',
      eventType: 'Kasal',
      eventDate: '2099-01-09',
      pax: 1200,
      pricePerPax: 1050.5,
    },
    additionalFees: [{ id: 'cake', label: 'Cake', mode: 'per_pax', amount: 25 }],
  });
  const ref = { ...branch, orderId };
  const papers = async () => {
    const booking = await catering.get(ref);
    if (!booking) throw new Error('The booking is gone.');
    const slips = [32, 48].map((columns) => buildCateringBillingThermalText(booking, shop, columns));
    return [buildCateringBillingStatementHtml(booking, shop), ...slips] as const;
  };
  const [page, ...slips] = await papers();
  expect(page).toContain('Catering Billing Statement');
  expect(page).toContain('₱1,290,600.00');
  expect(page).toContain('No payments recorded');
  expect(page).not.toContain('<img');
  for (const [index, slip] of slips.entries()) {
    const rows = slip.split('\n').map((row) => row.replace(/<\/?[A-Z]+>/g, ''));
    expect(Math.max(...rows.map((row) => row.length))).toBe(index === 0 ? 32 : 48);
    // All amounts end in the last column, whatever stands before them.
    expect(rows.find((row) => row.startsWith('Balance due'))).toMatch(/ 1,290,600\.00$/);
    expect(slip).not.toContain('<img');
  }

  const payments = [{ method: 'bank_transfer' as const, amount: 1_290_600 }];
  const payment = { payments, tendered: 1_290_600 };
  const all = { share: 1_290_600, key: 'all', payment };
  const sale = await payPart(ref, all, { ...branch, businessVertical: 'resto' });
  const [receipt, slip] = await papers();
  expect(receipt).toContain('Catering Sales Receipt');
  expect(receipt).toContain('Bank Transfer');
  expect(slip).toContain('CATERING SALES RECEIPT');

  await catering.setStatus({ ...ref, status: 'completed' });
  const back = { quantities: {}, amount: 600, reason: 'The soup was cold', restock: false };
  await returnGoods(sale, back, approvedBy('Ana'));
  const [after, slipAfter] = await papers();
  expect(after).toContain('Paid in full</span><strong data-value>₱1,290,000.00');
  expect(slipAfter).toMatch(/Returned +-600\.00.*Payments received +1,290,000\.00.*Balance due +0\.00/s);
});

test('a rider who is paid at the door reads on the bill where it is, and whom to call', async () => {
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner' });
  openTestWebPage('https://app.example.ph/korvel/orders');
  const lomi = { catalogItemId: 'lomi', productId: 'lomi', name: 'Lomi', quantity: 1, unitPrice: 95 };
  const order = await openOrder({ ...branch, kind: 'bill', vertical: 'resto', number: 'ORD-1' }, () => ({
    lines: [{ ...lomi, inventoryPolicy: 'none' }],
    changes: [
      {
        set: { orderType: 'delivery', deliveryAddress: '5 Sampaguita St.', deliveryContact: '0917 222 3333' },
      },
    ],
  }));
  await printBill(rowOfOrder(order));
  expect(testPrint.printed()).toEqual([expect.stringMatching(/5 Sampaguita St\..*0917 222 3333.*Lomi/s)]);
});

test('the bill for a roof says how long its sheets are, and of which color', async () => {
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner' });
  openTestWebPage('https://app.example.ph/korvel/orders');
  const roofing = { lengthMeters: 3.05, color: 'Blue' } as RoofingLine;
  const goods = { catalogItemId: 'rib', productId: 'rib', name: 'Rib-type', unit: 'm', roofing };
  const line = { ...goods, quantity: 8, unitPrice: 732, inventoryPolicy: 'none' as const };
  const head = { ...branch, kind: 'bill', vertical: 'hardware', number: 'ORD-3' } as const;
  const order = await openOrder(head, () => ({ lines: [line] }));
  await printBill(rowOfOrder(order));
  const [text = ''] = testPrint.printed().map((html) => html.replace(/<[^>]+>/g, ' ').replace(/\s+/g, ' '));
  expect(text).toContain('Rib-type Blue 8 3.05 m ₱732.00 ₱5,856.00');
  expect(text).not.toContain('Table');
});

test('guests who have paid a part of their bill read what they paid, and what a senior among them did not have to', async () => {
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner' });
  openTestWebPage('https://app.example.ph/korvel/orders');
  const feast = { catalogItemId: 'feast', productId: 'feast', name: 'Feast', quantity: 1, unitPrice: 500 };
  const { id: orderId } = await openOrder(
    { ...branch, kind: 'bill', vertical: 'resto', number: 'ORD-2' },
    () => ({
      lines: [{ ...feast, inventoryPolicy: 'none' }],
    }),
  );
  const ref = { ...branch, orderId };
  const payment = {
    payments: [{ method: 'gcash' as const, amount: 80, referenceNumber: 'G-77' }],
    tendered: 80,
  };
  const discount = { type: 'senior', rate: 20, idNumber: 'OSCA-7' } as const;
  await payPart(
    ref,
    { share: 100, discount, key: 'senior', payment },
    { ...branch, businessVertical: 'resto' },
  );
  const paid = await findOrder(ref);
  if (paid) await printBill(rowOfOrder(paid));
  const text = testPrint
    .printed()
    .at(-1)
    ?.replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ');
  expect(text).toMatch(
    /Discount -?−?₱20.00 Grand total ₱480.00 Payments received ₱80.00 Balance due ₱400.00/,
  );
  expect(text).toMatch(/GCash G-77 ₱80.00/);
});
