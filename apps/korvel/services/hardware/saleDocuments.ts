import { paidAheadOf } from '@/apps/korvel/offline/pos/cartTotals';
import { collectedPaymentAmount, roofingReceivableSummary } from '@/apps/korvel/offline/sales/receivables';
import { DEPOSIT, isCharge, serviceOfCharge } from '@/apps/korvel/offline/sales/transactionTotals';
import type { SaleTransaction, TransactionItem } from '@/apps/korvel/offline/sales/types';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { ownsBusiness } from '@/apps/korvel/offline/session/roles';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import { dayOnPaper } from '@/apps/korvel/services/orders/papers/orderPaper';
import {
  documentIdentity,
  documentTextField,
  INTERNAL_DOCUMENT,
  escapeDocumentText as text,
} from '@/apps/korvel/services/printing/documents/documentFields';
import { type PaperSum, sumsTable } from '@/apps/korvel/services/printing/documents/paperTable';
import {
  orderReferenceOf,
  receiptNumberOf,
  tendersOf,
  undoneOf,
} from '@/apps/korvel/services/printing/saleReceipt';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { CENTAVO_TOLERANCE, formatPeso, roundMoney } from '@/platform/values/money';
import { sayOnPaper } from '@/platform/values/sayOnPaper';
import { hardwarePageHtml, hardwarePaperHtml } from './documentSheet';
import { type DetailIcon, dastroDocumentDetailIconHtml, dastroDocumentTheme } from './documentTheme';
import { linesHtml, type SaleDocumentKind } from './saleDocumentLines';

export const SALE_DOCUMENTS: ReadonlyArray<{ kind: SaleDocumentKind; label: string }> = [
  { kind: 'sales', label: 'Sales Contract' },
  { kind: 'customer', label: 'Customer Receipt' },
  { kind: 'delivery', label: 'Delivery Receipt' },
  { kind: 'pickup', label: 'Pickup Receipt' },
  { kind: 'cutting', label: 'Cutting List' },
  { kind: 'dealer', label: 'Dealer Receipt' },
  { kind: 'owner', label: 'Owner Receipt — Internal' },
];

/** Costs and margins are the owner's business alone. */
export const mayOpenDocument = (kind: SaleDocumentKind, role: KorvelRole | undefined): boolean =>
  kind !== 'owner' || ownsBusiness(role);

const STYLE = `
.contacts .box h2 { display: flex; align-items: center; gap: 6px }
.contacts strong { font-size: 13px }
.box span:empty + br { display: none }
.detail-icon { width: 12px; height: 12px; flex: none }
.lines { margin-bottom: 14px }
.lines tr { break-inside: avoid }
.lines small { display: block; font-size: 9.5px; color: #222 }
.lines small:has(span:empty) { display: none }
.lines .right { white-space: nowrap }
.lines .none { color: #666 }
.large { font-size: 13px }
.end { display: grid; grid-template-columns: 1fr 300px; gap: 26px; break-inside: avoid }
.terms { display: grid; grid-template-columns: 72px 1fr; gap: 6px 10px; margin: 0; align-content: start; font-size: 10px }
.terms dt { font-weight: bold }
.terms dd { margin: 0; white-space: pre-line; overflow-wrap: anywhere }
.sums td { padding: 3px 0; vertical-align: middle }
.sums td + td { padding-left: 12px; text-align: right; white-space: nowrap; font-variant-numeric: tabular-nums }
.sums .total td { padding-top: 6px; border-top: 1px solid #111; color: #111; font-size: 14px; font-weight: bold }
.balance { display: flex; align-items: center; justify-content: space-between; gap: 12px; margin-top: 8px; padding: 8px 12px; border: 2px solid #111; color: #111 }
.balance strong { font-size: 22px; white-space: nowrap }
.open { margin: 4px 0 0; font-size: 10px }
.signatures { display: grid; grid-template-columns: 1fr 1fr; gap: 40px; margin-top: 18px; break-inside: avoid }
.signatures div { text-align: center }
.signatures p { margin: 0 0 3px; min-height: 44px; display: flex; align-items: flex-end; justify-content: center; font-weight: bold; border-bottom: 1px solid #10265A }
`;

const say = (english: string, values?: Record<string, string>) => text(sayOnPaper(english, values));

/**
 * Answers what a customer reads of a fee: the contract has words of its own for bringing and for installing.
 */
function feeLabel(fee: TransactionItem, kind: SaleDocumentKind, profile: Partial<BusinessProfile>) {
  const { name } = fee;
  const service = kind === 'sales' ? serviceOfCharge(fee) : undefined;
  if (service === 'trucking') return profile.salesContractTruckingLabel?.trim() || name;
  if (service === 'installation') return profile.salesContractLaborLabel?.trim() || name;
  return name;
}

type Sum = readonly [label: string, amount: number];

