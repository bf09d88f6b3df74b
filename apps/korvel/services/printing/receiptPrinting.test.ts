import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { nativeModules } from '@/platform/device/nativeModules';
import { testPrint } from '@/platform/testing/print';
import { SimulatedPrinter } from '@/platform/testing/simulatedPrinter';
import { openTestWebPage } from '@/platform/testing/webPage';
import { savePrinterSettings } from './printerSettings';
import type { PrinterSettings } from './printingStores';
import { dispatchSaleHardware, reprintReceiptAsync, testPrintReceipt } from './receiptPrinting';

const CONTROLLER = 'http://drawer.local:6543/';
const place = { businessId: 'b1', branchId: 'main', businessVertical: 'retail' };
const printer = new SimulatedPrinter();
let asked: string[];
let answer: () => Promise<Response>;
let number = 0;

beforeEach(() => {
  printer.tearOff();
  Object.assign(printer, { isOn: true, hasPaper: true });
  nativeModules.receiptPrinter = printer;
  asked = [];
  answer = async () => Response.json({ opened: true });
  jest.spyOn(globalThis, 'fetch').mockImplementation((url) => {
    asked.push(String(url));
    return answer();
  });
});
afterEach(() => jest.restoreAllMocks());

function sale(...methods: PaymentMethodKey[]): SaleTransaction {
  number += 1;
  return {
    ...place,
    id: `s${number}`,
    receiptNumber: `OR-${number}`,
    items: [],
    payments: methods.map((method) => ({ method, amount: 10 })),
    total: 10,
    status: 'completed',
    createdAt: '2026-12-23T06:05:00Z',
  } as unknown as SaleTransaction;
}

const set = (patch: Partial<PrinterSettings>) => savePrinterSettings(patch, undefined, place);
/** Lists what came out of the printer, in its order. */
const happened = () => printer.paper().match(/drawer|OR-\d+/g) ?? [];

test.each<[string, Partial<PrinterSettings>, PaymentMethodKey[], string[]]>([
  ['a cash sale opens the drawer first', {}, ['gcash', 'cash'], ['drawer', 'receipt']],
  ['a card sale leaves it shut', {}, ['card'], ['receipt']],
  ['without automatic printing the drawer still opens', { autoPrintOnSale: false }, ['cash'], ['drawer']],
  ['a shop may have neither', { autoPrintOnSale: false, openDrawerAfterPrint: false }, ['cash'], []],
  ['a drawer of its own opens by itself', { independentDrawerUrl: CONTROLLER }, ['cash'], ['receipt']],
])('%s', async (_name, settings, methods, expected) => {
  await set(settings);
  const sold = sale(...methods);
  const { printed, drawerOpened } = await dispatchSaleHardware(sold, place);
  expect(happened()).toEqual(expected.map((what) => (what === 'receipt' ? sold.receiptNumber : what)));
  expect(asked).toEqual(settings.independentDrawerUrl ? ['http://drawer.local:6543/drawer'] : []);
  expect([printed, drawerOpened]).toEqual([
    expected.includes('receipt'),
    expected.includes('drawer') || Boolean(settings.independentDrawerUrl),
  ]);
});

test('a payment that is tried again prints nothing twice, and a reprint prints once and opens nothing', async () => {
  const sold = sale('cash');
  const paid = { ...sold, amountTendered: 50, changeGiven: 40 };
  await Promise.all([dispatchSaleHardware(paid), dispatchSaleHardware(paid)]);
  expect(happened()).toEqual(['drawer', sold.receiptNumber]);
  await reprintReceiptAsync(paid);
  expect(happened()).toEqual(['drawer', sold.receiptNumber, sold.receiptNumber]);
  expect(printer.paper().match(/Change +PHP 40.00/g)).toHaveLength(2);
});

