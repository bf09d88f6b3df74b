import type {
  QuotedDiscount,
  QuotedEquipment,
  QuotedPreset,
  QuotedTerms,
} from '@/apps/korvel/offline/orders/types';

/** A quotation as people write and read it. It is a view of its order, and stored by nobody. */
export interface PlenboQuotation {
  id: string;
  businessId: string;
  branchId: string;
  customerId?: string;
  customerName?: string;
  status: QuotationStatus;
  /** None until it was put on paper. */
  quotationNumber?: string;
  currentRevision: number;
  revisionReason?: string;
  /** "YYYY-MM-DD" */
  quotationDate: string;
  taxMode: QuotationTaxMode;
  /** In percent. */
  taxRate: number;
  documentDiscount: PlenboDiscount;
  terms: QuotedTerms;
  groups: PlenboQuotationGroup[];
  totals: PlenboQuotationTotals;
  preparedBy?: string;
  createdAt: string;
  updatedAt: string;
  createdBy?: string;
  deviceId: string;
}

export type QuotationTaxMode = 'non_vat' | 'vat_inclusive' | 'vat_exclusive';

export type QuotationStatus =
  | 'draft'
  | 'generated'
  | 'sent'
  | 'viewed'
  | 'revision_draft'
  | 'revised'
  | 'accepted'
  | 'rejected'
  | 'expired'
  | 'cancelled'
  | 'partially_converted'
  | 'converted';

export type PlenboDiscount = QuotedDiscount;

/** The equipment or job that lines belong to. */
export interface PlenboQuotationGroup extends QuotedEquipment {
  /** The group's place in the order: it stays the same whatever is changed. */
  id: string;
  type: string;
  name: string;
  discount: PlenboDiscount;
  sortOrder: number;
  lines: PlenboQuotationLine[];
}

export interface PlenboQuotationLine {
  id: string;
  groupId: string;
  /** The product that it was taken from, or its variant. */
  catalogItemId?: string;
  lineType: 'product' | 'service' | 'custom' | 'labor' | 'note';
  description: string;
  quantity: number;
  unit?: string;
  /** This and `taxMode` are noted when it is first saved. */
  presetPricing?: QuotedPreset;
  taxMode?: QuotationTaxMode;
  finalUnitPrice: number;
  discount: PlenboDiscount;
  sortOrder: number;
}

export interface PlenboQuotationTotals {
  subtotal: number;
  lineDiscountTotal: number;
  groupDiscountTotal: number;
  documentDiscountTotal: number;
  discountTotal: number;
  amountAfterDiscounts: number;
  taxTotal: number;
  grandTotal: number;
}
