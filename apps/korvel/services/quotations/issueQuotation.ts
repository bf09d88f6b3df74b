/*
 * Puts a quotation on paper: it saves the draft as an order, adds an issue with number, shares and
 * terms, and stores a document made from that issue. `issueQuotation` settles rights, number,
 * policy and link first and then does the storing inside `within`, where `together` is handed to
 * the calls that read or write records. The order of steps matters, since the issue is built from
 * the saved order and the paper from the issue. A quotation that is on paper and not being revised
 * gets its existing document back.
 */
import { customerById } from '@/apps/korvel/offline/customers/customerBook';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { PlenboQuotation } from '@/apps/korvel/offline/orders/quotations/quotation';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import { sharesOf } from '@/apps/korvel/offline/orders/quotations/quotedSums';
import type { Issue, Order } from '@/apps/korvel/offline/orders/types';
import { documents } from '@/apps/korvel/offline/printing/paperRecords';
import type { BusinessDocument } from '@/apps/korvel/offline/printing/types';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import { changeOrder, openOrder } from '@/apps/korvel/services/orders/changeOrder';
import {
  isFallback,
  type PaperIdentity,
  resolveQuotationTemplate,
} from '@/apps/korvel/services/quotations/papers/branchTemplates';
import { plenboDocumentFilename } from '@/apps/korvel/services/quotations/papers/plenboDocumentFilename';
import { addPaper } from '@/apps/korvel/services/quotations/papers/plenboDocumentRepository';
import { canBeRead, linkTo } from '@/apps/korvel/services/quotations/papers/publicLinks';
import { requireRight, whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { newUuid } from '@/platform/values/newUuid';
import { paperPolicy } from './paperPolicy';
import { isBeingWritten, quotationToSave, requireQuotation, tradeOnPaper } from './plenboQuotationRepository';
import { assertQuotationDraftReady } from './quotationMath';
import { takeQuotationNumber } from './quotationNumbers';

/** The customer as papers name them. */
export interface PaperCustomer {
  id: string;
  displayName: string;
  legalName?: string;
  tin?: string;
  email?: string;
  phone?: string;
  address?: string;
}

/**
 * The business name stands in where there is no legal name. Fields not listed here stay off the
 * paper.
 */
export const paperCustomerOf = ({ id, customerName, ...customer }: Customer): PaperCustomer => {
  const { legalName, businessName, tin, email, phone, address } = customer;
  return { id, displayName: customerName, legalName: legalName ?? businessName, tin, email, phone, address };
};

/** All that stands on a quotation. The customer reads it behind a link: it has neither costs nor notes of the staff. */
export interface PlenboQuotationSnapshot {
  draft: PlenboQuotation;
  customer: PaperCustomer;
  documentNumber: string;
  generatedAt: string;
  preparedBy: string;
  /** The page where the customer answers it. */
  onlineViewUrl?: string;
  /** Stands in place of a template of the branch. */
  identity?: Pick<PaperIdentity, 'businessName' | 'branchName' | 'branchAddress'>;
}

/**
 * Makes a copy without the staff's notes, preset pricing, revision reason, author and device; the
 * draft itself is left as it is. All other fields pass through, so a new private field on the
 * quotation, its groups or its lines reaches the customer unless it is taken out here.
 */
export function quotationForCustomer(draft: PlenboQuotation): PlenboQuotation {
  const { internalNotes: _, ...terms } = draft.terms;
  const groups = draft.groups.map((group) => ({
    ...group,
    lines: group.lines.map(({ presetPricing: __, ...line }) => line),
  }));
  return { ...draft, terms, groups, revisionReason: undefined, createdBy: undefined, deviceId: '' };
}

/** The part that each line of the order has in the total. */
function sharesIn(order: Order, quotation: PlenboQuotation): Issue['shares'] {
  // `sharesOf` goes by the place of a line, while an issue goes by line id, so this translates one
  // into the other. Cancelled lines get no entry, and a standing line without a share gets 0.
  const shares = sharesOf(quotation);
  const standing = readOrder(order).lines.filter(({ isCancelled }) => !isCancelled);
  return Object.fromEntries(standing.map(({ line, place }) => [line.id, shares[place] ?? 0]));
}

/**
 * Picked by name, so that a detail added to orders later does not enter issues by itself.
 */
const issuedDetails = (order: Order): Issue['details'] => {
  const { customerId, customerName, quotationDate, terms, discount, rules, preparedBy } =
    readOrder(order).details;
  return { customerId, customerName, quotationDate, terms, discount, rules, preparedBy };
};

/**
 * Needs an order whose issue has just been added: number, time and revision of the paper all come
 * from it. An error here is thrown inside the caller's `within`, so the issue is not kept without
 * its paper.
 */
async function paperOf(
  order: Order,
  { identity, userId, hasLink }: { identity: PaperIdentity; userId: string; hasLink: boolean },
  together: Together,
) {
  const draft = requireQuotation(order);
  const issue = readOrder(order).paper?.issue;
  const customer = draft.customerId ? await customerById(draft.customerId, together) : undefined;
  if (!issue || !customer) throw new UserActionError('Select a customer before reviewing the quotation.');
  const { businessId, branchId } = order;
  const template = await resolveQuotationTemplate(identity, together);
  const link = hasLink
    ? await linkTo({ businessId, branchId, about: 'quotation', recordId: order.id }, together)
    : undefined;
  const { businessName, branchName, branchAddress } = identity;
  // The snapshot holds the values themselves, so the paper does not depend on later edits of the
  // customer or the quotation. A name of blanks in `preparedBy` gives way to the one in
  // `identity`. The branch's names and address are included just for the fallback template.
  const snapshot: PlenboQuotationSnapshot = {
    draft: quotationForCustomer(draft),
    customer: paperCustomerOf(customer),
    documentNumber: issue.number,
    generatedAt: issue.at,
    preparedBy: draft.preparedBy?.trim() || identity.preparedBy,
    onlineViewUrl: link?.qrUrl,
    ...(isFallback(template) && { identity: { businessName, branchName, branchAddress } }),
  };
  // The document takes the id of the issue. `issueQuotation` relies on this when it looks for the
  // paper of a quotation that was issued before.
  return addPaper(
    {
      id: issue.id,
      businessId,
      branchId,
      type: 'quotation',
      sourceId: order.id,
      customerId: customer.id,
      customerName: customer.customerName,
      number: issue.number,
      filename: plenboDocumentFilename({
        businessName: template.legalName,
        documentType: 'Quotation',
        date: draft.quotationDate,
        uniqueCode: issue.number,
        revision: issue.revision,
      }),
      date: draft.quotationDate,
      amount: draft.totals.grandTotal,
      templateId: isFallback(template) ? undefined : template.id,
      snapshot: snapshot as unknown as BusinessDocument['snapshot'],
      createdBy: userId,
    },
    together,
  );
}

export interface IssueRequest {
  draft: PlenboQuotation;
  /** The quotation as the screen had it: see `saveDraft`. */
  before?: PlenboQuotation;
  identity: PaperIdentity;
}

export interface IssuedQuotation {
  draft: PlenboQuotation;
  document: BusinessDocument;
  /** The quotation was on paper already, and nothing has been changed since. */
  reused: boolean;
}

/** Puts a quotation on paper: what stands on the screen, its number, its paper and its link are stored together or not at all. */
export async function issueQuotation({ draft, before, identity }: IssueRequest): Promise<IssuedQuotation> {
  // Writing is required and ends the call if refused. Managing is merely asked about: the answer
  // goes to `quotationToSave` as `mayPrice`.
  const { userId } = await requireRight(quotationRights.write);
  const mayPrice = (await whoMay(quotationRights.manage)) !== undefined;
  const { id, businessId, branchId } = draft;
  const known = await orders.get({ businessId }, id);
  // True also for a quotation that is being revised, not just for one never stored.
  const isNew = !known || isBeingWritten(requireQuotation(known));
  // Checked before a number is taken, so that an incomplete draft does not use one up.
  if (isNew) assertQuotationDraftReady(draft);
  // A revision keeps the number of the first issue. A quotation already on paper that is not being
  // revised needs no new number, hence the empty text.
  const number =
    known?.issues?.[0]?.number ?? (isNew ? await takeQuotationNumber({ businessId, branchId }) : '');
  const policy = await paperPolicy({ businessId, branchId });
  const hasLink = await canBeRead();

  return within(undefined, async (together) => {
    const ref = { businessId, branchId, orderId: id, createdBy: userId };
    // Read again, because the order may have changed since `known` was read. What happens next
    // depends on this reading: if someone has issued the quotation meanwhile, their paper is
    // handed back instead of a second one.
    const current = await orders.get({ businessId }, id, together);
    if (current && !isBeingWritten(requireQuotation(current))) {
      const issue = readOrder(current).paper?.issue;
      const document = issue && (await documents.get({ businessId }, issue.id, together));
      if (!document) throw new UserActionError('The paper of this quotation has yet to reach this device.');
      return { draft: requireQuotation(current), document, reused: true };
    }
    // An order with an empty `updatedAt` has not been stored yet and is passed on as undefined, so
    // that the draft is not compared with a blank order.
    const write = (order: Order) =>
      quotationToSave(order.updatedAt ? order : undefined, draft, before, mayPrice, together);
    const head = { id, businessId, branchId, createdBy: userId, number: '', vertical: tradeOnPaper() };
    const written = current
      ? await changeOrder(ref, write, together)
      : await openOrder({ ...head, kind: 'quotation' }, write, together);
    // The quotation with what others have added meanwhile.
    const quotation = requireQuotation(written);
    // The first check saw just the draft on the screen. Merged with the changes of others it may
    // no longer be complete, and an error here undoes the saving above.
    assertQuotationDraftReady(quotation);
    const today = philippineBusinessDate();
    // The last day still counts: valid until 2025-03-04 passes on that day and fails on
    // 2025-03-05. Without a date, today is used and the check passes. The dates are compared as
    // text, which works while both are written year first.
    if ((quotation.terms.validUntil ?? today) < today) {
      throw new UserActionError(
        '“Valid until” is over: the customer could not accept this quotation. Choose a later day.',
      );
    }
    // Taken from the order before the new issue is added, while it still tells the earlier number
    // and the reason for revising.
    const state = readOrder(written).paper;
    // Revisions count from 0: with no issues the maximum is -1, which gives 0, and after 0 and 1
    // comes 2. The highest one counts rather than the length of the list, so a gap cannot lead to
    // a revision being used twice. The policy is copied into the issue, so later changes to the
    // branch's settings leave this issue's terms alone.
    const issued = await changeOrder(
      ref,
      (order) => ({
        issues: [
          {
            id: newUuid(),
            revision: Math.max(-1, ...(order.issues ?? []).map(({ revision }) => revision)) + 1,
            number: state?.issue?.number ?? number,
            reason: state?.revising,
            shares: sharesIn(order, quotation),
            details: issuedDetails(order),
            policy: {
              owedFrom: policy.arCreationTrigger,
              invoicedAt: 'closed',
              dueDays: policy.defaultDueDays,
              stockAt: policy.fulfillmentDeductionStage,
            },
          },
        ],
      }),
      together,
    );
    // Uses `issued` and not `written`, as the new issue is in the former alone.
    const document = await paperOf(issued, { identity, userId, hasLink }, together);
    return { draft: requireQuotation(issued), document, reused: false };
  });
}