interface Money {
  rows: readonly Sum[];
  total: number;
  paid: readonly Sum[];
  balance: number;
  pendingChecks: number;
}

export type SaleOnPaper = SaleTransaction & {
  /** The day of the payments, where that isn't the paper's: an order may be paid weeks after it was made. */
  paidAt?: string;
};

/**
 * Adds up the whole order, where the sale has paid a part of one. The sums on the paper come to its balance.
 */
function moneyOf(sale: SaleOnPaper, kind: SaleDocumentKind, profile: Partial<BusinessProfile>): Money {
  const ordered = sale.advanceOrderItems?.length ? sale.advanceOrderItems : undefined;
  const items = ordered ?? sale.items;
  const isDeposit = ({ productId }: TransactionItem) => productId === DEPOSIT;
  const sumOf = (lines: readonly TransactionItem[]) =>
    roundMoney(lines.reduce((sum, { lineTotal }) => sum + lineTotal, 0));
  const goods = sumOf(items.filter((item) => !isCharge(item)));
  const fees = items.filter((item) => isCharge(item) && !isDeposit(item));
  const ahead = ordered ? 0 : paidAheadOf(sale);
  const summary = roofingReceivableSummary(sale);
  const total = roundMoney((ordered ? summary.total : sale.total) + ahead);
  const rest = roundMoney(total - goods - sumOf(fees));
  const discount = ordered ? Math.max(0, -rest) : sale.discountTotal;
  const balance = ordered ? summary.balance : Math.max(0, roundMoney(total - ahead - summary.collected));
  const date = dayOnPaper(sale.paidAt ?? sale.createdAt);
  const isCounted = sale.advanceOrderBalanceDue !== undefined && ordered !== undefined;
  const now = sale.payments.map((payment, index): Sum => {
    const { label = '' } = tendersOf(sale)[index] ?? {};
    const amount = isCounted && payment.method !== 'utang' ? payment.amount : collectedPaymentAmount(payment);
    return [`${sayOnPaper('Paid')}, ${date} · ${sayOnPaper(label)}`, -amount];
  });
  const paidNow = now.reduce((sum, [, amount]) => sum - amount, 0);
  const before = roundMoney(total - balance - paidNow);
  const isWorthALine = ([, amount]: Sum) => Math.abs(amount) > CENTAVO_TOLERANCE;
  const others: Sum[] = [
    ...fees.map((fee): Sum => [feeLabel(fee, kind, profile), fee.lineTotal]),
    [sayOnPaper('Discount'), -discount],
    [sayOnPaper('Service charge and tax'), roundMoney(rest + discount)],
  ];
  return {
    rows: [[sayOnPaper('Goods'), goods], ...others.filter(isWorthALine)],
    total,
    paid: [[sayOnPaper('Paid before'), -before] satisfies Sum, ...now].filter(isWorthALine),
    balance,
    pendingChecks: summary.pendingChecks,
  };
}

function sumsHtml({ rows, total, paid, balance, pendingChecks }: Money): string {
  const row = ([label, amount]: Sum): PaperSum => ({ label, amount: formatPeso(amount) });
  const sums = [
    ...rows.map(row),
    { ...row([sayOnPaper('Total'), total]), className: 'total' },
    ...paid.map(row),
  ];
  const isOwed = balance > CENTAVO_TOLERANCE;
  const checks =
    pendingChecks > 0
      ? `<p class="open">${say('{amount} of it is in checks that have yet to clear.', { amount: formatPeso(pendingChecks) })}</p>`
      : '';
  return `<div>${sumsTable(sums)}
<div class="balance tinted"><b>${say(isOwed ? 'Balance' : 'Paid in full')}</b><strong data-value>${formatPeso(isOwed ? balance : total)}</strong></div>${checks}</div>`;
}

function termsHtml(profile: Partial<BusinessProfile>, payee: string): string {
  const conforme = profile.salesContractConformeTerms?.replaceAll('{{PAYEE}}', payee);
  const terms = [
    ['Payment', profile.salesContractPaymentTerms],
    ['Validity', profile.salesContractValidityTerms],
    ['Conforme', conforme],
  ] as const;
  return `<dl class="terms">${terms
    .flatMap(([label, value]) =>
      value?.trim() ? `<dt>${say(label)}</dt><dd>${text(value.trim())}</dd>` : [],
    )
    .join('')}</dl>`;
}

const SIGNATURES: Readonly<Record<SaleDocumentKind, readonly [string, string]>> = {
  sales: ['For the SELLER', 'BUYER: signature over printed name, date'],
  customer: ['Prepared by', 'Received by: signature over printed name, date'],
  dealer: ['Prepared by', 'Received by: signature over printed name, date'],
  delivery: ['Released by', 'Received by: signature over printed name, date'],
  pickup: ['Released by', 'Received by: signature over printed name, date'],
  cutting: ['Cut by', 'Checked by'],
  owner: ['Prepared by', 'Checked by'],
};

