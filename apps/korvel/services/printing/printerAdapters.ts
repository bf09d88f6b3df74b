import { HttpTimeoutError, request } from '@/platform/cloud/http';
import { webPage } from '@/platform/page/webPage';
import { printHtml, printsReceiptsInDialog } from '@/platform/paper/print';
import { fillText } from '@/platform/values/filledText';
import { logoOf, printBluetoothReceipts, type ReceiptPrintOptions } from './bluetoothReceipt';
import { BRIDGE_URL } from './printerSettings';
import type { PrintMode } from './printingStores';
import { buildBluetoothReceiptText } from './receiptText';
import type { ReceiptSale } from './saleReceipt';
import {
  ensureBluetoothPrinterConnected,
  NoPrinterError,
  pulseBluetoothDrawer,
} from './thermal/bluetoothPrinter';
import { thermalTextToHtml } from './thermal/thermalHtml';

/** Hardware never fails: it answers what happened. */
export interface PrintResult {
  printed: boolean;
  drawerOpened: boolean;
  mode: PrintMode;
  /** The message for the person at the counter. */
  message?: string;
  /** Nobody has set up a printer on this device. */
  isMissing?: boolean;
}

export interface PrinterAdapterStatus {
  available: boolean;
  mode: PrintMode;
  label: string;
  platform: 'mac' | 'any' | 'android';
  connection: 'bridge' | 'browser' | 'bluetooth';
  drawerSupported: boolean;
  /** The printer's address, or why there is none. */
  detail: string;
}

export interface PrinterAdapter {
  mode: PrintMode;
  checkStatus(): Promise<PrinterAdapterStatus>;
  /** Receipts of one customer, in their order. */
  print(sales: readonly ReceiptSale[], options: ReceiptPrintOptions): Promise<PrintResult>;
  /** Absent: no drawer hangs on it. */
  pulseDrawer?(): Promise<PrintResult>;
}

const reasonOf = (error: unknown, otherwise: string) =>
  (error instanceof Error && error.message) || otherwise;

/** Leaves out what goods have cost the shop: printers print for its customers. */
const withoutCosts = (name: string, value: unknown) => (/cost/i.test(name) ? undefined : value);

async function post(url: string, body: object, timeoutMs: number) {
  const answer = await request(url, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body, withoutCosts),
    timeoutMs,
  });
  const said = (await answer.json().catch(() => null)) as Record<string, unknown> | null;
  return { ok: answer.ok, status: answer.status, said: said ?? {} };
}

const bridgeError = (status: number) => fillText('Bridge error {status}', { status });

/** A print program on the computer that shows the app in a browser. */
class BridgeAdapter implements PrinterAdapter {
  readonly mode: PrintMode = 'silent_bridge';

  constructor(private readonly address = BRIDGE_URL) {}

  async checkStatus(): Promise<PrinterAdapterStatus> {
    const detail = webPage ? this.address : 'Bridge only available on web/PWA.';
    return {
      available: webPage !== null,
      mode: this.mode,
      label: 'Bridge',
      platform: 'mac',
      connection: 'bridge',
      drawerSupported: webPage !== null,
      detail,
    };
  }

  async print(sales: readonly ReceiptSale[], options: ReceiptPrintOptions): Promise<PrintResult> {
    const { mode } = this;
    const { width, profile, fields, layout } = options;
    let drawerOpened = false;
    try {
      for (const [index, transaction] of sales.entries()) {
        const openDrawer = options.openDrawer && index === 0;
        const body = { transaction, width, openDrawer, profile, fields, layout };
        const { ok, status, said } = await post(`${this.address}/print`, body, 8000);
        if (!ok) return { printed: false, drawerOpened, mode, message: bridgeError(status) };
        drawerOpened ||= Boolean(said.drawerOpened);
      }
      return { printed: true, drawerOpened, mode };
    } catch (error) {
      const message = error instanceof HttpTimeoutError ? 'Bridge timed out.' : 'Bridge not reachable.';
      return { printed: false, drawerOpened, mode, message };
    }
  }

