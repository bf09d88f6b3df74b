import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';

// Stand-in: the settings that the counter reads and changes. The printers' own and the receipt's design come with them.

export interface PrinterSettings {
  autoPrintOnSale: boolean;
  receiptWidth: '58mm' | '80mm';
  openDrawerAfterPrint: boolean;
}

export interface PrintScope {
  businessId?: string;
  branchId?: string;
  businessVertical?: string;
}

const KEY = 'korvel.printerSettings.v1';
const DEFAULTS: PrinterSettings = { autoPrintOnSale: true, receiptWidth: '58mm', openDrawerAfterPrint: true };

const stored = createJsonStoreFamily<PrinterSettings | null>({
  prefix: KEY,
  keyOf: (...ids) => [KEY, ...ids].join(':'),
  defaults: () => null,
  normalize: (value) => ({ ...DEFAULTS, ...(value as Partial<PrinterSettings>) }),
});

const storeOf = ({ businessId, branchId }: PrintScope) =>
  businessId && branchId ? stored.of(businessId, branchId) : stored.of();

const ofDevice = async () => (await stored.of().load()) ?? DEFAULTS;

/** Never fails. A branch without settings of its own has the device's. */
export const getPrinterSettings = async (scope: PrintScope = {}): Promise<PrinterSettings> => {
  try {
    return (await storeOf(scope).load()) ?? (await ofDevice());
  } catch {
    return DEFAULTS;
  }
};

export async function savePrinterSettings(
  patch: Partial<PrinterSettings>,
  _audit?: undefined,
  scope: PrintScope = {},
): Promise<PrinterSettings> {
  const start = storeOf(scope) === stored.of() ? DEFAULTS : await ofDevice();
  const settings = await storeOf(scope).update((current) => ({ ...(current ?? start), ...patch }));
  return settings ?? start;
}