const WITH_SUMS: readonly SaleDocumentKind[] = ['sales', 'customer', 'dealer', 'owner'];

/** The lines on the paper: nobody carries a fee, and only what has a length is cut. */
function linesOf(sale: SaleTransaction, kind: SaleDocumentKind) {
  const items = sale.advanceOrderItems?.length ? sale.advanceOrderItems : sale.items;
  const goods = items.map((item, index) => ({ item, index })).filter(({ item }) => !isCharge(item));
  const cut = goods.filter(({ item }) => item.roofing);
  return kind === 'cutting' && cut.length > 0 ? cut : goods;
}

/** The paper as HTML. A line that cannot be priced fails with the sentence that says why. */
export function buildRoofingDocument(
  sale: SaleOnPaper,
  kind: SaleDocumentKind,
  role: KorvelRole,
  profile: Partial<BusinessProfile> = {},
  receivedBy = '',
): string {
  if (!mayOpenDocument(kind, role)) throw new UserActionError('Owner access required');
  const { label = '' } = SALE_DOCUMENTS.find((each) => each.kind === kind) ?? {};
  const businessName = profile.businessName?.trim() || 'Dastro';
  const number = receiptNumberOf(sale);
  const reference = orderReferenceOf(sale);
  const undone = undoneOf(sale);
  const field = (key: string, value: string | undefined, name: string) =>
    documentTextField(key, value, sayOnPaper(name));
  const box = (icon: DetailIcon, title: string, name: string, lines: readonly string[]) =>
    `<section class="box"><h2>${dastroDocumentDetailIconHtml(icon)}${say(title)}</h2><div><strong>${name}</strong>${lines.filter(Boolean).join('<br>')}</div></section>`;
  const isContract = kind === 'sales';
  const isDelivered = kind === 'delivery' || (kind !== 'pickup' && sale.orderType === 'delivery');
  const address = isDelivered ? sale.deliveryAddress : profile.address;
  const terms = isContract
    ? [profile.salesContractDeliveryTerms, profile.salesContractDeliveryInstructions]
    : [];
  const [ours, theirs] = SIGNATURES[kind];
  const withSums = WITH_SUMS.includes(kind);
  // On papers without sums, whoever cuts or hands out signs.
  const seller = withSums ? profile.documentPreparedByName?.trim() || sale.cashierName : '';
  const lines = linesHtml(kind, linesOf(sale, kind));
  const body = hardwarePaperHtml({
    title: label.toUpperCase(),
    number,
    businessName,
    place: [profile.branchName, profile.address, profile.phone]
      .flatMap((part) => text(part?.trim()) || [])
      .join(' · '),
    facts: [
      ['No.:', field('number', number, 'Number')],
      ['Date:', field('date', dayOnPaper(sale.createdAt), 'Date')],
      ...(reference && reference !== number
        ? [['Order:', field('reference', reference, 'Order number')] as const]
        : []),
      ...(isContract ? [['Term:', field('term', profile.salesContractAccountTerm, 'Term')] as const] : []),
      ...(undone ? [['Status:', text(undone)] as const] : []),
    ],
    content: `<div class="contacts">${box(
      'customer',
      'Customer',
      field('customerName', sale.customerName || sayOnPaper('Walk-in Customer'), 'Customer'),
      [
        field('customerPhone', sale.deliveryContact, 'Contact number'),
        `${say('Project')}: ${field('projectName', sale.projectName, 'Project')}`,
      ],
    )}${box(
      isDelivered ? 'truck' : 'location',
      isDelivered ? 'Delivery' : 'Pickup',
      field('deliveryAddress', address, 'Address'),
      [
        text(isDelivered ? sale.deliveryTime : ''),
        ...terms.map((term) => text(term?.trim())),
        // For money that was paid ahead, the till's note only repeats the receipt.
        field('notes', sale.advanceOrderPaymentKind ? '' : sale.note, 'Notes'),
      ],
    )}</div>
${kind === 'cutting' ? `<div class="large">${lines.replace('class="lines"', 'class="lines large"')}</div>` : lines}
${withSums ? `<div class="end">${isContract ? termsHtml(profile, profile.salesContractPayee?.trim() || businessName) : '<div></div>'}${sumsHtml(moneyOf(sale, kind, profile))}</div>` : ''}
<div class="signatures"><div><p>${field('seller', seller, ours)}</p>${say(ours)}</div><div><p>${field('receiver', receivedBy, theirs)}</p>${say(theirs)}</div></div>`,
  });
  const identity = documentIdentity(sale.businessId, sale.branchId, `sale-${kind}`, sale.id);
  return hardwarePageHtml({
    title: `${label} ${number}`,
    theme: dastroDocumentTheme(profile),
    style: STYLE,
    attributes: kind === 'owner' ? `${identity} ${INTERNAL_DOCUMENT}` : identity,
    body,
  });
}
