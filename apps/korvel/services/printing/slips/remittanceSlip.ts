import { splitCashDrawerDeductions } from '@/apps/korvel/offline/cash/cashRules';
import type { Remittance } from '@/apps/korvel/offline/cash/records';
import {
  type BluetoothPrinter,
  printBluetoothText,
} from '@/apps/korvel/services/printing/thermal/bluetoothPrinter';
import {
  centerThermalText,
  largeThermalText,
  thermalColumns,
  thermalDivider,
  wrapThermalText,
} from '@/apps/korvel/services/printing/thermal/thermalText';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { formatAmount } from '@/platform/values/money';

const COLUMNS = 32;

const methods: Readonly<Record<string, string>> = {
  cash: 'Cash',
  check: 'Check',
  gcash: 'GCash',
  maya: 'Maya',
  qrph: 'QRPH',
  card: 'Card',
  bank_transfer: 'Bank Transfer',
  store_credit: 'Store Credit',
  gift_card: 'Gift Card',
  utang: 'Utang',
  others: 'Other',
};

const money = (amount = 0) => `P${formatAmount(amount)}`;

const handOver = new Intl.DateTimeFormat('en-PH', {
  timeZone: 'Asia/Manila',
  month: 'short',
  day: '2-digit',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});

function timeOf(text: string | undefined): string {
  if (!text) return '-';
  const time = new Date(text);
  return Number.isNaN(time.getTime()) ? text : handOver.format(time);
}

export interface RemittanceSlipHeader {
  businessName?: string;
  branchName?: string;
  /** For a cashier who has to count without knowing what should be there. */
  hidesExpectedCash?: boolean;
}

/** What a cashier hands over, for the envelope with the cash. */
export function buildRemittance58mmText(
  remittance: Remittance,
  { businessName, branchName, hidesExpectedCash = false }: RemittanceSlipHeader,
): string {
  const { shift, coveredTransactions, verifiedCashOuts } = remittance;
  const deductions = remittance.deductions ?? shift.drawerDeductions ?? [];
  const split = splitCashDrawerDeductions(deductions);
  const advance = coveredTransactions.filter(({ transactionKind }) => transactionKind === 'advance_order');
  const row = (label: string, value: unknown) => thermalColumns(label, value, COLUMNS);
  const centred = (text: string) => centerThermalText(text, COLUMNS);
  const large = (text: string) => largeThermalText(text, COLUMNS);
  const divider = thermalDivider(COLUMNS);
  return [
    ...large(businessName?.trim() || 'Korvel'),
    ...centred(branchName?.trim() || 'Branch'),
    '',
    ...large('REMITTANCE'),
    divider,
    ...centred('TOTAL REMITTANCE'),
    ...large(money(remittance.actualRemittance ?? remittance.countedCash)),
    '',
    ...row('Transactions', coveredTransactions.length || shift.transactionCount || 0),
    ...row('Orders', coveredTransactions.length - advance.length),
    ...row('Advance orders', advance.length),
    divider,
    'CASH DRAWER',
    ...row('Starting cash', money(remittance.openingFloat)),
    ...row('Cash in', money(remittance.verifiedCashIns)),
    ...row('Cash out', money(deductions.length > 0 ? split.manualCashOut + split.other : verifiedCashOuts)),
    ...row('Expense', money(split.expenses)),
    ...row('Bills', money(split.bills)),
    ...(hidesExpectedCash ? [] : row('Expected cash', money(remittance.expectedCash))),
    divider,
    'PAYMENT BREAKDOWN',
    ...remittance.paymentBreakdown.flatMap(({ method, submittedAmount }) =>
      row(methods[method] ?? method, money(submittedAmount)),
    ),
    divider,
    ...wrapThermalText(`Cashier: ${shift.cashierName ?? ''}`, COLUMNS),
    ...wrapThermalText(`Remitted to: ${remittance.recipient?.recipientName || 'Not recorded'}`, COLUMNS),
    ...wrapThermalText(
      `Date: ${timeOf(remittance.remittedAt || remittance.submittedAt || remittance.createdAt)}`,
      COLUMNS,
    ),
    divider,
    ...centred('END'),
    '',
  ].join('\n');
}

export async function printRemittance58mm(
  remittance: Remittance,
  branchName?: string,
): Promise<BluetoothPrinter> {
  const [profile, session] = await Promise.all([
    getBusinessProfile(remittance.businessId),
    getKorvelSession().catch(() => null),
  ]);
  const branch = branchName || remittance.shift.branchName || profile.branchName || remittance.branchId;
  const header = {
    businessName: profile.businessName,
    branchName: branch,
    hidesExpectedCash: profile.blindRemittanceEnabled && session?.role === 'cashier',
  };
  return printBluetoothText(buildRemittance58mmText(remittance, header));
}
