import {
  normalizeReceiptFields,
  normalizeReceiptLayout,
  type PaperWidth,
  type ReceiptBlockKey,
  type ReceiptBlockStyle,
  type ReceiptFields,
  type ReceiptLayout,
} from '@/apps/korvel/offline/printing/receiptTemplate';
import type { SaleTransaction, TransactionItem } from '@/apps/korvel/offline/sales/records';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/records';
import { soldQuantity } from '@/apps/korvel/services/pos/cart/measureKind';
import { discountLabelOf, receiptNumberOf } from '@/apps/korvel/services/pos/saleReceipt';
import { getBusinessVertical } from '@/apps/korvel/services/workspace/businessVerticals';
import { formatThermalPeso } from '@/platform/values/money';
import { buildTransactionLookupUrl, normalizeReceiptLink } from './receiptLinks';
import { letterStyle } from './thermal/escPos';
import {
  centringSpaces,
  columnsOf,
  thermalColumns,
  thermalDivider,
  wrapThermalText,
} from './thermal/thermalText';

/** The profile of the branch, with the names that are printed. */
export type ReceiptPrintProfile = BusinessProfile;

/** What the counter knows of a sale just settled. */
export type ReceiptSale = SaleTransaction & { amountTendered?: number; changeGiven?: number };

interface Row {
  text: string;
  tags?: readonly string[];
  isCentred?: boolean;
  /** Stands by itself: a code is placed by the printer. */
  isCode?: boolean;
}

type Blocks = Record<ReceiptBlockKey, Row[]>;

const money = formatThermalPeso;
const labelOf = (method: string) => method.replaceAll('_', ' ').toUpperCase();
const orderTypes: Readonly<Record<string, string>> = {
  dine_in: 'Dine-in',
  take_out: 'Take Out',
  delivery: 'Delivery',
};
const inManila = { timeZone: 'Asia/Manila' } as const;
const days = new Intl.DateTimeFormat('en-PH', {
  ...inManila,
  month: 'short',
  day: 'numeric',
  year: 'numeric',
});
const times = new Intl.DateTimeFormat('en-PH', { ...inManila, hour: '2-digit', minute: '2-digit' });

/** Whether the logo is only the name of the shop, drawn by the app, and how. */
function nameLogoOf(logoUrl = ''): 'plain' | 'reverse' | undefined {
  if (!logoUrl.startsWith('data:image/svg+xml')) return undefined;
  try {
    const drawing = decodeURIComponent(logoUrl);
    const isGenerated = drawing.includes('korvel-generated-name-logo');
    if (drawing.includes('data-style="reverse"')) return 'reverse';
    if (drawing.includes('fill="#000000"') && !isGenerated) return 'reverse';
    return isGenerated ? 'plain' : undefined;
  } catch {
    return undefined;
  }
}

