import type { Remittance } from '@/apps/korvel/offline/cash/types';
import { printBluetoothText } from '@/apps/korvel/services/printing/thermal/bluetoothPrinter';
import {
  centerThermalText,
  largeThermalText,
  thermalColumns,
  thermalDivider,
  wrapThermalText,
} from '@/apps/korvel/services/printing/thermal/thermalText';
import { getBranchReceiptProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { writtenAs } from '@/platform/values/businessDate';
import { formatAmount } from '@/platform/values/money';
import { sayOnPaper as say } from '@/platform/values/sayOnPaper';
import { remittedAmount } from './remittanceDocuments';
import { stepsOfRemittance } from './remittancePapers';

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

const money = (amount = 0) => `${amount < 0 ? '-' : ''}P${formatAmount(Math.abs(amount))}`;

const handOver = writtenAs({
  month: 'short',
  day: '2-digit',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});

function timeOf(text: string | undefined): string {
  if (!text) return '-';
  const time = new Date(text);
  return Number.isNaN(time.getTime()) ? text : say(handOver(time));
}

export interface RemittanceSlipHeader {
  businessName?: string;
  branchName?: string;
  /** Set for whoever has to count without knowing what should be there. */
  hidesExpectedCash: boolean;
}

/** The slip of a hand-over, for the envelope with the cash. */
export function buildRemittance58mmText(
  remittance: Remittance,
  { businessName, branchName, hidesExpectedCash }: RemittanceSlipHeader,
): string {
  const { shift, coveredTransactions, difference, recipient } = remittance;
  const advance = coveredTransactions.filter(({ transactionKind }) => transactionKind === 'advance_order');
  const row = (label: string, value: unknown) => thermalColumns(say(label), value, COLUMNS);
  const centred = (text: string) => centerThermalText(text, COLUMNS);
  const large = (text: string) => largeThermalText(text, COLUMNS);
  const bold = (lines: readonly string[]) => lines.map((line) => `<EM>${line}</EM>`);
  const named = (label: string, value: string) => wrapThermalText(`${say(label)}: ${value}`, COLUMNS);
  const divider = thermalDivider(COLUMNS);
  const steps = stepsOfRemittance(remittance, { hidesExpectedCash }).map(({ label, amount, isSum }) =>
    isSum ? bold(row(label, money(amount))) : row(label, money(amount)),
  );
  return [
    ...large(businessName?.trim() || 'Korvel'),
    ...centred(branchName?.trim() || 'Branch'),
    '',
    ...large(say('REMITTANCE')),
    divider,
    ...centred(say('TOTAL REMITTANCE')),
    ...large(money(remittedAmount(remittance))),
    '',
    ...row('Transactions', coveredTransactions.length || shift.transactionCount || 0),
    ...row('Orders', coveredTransactions.length - advance.length),
    ...row('Advance orders', advance.length),
    divider,
    ...bold([say('CASH DRAWER')]),
    ...steps.flat(),
    ...(difference === 0 || hidesExpectedCash
      ? []
      : bold(row('Remitted', money(remittedAmount(remittance))))),
    divider,
    ...bold([say('PAYMENT BREAKDOWN')]),
    ...remittance.paymentBreakdown.flatMap(({ method, submittedAmount }) =>
      row(methods[method] ?? method, money(submittedAmount)),
    ),
    divider,
    ...named('Cashier', shift.cashierName ?? ''),
    ...named('Remitted to', recipient?.recipientName || say('Not recorded')),
    ...named('Date', timeOf(remittance.remittedAt || remittance.submittedAt || remittance.createdAt)),
    divider,
    ...centred(say('END')),
    '',
  ].join('\n');
}

export async function printRemittance58mm(
  remittance: Remittance,
  { branchName, hidesExpectedCash }: Omit<RemittanceSlipHeader, 'businessName'>,
): Promise<unknown> {
  const profile = await getBranchReceiptProfile(remittance.businessId, remittance.branchId);
  const branch = branchName || remittance.shift.branchName || profile.branchName || remittance.branchId;
  const header = { businessName: profile.businessName, branchName: branch, hidesExpectedCash };
  return printBluetoothText(buildRemittance58mmText(remittance, header));
}
