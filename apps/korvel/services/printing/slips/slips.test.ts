import type { Remittance } from '@/apps/korvel/offline/cash/types';
import { encodeEscPosText } from '@/apps/korvel/services/printing/thermal/escPos';
import {
  exportReceipts,
  remittanceSlipHtml,
  stepsOfRemittance,
} from '@/apps/korvel/services/remittance/remittancePapers';
import { buildRemittance58mmText } from '@/apps/korvel/services/remittance/remittanceSlip';
import { readBytes } from '@/platform/storage/files';
import { testPrint } from '@/platform/testing/print';
import { readPaper } from '@/platform/testing/receiptPaper';
import { testShare } from '@/platform/testing/share';
import { openTestWebPage } from '@/platform/testing/webPage';
import { buildKitchenSlipText, type KitchenSlipOrder, printKitchenOrderSlip } from './kitchenSlip';

const paperOf = (text: string) => readPaper(encodeEscPosText(text), 32);

const order: KitchenSlipOrder = {
  orderNumber: 'ORD-0007',
  orderType: 'dine_in',
  tableLabel: 'Mesa 4',
  guestCount: 1,
  note: 'Sabay-sabay <QRCODE:x> po',
  lines: [
    {
      quantity: 2,
      name: 'Sinigang na Baboy sa Sampalok na may Gabi',
      modifiers: [{ name: 'Maasim' }, { name: 'Walang sili' }],
      note: 'Ihuli ang gulay, para hindi malata pagdating sa mesa',
    },
    { quantity: 1, name: 'Halo-halo', status: 'cancelled' },
  ],
};

test('the kitchen reads what to cook and for whom, and nothing that was called off', () => {
  jest.useFakeTimers({ now: new Date('2026-12-23T04:05:00Z') });
  const paper = paperOf(buildKitchenSlipText(order, 'Karinderya ni Aling Peña'));
  jest.useRealTimers();
  const bag = { ...order, orderType: 'delivery', deliveryAddress: '5 Sampaguita St.' };
  expect(buildKitchenSlipText(bag)).toContain('Delivery: 5 Sampaguita St.');
  const ofJun = { ...order, orderType: 'take_out', tableLabel: 'Jun 0917' };
  expect(buildKitchenSlipText(ofJun)).toContain('Customer: Jun 0917');
  expect(paper).not.toMatch(/↵|Halo-halo/);
  expect(paper).toMatchSnapshot();
});

test('a till without Bluetooth hands its slips to the print dialog', async () => {
  openTestWebPage('https://app.example.ph/korvel/pos');
  await printKitchenOrderSlip(order, 'Karinderya');
  expect(testPrint.printed()).toEqual([expect.stringMatching(/size: 58mm .*2x Sinigang na Baboy/s)]);
});

const cash = {
  paymentMethod: 'cash',
  businessId: 'b1',
  branchId: 'main',
  createdAt: '',
  updatedAt: '',
} as const;
const remittance = {
  id: 'r1',
  businessId: 'b1',
  branchId: 'main',
  shift: { cashierName: 'Maria', transactionCount: 12 },
  countedCash: 1500,
  openingFloat: 500,
  verifiedCashIns: 0,
  verifiedCashOuts: 20,
  expectedCash: 1530,
  deductions: [
    { ...cash, id: 'd1', label: 'Yelo', sourceType: 'expense', amount: 100 },
    { ...cash, id: 'd2', label: 'Kuryente', sourceType: 'bill', amount: 50 },
    { ...cash, id: 'd3', label: 'Barya', sourceType: 'other', amount: 20 },
  ],
  coveredTransactionCashTotal: 1200,
  difference: -30,
  coveredTransactions: [
    {
      transactionId: '5f0c',
      receiptNumber: 'OR-7',
      createdAt: '2026-12-23T13:00:00Z',
      cashAmount: 1200,
      transactionTotal: 1500,
    },
  ],
  paymentBreakdown: [
    { method: 'cash', submittedAmount: 1500, expectedAmount: 1530, difference: -30 },
    { method: 'bank_transfer', submittedAmount: 12345.5, expectedAmount: 12345.5, difference: 0 },
  ],
  remittedAt: '2026-12-23T13:05:00Z',
} as unknown as Remittance;

const header = { businessName: 'Tindahan ni Aling Peña', branchName: 'Main' };

test('the hand-over adds up on its slip', () => {
  const steps = stepsOfRemittance(remittance).filter(({ isSum }) => !isSum);
  expect(steps.reduce((sum, { amount }) => sum + amount, 0)).toBe(remittance.countedCash);
  const paper = paperOf(buildRemittance58mmText(remittance, { ...header, hidesExpectedCash: false }));
  expect(paper).not.toMatch('↵');
  expect(paper).toMatchSnapshot();
});

test('a cashier who counts blind does not read on the slip what should be there', () => {
  const paper = paperOf(buildRemittance58mmText(remittance, { ...header, hidesExpectedCash: true }));
  expect(paper).not.toMatch(/Cash sales|Expected|Shortage/);
  const sheet = (hidesExpectedCash: boolean) =>
    remittanceSlipHtml({ ...remittance, status: 'completed' }, header, { hidesExpectedCash });
  expect([sheet(false), sheet(true)].map((html) => html.includes('>Total<'))).toEqual([true, false]);
});

test('its receipts are a paper for people, and a table for programs', async () => {
  await exportReceipts('pdf', remittance, header);
  const [paper] = testPrint.files();
  expect(paper).toContain('Dec 23, 2026, 9:00');
  expect(paper).toContain('₱1,200.00');
  expect(paper).not.toMatch(/2026-12-23T|r1|5f0c/);
  await exportReceipts('csv', remittance, header);
  const { uri } = testShare.shared().at(-1) as { uri: string };
  expect(Buffer.from(await readBytes(uri)).toString()).toContain('OR-7,,2026-12-23T13:00:00Z,1500,1200');
});