function blocksOf(
  sale: ReceiptSale,
  profile: ReceiptPrintProfile,
  given: ReceiptFields | undefined,
  columns: number,
  qrSize: string,
): Blocks {
  const fields = normalizeReceiptFields(given);
  const vertical = getBusinessVertical(profile.businessType);
  const businessName = profile.businessName?.trim() || vertical.name;
  const isClaim = sale.transactionKind === 'reward_claim';
  const receiptCode = receiptNumberOf(sale);

  const left = (text: unknown): Row[] => wrapThermalText(text, columns).map((line) => ({ text: line }));
  const centre = (text: unknown): Row[] => left(text).map((row) => ({ ...row, isCentred: true }));
  const pair = (label: unknown, value: unknown, tags?: readonly string[]): Row[] =>
    thermalColumns(label, value, columns).map((text) => ({ text, tags }));
  const named = (label: string, value: unknown): Row[] => [...left(label), ...left(value)];
  const when = (shown: unknown, rows: () => Row[]): Row[] => (shown ? rows() : []);
  const code = (data: string): Row[] => [{ text: `<QRCODE:${qrSize}${data}>`, isCode: true }];

  function nameRows(look: readonly string[] = []): Row[] {
    const half = Math.floor(columns / 2);
    const fits = businessName.split(/\s+/).every((word) => word.length <= half);
    return wrapThermalText(businessName, fits ? half : columns).map((text) => ({
      text,
      tags: [...look, fits ? 'B' : 'EM'],
      isCentred: true,
    }));
  }

  function itemRows(item: TransactionItem & { discount?: number }): Row[] {
    const parts = [fields.qty && soldQuantity(item), fields.unitPrice && money(item.price)].filter(Boolean);
    const saved = { wholesale: item.wholesaleSavings, dealer: item.dealerSavings };
    const tier = item.customerPriceTier;
    return [
      ...when(fields.itemName, () => left(item.name)),
      ...(item.modifiers ?? []).flatMap(({ name }) => pair(`+ ${name}`, '')),
      ...when(fields.productSku && item.sku?.trim(), () => left(`SKU: ${item.sku}`)),
      ...when(parts.length > 0 || fields.lineTotal, () =>
        pair(parts.join(' x '), fields.lineTotal ? money(item.lineTotal) : ''),
      ),
      ...when((item.discount ?? 0) > 0, () => pair('Item discount', `-${money(item.discount ?? 0)}`)),
      ...when(tier === 'wholesale', () => left(`WHOLESALE · saved ${money(saved.wholesale ?? 0)}`)),
      ...when(tier === 'dealer', () => left(`DEALER PRICE · saved ${money(saved.dealer ?? 0)}`)),
    ];
  }

  function tenderRows(): Row[] {
    const seen: Record<string, number> = {};
    return sale.payments.flatMap(({ method, amount, referenceNumber }) => {
      seen[method] = (seen[method] ?? 0) + 1;
      const isRepeated = sale.payments.filter((other) => other.method === method).length > 1;
      return [
        ...pair(`${labelOf(method)}${isRepeated ? ` ${seen[method]}` : ''}`, money(amount)),
        ...when(referenceNumber, () => pair(method === 'check' ? 'Check no.' : 'Reference', referenceNumber)),
      ];
    });
  }

  const header = fields.headerSection;
  const nameLogo = nameLogoOf(profile.logoUrl);
  const contact = [fields.phone && profile.phone, fields.email && profile.email].filter(Boolean).join(' | ');
  const taxNumber = profile.vatRegistrationNumber || profile.tin;
  const branch =
    profile.receiptBranchNameOverride?.trim() ||
    sale.branchName?.trim() ||
    profile.branchName?.trim() ||
    sale.branchId;
  const createdAt = new Date(sale.createdAt);
  const undone = {
    voided: 'VOIDED',
    refunded: 'REFUNDED',
    partially_refunded: 'PARTLY REFUNDED',
    completed: '',
  };
  const qrReference = sale.payments.find(
    ({ method, referenceNumber }) => ['gcash', 'maya', 'qrph'].includes(method) && referenceNumber,
  )?.referenceNumber;
  const ownLinks = profile.receiptQrLinks?.length
    ? profile.receiptQrLinks
    : [{ label: 'Visit us', url: profile.receiptPreferredLink }];
  const links = ownLinks.slice(0, 6).flatMap(({ label, url }) => {
    const address = normalizeReceiptLink(url);
    return address ? [{ label: label || 'Visit us', address }] : [];
  });
  const chargeName = sale.serviceChargeName || profile.serviceChargeName || 'Service Charge';
  const footer = fields.footerSection;
  const thanks = isClaim ? 'Reward claim acknowledged.' : 'Thank you for your purchase!';

  return {
    branding: [
      // A name that was drawn as a logo takes the place of the plain one.
      ...(header && fields.logo && nameLogo
        ? nameRows(nameLogo === 'reverse' ? ['RV'] : [])
        : when(fields.storeName, () => nameRows())),
      ...when(header && fields.address && profile.address, () => centre(profile.address)),
      ...when(header && contact, () => centre(contact)),
      ...when(header && fields.vatNumber && taxNumber, () => centre(`VAT Reg: ${taxNumber}`)),
      ...when(header && fields.branchName, () => [...centre('Processed at branch:'), ...centre(branch)]),
      ...when(header && fields.permitNumber && profile.terminalName, () =>
        centre(`Terminal: ${profile.terminalName}`),
      ),
    ],
    title: [
      ...when(fields.receiptTitle, () =>
        centre(isClaim ? 'REWARD CLAIM RECEIPT' : profile.receiptTitle?.trim() || 'ORDER SLIP'),
      ),
      ...when(undone[sale.status], () => [
        { text: `*** ${undone[sale.status]} ***`, tags: ['M'], isCentred: true },
        ...when(sale.voidReason, () => centre(sale.voidReason)),
      ]),
    ],
    identity: [
      ...when(fields.receiptNumber, () => named('Receipt No', receiptCode)),
      ...when(fields.transactionNumber, () =>
        named('Trans No', receiptNumberOf({ ...sale, receiptNumber: '' })),
      ),
      ...when(sale.operationalOrderNumber, () => named('Order No', sale.operationalOrderNumber)),
      ...when(fields.date, () => named('Date', days.format(createdAt))),
      ...when(fields.time, () => named('Time', times.format(createdAt))),
      ...when(fields.paymentMethod, () =>
        named('Payment', sale.payments.map(({ method }) => labelOf(method)).join(', ')),
      ),
      ...when(['cafe', 'resto'].includes(vertical.id) && sale.orderType, () =>
        named('Order Type', orderTypes[sale.orderType ?? ''] ?? sale.orderType),
      ),
      ...when(fields.cashier, () =>
        named(
          'Cashier',
          sale.cashierName || profile.cashierName?.trim() || profile.ownerFirstName?.trim() || 'Owner',
        ),
      ),
      ...when(fields.customer && sale.customerName, () => named('Customer', sale.customerName)),
      ...when(isClaim, () => [
        ...named('Claim Code', sale.rewardClaim?.claimCode),
        ...named('Processed By', sale.rewardClaim?.processedByName || 'Cashier'),
      ]),
    ],
    items: sale.items.flatMap(itemRows),
    totals: [
      ...when(fields.subtotal, () => pair('Subtotal', money(sale.subtotal))),
      ...when(fields.discount && sale.discountTotal > 0, () =>
        pair(discountLabelOf(sale), `-${money(sale.discountTotal)}`),
      ),
      ...when(fields.tax, () => pair('Tax', money(sale.taxTotal))),
      ...when(
        fields.serviceCharge && profile.serviceChargeShowOnReceipt !== false && sale.serviceChargeTotal > 0,
        () => pair(chargeName, money(sale.serviceChargeTotal)),
      ),
      ...when(fields.total, () => pair('TOTAL', money(sale.total), ['M'])),
      ...when((sale.refundedTotal ?? 0) > 0, () => pair('Refunded', `-${money(sale.refundedTotal ?? 0)}`)),
    ],
    payment: [
      ...when(fields.paymentMethod, () => [...left('PAYMENT DETAILS'), ...tenderRows()]),
      ...when(fields.cashTendered && sale.amountTendered !== undefined, () =>
        pair('Cash Tendered', money(sale.amountTendered ?? 0)),
      ),
      ...when(fields.change && sale.changeGiven !== undefined, () =>
        pair('Change', money(sale.changeGiven ?? 0)),
      ),
      // With the tenders it stands beside its own.
      ...when(fields.qrReference && !fields.paymentMethod && qrReference, () =>
        pair('QR Reference', qrReference),
      ),
      ...when(sale.note, () => left(`Note: ${sale.note}`)),
    ],
    visitLinks: when(fields.qrCode, () =>
      links.flatMap(({ label, address }) => [...centre(label), ...code(address)]),
    ),
    transactionCode: when(fields.transactionBarcode, () => [
      ...centre('SCAN TO FIND TRANSACTION'),
      ...code(buildTransactionLookupUrl(receiptCode)),
      ...centre(receiptCode),
    ]),
    footer: when(footer, () => [
      ...when(fields.returnPolicy && profile.returnPolicy, () => centre(profile.returnPolicy)),
      ...when(fields.footerMessage, () => centre(profile.receiptFooterMessage?.trim() || thanks)),
      ...when(fields.socialMedia, () => centre('Follow us')),
      ...when(fields.footerStoreName, () => nameRows()),
      ...when(fields.poweredBy && profile.poweredByVisible !== false, () => centre('Powered by Zandoro')),
    ]),
  };
}