test('who pays several bills at once gets all of their receipts, now and when they are printed again', async () => {
  const bills = [sale('cash'), sale('gcash'), sale('cash')];
  const numbers = bills.map(({ receiptNumber }) => receiptNumber);
  await dispatchSaleHardware(bills, place);
  expect(happened()).toEqual(['drawer', ...numbers]);
  await reprintReceiptAsync(bills, place);
  expect(happened()).toEqual(['drawer', ...numbers, ...numbers]);

  // In one dialog: a phone's browser opens no second one beside it.
  nativeModules.receiptPrinter = null;
  openTestWebPage('https://app.example.ph/korvel/pos');
  await set({ printMode: 'browser' });
  await reprintReceiptAsync(bills, place);
  const pages = testPrint.printed().map((page) => page.match(/<pre>.*?OR-\d+/gs)?.length);
  expect(pages).toEqual([3]);
});

test('without paper the drawer opens once, and the cashier reads what to do', async () => {
  printer.hasPaper = false;
  const { printed, drawerOpened, message } = await dispatchSaleHardware(sale('cash'));
  expect([printed, drawerOpened]).toEqual([false, true]);
  expect(message).toBe('The printer is out of paper. Put in a new roll, then print again.');
});

test('a printer out of reach is told once, and a shop that never had one hears nothing', async () => {
  printer.isOn = false;
  expect((await dispatchSaleHardware(sale('cash'))).message).toBe(
    'The printer cannot be reached. Turn it on and bring it closer, then try again.',
  );
  nativeModules.receiptPrinter = new SimulatedPrinter([]);
  const sold = sale('cash');
  expect(await dispatchSaleHardware(sold)).toMatchObject({ printed: false, message: undefined });
  expect((await reprintReceiptAsync(sold)).message).toContain('No paired thermal printer found.');
});

test('a drawer controller that is down leaves the drawer to the printer, unless that is not wanted', async () => {
  answer = async () => Response.json({ error: 'Jammed' }, { status: 500 });
  await set({ independentDrawerUrl: CONTROLLER, drawerConnection: 'auto' });
  const sold = sale('cash');
  const result = await dispatchSaleHardware(sold);
  expect(result).toMatchObject({ drawerOpened: true, message: 'Receipt sent to Counter. Jammed' });
  expect(happened()).toEqual([sold.receiptNumber, 'drawer']);
  await set({ drawerConnection: 'independent' });
  expect(await dispatchSaleHardware(sale('cash'))).toMatchObject({ printed: true, drawerOpened: false });
});

test('a browser prints by itself only where somebody has chosen so', async () => {
  nativeModules.receiptPrinter = null;
  openTestWebPage('https://app.example.ph/korvel/pos');
  await dispatchSaleHardware(sale('cash'));
  expect(testPrint.printed()).toHaveLength(0);
  await set({ printMode: 'browser' });
  const sold = sale('cash');
  expect(await dispatchSaleHardware(sold)).toMatchObject({ printed: true, message: undefined });
  expect(testPrint.printed()).toEqual([expect.stringContaining(sold.receiptNumber)]);
  await set({ autoPrintOnSale: false });
  expect((await dispatchSaleHardware(sale('cash'))).message).toBeUndefined();
});

test('a print program beside the browser hears nothing of what goods have cost', async () => {
  nativeModules.receiptPrinter = null;
  openTestWebPage('https://app.example.ph/korvel/pos');
  await set({ printMode: 'silent_bridge' });
  const sold = {
    ...sale('cash'),
    items: [{ name: 'Bigas', price: 52, unitCost: 41, uses: [{ unitCost: 9 }] }],
  };
  await reprintReceiptAsync(sold as unknown as SaleTransaction);
  const [, request] = jest.mocked(fetch).mock.calls.at(-1) ?? [];
  expect(request?.body).toContain('Bigas');
  expect(request?.body).not.toMatch(/cost/i);
});

test('the test receipt prints with what the device has set', async () => {
  await savePrinterSettings({ receiptWidth: '80mm' });
  expect(await testPrintReceipt({ businessVertical: 'retail' })).toMatchObject({ printed: true });
  expect(printer.paper(48)).toMatch(/TOTAL +PHP 190.00\|/);
});
