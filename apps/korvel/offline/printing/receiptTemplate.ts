export type PaperWidth = '58mm' | '80mm';

/** What a receipt may show, in the order of the receipt designer. */
const RECEIPT_FIELD_KEYS = [
  'headerSection',
  'logo',
  'storeName',
  'branchName',
  'address',
  'phone',
  'email',
  'website',
  'vatNumber',
  'permitNumber',
  'cashier',
  'receiptTitle',
  'receiptNumber',
  'transactionNumber',
  'date',
  'time',
  'customer',
  'customerPoints',
  'loyaltyBalance',
  'itemName',
  'productSku',
  'barcode',
  'qty',
  'unitPrice',
  'lineTotal',
  'discount',
  'tax',
  'serviceCharge',
  'subtotal',
  'total',
  'paymentMethod',
  'cashTendered',
  'change',
  'qrReference',
  'transactionBarcode',
  'qrCode',
  'footerSection',
  'returnPolicy',
  'footerMessage',
  'socialMedia',
  'footerStoreName',
  'poweredBy',
] as const;

export type ReceiptFieldKey = (typeof RECEIPT_FIELD_KEYS)[number];
export type ReceiptFields = Partial<Record<ReceiptFieldKey, boolean>>;

const OFF_AT_FIRST: readonly ReceiptFieldKey[] = [
  'transactionNumber',
  'productSku',
  'transactionBarcode',
  'footerStoreName',
];

const DEFAULT_RECEIPT_FIELDS = Object.fromEntries(
  RECEIPT_FIELD_KEYS.map((key) => [key, !OFF_AT_FIRST.includes(key)]),
) as Readonly<Record<ReceiptFieldKey, boolean>>;

const RECEIPT_LAYOUT_BLOCK_KEYS = [
  'branding',
  'title',
  'identity',
  'items',
  'totals',
  'payment',
  'visitLinks',
  'transactionCode',
  'footer',
] as const;

export type ReceiptBlockKey = (typeof RECEIPT_LAYOUT_BLOCK_KEYS)[number];

export interface ReceiptBlockStyle {
  align: 'left' | 'center' | 'right';
  fontSize: 'xs' | 's' | 'm' | 'l' | 'xl' | 'xxl';
  bold: boolean;
  italic: boolean;
  underline: boolean;
  height: 'compact' | 'normal' | 'large';
}

export interface ReceiptLayout {
  order: ReceiptBlockKey[];
  blocks: Record<ReceiptBlockKey, ReceiptBlockStyle>;
  qrSize: number;
  showSectionDividers: boolean;
}

const plain: ReceiptBlockStyle = {
  align: 'left',
  fontSize: 'm',
  bold: false,
  italic: false,
  underline: false,
  height: 'normal',
};
const centred: ReceiptBlockStyle = { ...plain, align: 'center' };

export const DEFAULT_RECEIPT_LAYOUT: Readonly<ReceiptLayout> = {
  order: [...RECEIPT_LAYOUT_BLOCK_KEYS],
  blocks: {
    branding: { ...centred, fontSize: 'l' },
    title: { ...centred, fontSize: 'l', bold: true },
    identity: plain,
    items: plain,
    totals: { ...plain, bold: true },
    payment: plain,
    visitLinks: centred,
    transactionCode: centred,
    footer: centred,
  },
  qrSize: 96,
  showSectionDividers: true,
};

export interface ReceiptTemplate {
  paperSize: PaperWidth;
  fields: ReceiptFields;
  /** Absent until somebody has arranged the receipt. */
  layout?: ReceiptLayout;
  defaultsVersion?: number;
}

export const normalizeReceiptFields = (fields?: ReceiptFields): Record<ReceiptFieldKey, boolean> => ({
  ...DEFAULT_RECEIPT_FIELDS,
  ...fields,
});

/** Whatever was stored, each block stands in the result once, with a whole style. */
export function normalizeReceiptLayout(layout?: Partial<ReceiptLayout>): ReceiptLayout {
  const stored: readonly ReceiptBlockKey[] = Array.isArray(layout?.order) ? layout.order : [];
  const known = stored.filter((key) => RECEIPT_LAYOUT_BLOCK_KEYS.includes(key));
  const blocks = RECEIPT_LAYOUT_BLOCK_KEYS.map((key) => [
    key,
    { ...DEFAULT_RECEIPT_LAYOUT.blocks[key], ...layout?.blocks?.[key] },
  ]);
  return {
    order: [...new Set([...known, ...RECEIPT_LAYOUT_BLOCK_KEYS])],
    blocks: Object.fromEntries(blocks),
    qrSize: Math.min(180, Math.max(56, Number(layout?.qrSize) || DEFAULT_RECEIPT_LAYOUT.qrSize)),
    showSectionDividers: layout?.showSectionDividers !== false,
  };
}