/** Amounts need their columns: letters of double width fit no block, so the larger sizes are tall there. */
function tagsOf({ fontSize, bold, underline }: ReceiptBlockStyle): string[] {
  const isLarge = ['l', 'xl', 'xxl'].includes(fontSize);
  return [...(isLarge ? ['SL'] : []), ...(bold ? ['EM'] : []), ...(underline ? ['U'] : [])];
}

function print(
  { text, tags = [], isCentred, isCode }: Row,
  columns: number,
  style?: ReceiptBlockStyle,
): string {
  if (isCode) return text;
  const all = [...(style ? tagsOf(style) : []), ...tags];
  const width = text.length * letterStyle(all).width;
  const align = style ? style.align : isCentred ? 'center' : 'left';
  const indent = {
    left: '',
    center: centringSpaces(width, columns),
    right: ' '.repeat(Math.max(0, columns - width)),
  };
  const open = all.map((tag) => `<${tag}>`).join('');
  const close = all
    .map((tag) => `</${tag}>`)
    .reverse()
    .join('');
  return indent[align] + open + text + close;
}

/** A sale as its customer takes it home. */
export function buildBluetoothReceiptText(
  sale: ReceiptSale,
  paper: PaperWidth,
  profile: ReceiptPrintProfile,
  fields?: ReceiptFields,
  arranged?: ReceiptLayout,
): string {
  const columns = columnsOf(paper);
  const layout = normalizeReceiptLayout(arranged);
  // The head of a 58 mm printer has 384 dots, a unit of the size 2.6.
  const qrSize = arranged ? `${paper === '80mm' ? layout.qrSize : Math.min(147, layout.qrSize)}:` : '';
  const blocks = blocksOf(sale, profile, fields, columns, qrSize);
  const lines: string[] = [];
  for (const key of layout.order) {
    const rows = blocks[key].filter(({ text }) => text.trim() !== '');
    if (rows.length === 0) continue;
    if (lines.length > 0 && layout.showSectionDividers) lines.push(thermalDivider(columns));
    const style = arranged && layout.blocks[key];
    const space = style ? Array<string>({ compact: 0, normal: 1, large: 2 }[style.height]).fill('') : [];
    lines.push(...space, ...rows.map((row) => print(row, columns, style)), ...space);
  }
  return [...lines, '', ''].join('\n');
}
