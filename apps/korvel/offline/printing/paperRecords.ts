import { listDealingsOf } from '@/apps/korvel/offline/orders/quotations/customerDealings';
import { dealingsOfPaper } from '@/apps/korvel/offline/orders/quotations/dealings';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { readers } from '@/apps/korvel/offline/sync/readers';
import { searchForm } from '@/platform/values/searchForm';
import type { BusinessDocument } from './types';

const { write, manage, collect } = quotationRights;
const papers = { ...readers.documents, shares: 'customers' } as const;
const isAcknowledged = ({ events }: BusinessDocument) => events.some(({ kind }) => kind === 'acknowledged');

export const documents = declareRecords<BusinessDocument>({
  name: 'documents',
  isSearched: true,
  domains: ['documents'],
  columns: {
    type: ({ type }) => type,
    source_id: ({ sourceId }) => sourceId,
    customer_id: ({ customerId }) => customerId,
    number: ({ number }) => number,
    status: ({ events }) => (events.some(({ kind }) => kind === 'cancelled') ? 'cancelled' : 'generated'),
    /** The one made last stands first on its day. */
    place: ({ date, createdAt }) => `${date} ${createdAt}`,
    search: ({ number, customerName, filename }) => searchForm(number, customerName, filename),
    dealings: dealingsOfPaper,
  },
  indexes: ['branch_id, place, type, status, search', 'customer_id, place', 'source_id'],
  access: { ...papers, add: [write, collect], change: [write, collect], remove: [collect] },
  grows: { events: { acknowledged: [collect], cancelled: [collect] } },
  // A paper that the customer has acknowledged stays, also where a tablet deletes it that had not heard of
  // that.
  outlives: (paper) => (isAcknowledged(paper) ? paper : undefined),
  cloud: wholeRecord({ table: 'korvel_documents', order: 25 }),
});

listDealingsOf(documents.name);

export interface PlenboTemplateSignatory {
  id: string;
  name: string;
  title?: string;
  signatureFileRef?: string;
}

export type TemplateField =
  'legalName' | 'tradeName' | 'address' | 'contact' | 'email' | 'tin' | 'businessPermit';

/** How a branch's papers look and speak. Each change is a new one, so that a paper stays as it was printed. */
export interface PlenboQuotationTemplate extends BusinessRecord {
  branchId: string;
  versionNumber: number;
  legalName: string;
  tradeName: string;
  address?: string;
  tin?: string;
  contact?: string;
  email?: string;
  businessPermit?: string;
  /** A small picture, as a data address: every device prints it. */
  logoFileRef?: string;
  logoPlacement: 'left' | 'right';
  logoSize: 'small' | 'medium' | 'large';
  logoVisible: boolean;
  fieldVisibility?: Partial<Record<TemplateField, boolean>>;
  signatories?: PlenboTemplateSignatory[];
  signatoryName?: string;
  signatoryTitle?: string;
  signatureFileRef?: string;
  signaturePlacement: 'left' | 'right';
  primaryColor: string;
  accentColor: string;
  documentTitle?: string;
  introductoryNote?: string;
  defaultTerms?: string;
  paymentInstructions?: string;
  footer?: string;
  createdAt: string;
  createdBy?: string;
}

export const documentTemplates = declareRecords<PlenboQuotationTemplate>({
  name: 'document_templates',
  domains: ['documents'],
  columns: { version: ({ versionNumber }) => versionNumber, created_at: ({ createdAt }) => createdAt },
  indexes: ['branch_id, version, created_at'],
  isWritten: 'once',
  access: { ...papers, add: [manage], change: [], remove: [] },
  cloud: wholeRecord({ table: 'korvel_document_templates', order: 24 }),
});

/** The look of a branch's papers by now; undefined where it has said nothing. */
export async function newestTemplate(
  { businessId, branchId }: BranchScope,
  together?: Together,
): Promise<PlenboQuotationTemplate | undefined> {
  const newest = { order: 'version DESC, created_at DESC, id', limit: 1 };
  const [template] = await documentTemplates.find({ businessId, branchId }, newest, together);
  return template;
}

/** An address at which strangers read one record, and answer. Whoever has the token is let in. */
export interface PublicLink extends BusinessRecord {
  branchId: string;
  token: string;
  about: 'quotation' | 'statement' | 'bill';
  recordId: string;
  createdAt: string;
  expiresAt: string;
  revokedAt?: string;
}

export const publicLinks = declareRecords<PublicLink>({
  name: 'public_links',
  domains: ['documents'],
  columns: { record_id: ({ recordId }) => recordId, created_at: ({ createdAt }) => createdAt },
  indexes: ['record_id, created_at'],
  access: {
    ...papers,
    add: [write, collect, 'bills.manage'],
    change: [write, collect, 'bills.manage'],
    remove: [],
  },
  cloud: wholeRecord({ table: 'korvel_public_links', order: 26 }),
});