  async pulseDrawer(): Promise<PrintResult> {
    const shut = { printed: false, drawerOpened: false, mode: this.mode };
    try {
      const { ok, status, said } = await post(`${this.address}/drawer`, {}, 5000);
      if (ok && said.drawerOpened) return { ...shut, drawerOpened: true, message: 'Drawer pulse sent.' };
      return { ...shut, message: said.error ? String(said.error) : bridgeError(status) };
    } catch (error) {
      return {
        ...shut,
        message: error instanceof HttpTimeoutError ? 'Timed out.' : 'Bridge not reachable.',
      };
    }
  }
}

/** The print dialog of a browser, or of an iPhone. */
class BrowserPrintAdapter implements PrinterAdapter {
  readonly mode: PrintMode = 'browser';

  async checkStatus(): Promise<PrinterAdapterStatus> {
    return {
      available: printsReceiptsInDialog(),
      mode: this.mode,
      label: 'Browser Print',
      platform: 'any',
      connection: 'browser',
      drawerSupported: false,
      detail: printsReceiptsInDialog() ? 'Opens the print dialog.' : 'Not available on this platform',
    };
  }

  async print(sales: readonly ReceiptSale[], options: ReceiptPrintOptions): Promise<PrintResult> {
    const shut = { drawerOpened: false, mode: this.mode };
    const { width, profile, fields, layout } = options;
    if (!printsReceiptsInDialog())
      return { ...shut, printed: false, message: 'Browser print not available on this platform.' };
    try {
      const texts = sales.map((sale) => buildBluetoothReceiptText(sale, width, profile, fields, layout));
      const title = sales.map(({ receiptNumber }) => receiptNumber).join(', ');
      await printHtml(thermalTextToHtml(texts, width, title, logoOf(profile, fields)));
      return { ...shut, printed: true };
    } catch (error) {
      return { ...shut, printed: false, message: reasonOf(error, 'This browser cannot print.') };
    }
  }
}

class AndroidEscPosAdapter implements PrinterAdapter {
  readonly mode: PrintMode = 'android_native';

  async checkStatus(): Promise<PrinterAdapterStatus> {
    const status = {
      mode: this.mode,
      platform: 'android',
      connection: 'bluetooth',
      drawerSupported: true,
    } as const;
    try {
      const { name, address } = await ensureBluetoothPrinterConnected();
      return { ...status, available: true, label: name, detail: address };
    } catch (error) {
      const detail = reasonOf(error, 'Printer unavailable.');
      return { ...status, available: false, label: 'Android Bluetooth Printer', detail };
    }
  }

  async print(sales: readonly ReceiptSale[], options: ReceiptPrintOptions): Promise<PrintResult> {
    let drawerOpened = false;
    const onDrawerOpened = () => {
      drawerOpened = true;
    };
    try {
      const { name } = await printBluetoothReceipts(sales, { ...options, onDrawerOpened });
      return {
        printed: true,
        drawerOpened,
        mode: this.mode,
        message: fillText('Receipt sent to {printer}.', { printer: name }),
      };
    } catch (error) {
      const message = reasonOf(error, 'Bluetooth print failed.');
      const isMissing = error instanceof NoPrinterError;
      return { printed: false, drawerOpened, mode: this.mode, message, isMissing };
    }
  }

  async pulseDrawer(): Promise<PrintResult> {
    const answer = { printed: false, mode: this.mode };
    try {
      const { name } = await pulseBluetoothDrawer();
      return {
        ...answer,
        drawerOpened: true,
        message: fillText('Drawer pulse sent to {printer}.', { printer: name }),
      };
    } catch (error) {
      const isMissing = error instanceof NoPrinterError;
      return { ...answer, drawerOpened: false, message: reasonOf(error, 'Drawer pulse failed.'), isMissing };
    }
  }
}

const browser = new BrowserPrintAdapter();
const adapters: Readonly<Record<string, PrinterAdapter>> = {
  silent_bridge: new BridgeAdapter(),
  browser,
  android_native: new AndroidEscPosAdapter(),
};

export const getPrinterAdapter = (mode: string): PrinterAdapter => adapters[mode] ?? browser;
