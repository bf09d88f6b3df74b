/*
 * Writes sample quotations and leaves each at a different stage, from a plain draft to a job order
 * in progress. OFFERS holds the content, write turns one entry into an unsaved draft, and
 * offerOnPaper saves or issues that draft and moves it on as far as its until value says. The
 * paper template is saved before the first quotation is issued. Each lifecycle step works on the
 * draft that issuing returned, not on the one that write made.
 */
import type { PlenboQuotation } from '@/apps/korvel/offline/orders/quotations/quotation';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { changeOrder } from '@/apps/korvel/services/orders/changeOrder';
import { searchPosCatalogShell } from '@/apps/korvel/services/pos/posCatalog';
import {
  addLine,
  catalogLine,
  type GroupFields,
  newGroup,
  serviceFeeLine,
  setWholeQuantity,
} from '@/apps/korvel/services/quotations/draftEdits';
import { issueQuotation } from '@/apps/korvel/services/quotations/issueQuotation';
import { paperIdentity } from '@/apps/korvel/services/quotations/paperIdentity';
import {
  resolveQuotationTemplate,
  savePdfTemplate,
} from '@/apps/korvel/services/quotations/papers/branchTemplates';
import { plenboLifecycleRepository } from '@/apps/korvel/services/quotations/plenboLifecycleRepository';
import { plenboQuotationRepository } from '@/apps/korvel/services/quotations/plenboQuotationRepository';
import { signatureAddress } from '@/ui/forms/signatureInk';

/**
 * The SVG has to be encoded because its colours contain #, which would otherwise start the
 * fragment of the data address and cut the picture off.
 */
const LOGO = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 60 60"><rect width="60" height="60" rx="12" fill="#2b8a57"/><path d="M30 50V28M30 30c0-10 6-16 18-16 0 12-7 17-18 16M30 36c0-8-5-13-16-13 0 10 6 14 16 13" fill="#fff" stroke="#fff" stroke-width="3"/></svg>',
)}`;
/**
 * One drawing serves twice: as the signatory's signature in the template and as the customer's
 * signature on acceptance.
 */
const SIGNATURE = signatureAddress('M10 40L20 12L26 44L34 20L42 40L52 22L60 38L78 30L120 32');

/**
 * What one sample quotation says and how far it is taken. A twin has an effect only together with
 * a service, since the service fee is the one line its group receives.
 */
interface Offer {
  customer: { customerName: string; phone?: string; address?: string };
  group: GroupFields;
  terms?: PlenboQuotation['terms'];
  /**
   * Each query is a search text, not an id. The first product found is used, so renaming goods in
   * the catalog can change or drop a line.
   */
  goods: ReadonlyArray<readonly [query: string, quantity: number]>;
  service?: readonly [name: string, price: string];
  /** Another machine that needs the same work. */
  twin?: GroupFields;
  /** How far it has come. */
  until: 'draft' | 'paper' | 'sent' | 'revised' | 'declined' | 'accepted' | 'working' | 'cancelled';
}

/**
 * The list is worked through from the bottom up, so the first entry here is written last. Each
 * until value occurs once; a new entry needs one of the stages that offerOnPaper handles.
 */
const OFFERS: readonly Offer[] = [
  {
    customer: {
      customerName: 'Abar Hog Raisers',
      phone: '0917 555 0142',
      address: 'Brgy. Abar 1st, San Jose City',
    },
    group: { name: 'Feeds for 40 head' },
    goods: [
      ['Hog Grower Pellet 50 kg', 24],
      ['Hog Finisher Pellet 50 kg', 30],
      ['Hog Dewormer', 40],
    ],
    until: 'working',
  },
  {
    customer: {
      customerName: 'Nagkakaisang Magsasaka ng Barangay Sto. Niño 2nd Multi-Purpose Cooperative',
      phone: '0998 555 0177',
      address: 'Purok 4, Brgy. Sto. Niño 2nd, San Jose City, Nueva Ecija',
    },
    group: {
      name: 'Hand tractor, repair at the farm',
      brand: 'Norteko',
      model: 'HT-12',
      serialNumber: 'HT12-204871',
    },
    goods: [
      ['Poultry Feeder', 6],
      ['Broiler Starter', 50],
      ['Duck', 10],
    ],
    service: ['Engine overhaul', '3500'],
    until: 'sent',
  },
  {
    customer: { customerName: 'Rosalinda Bautista', phone: '0919 555 0333' },
    group: { name: 'Water pump', brand: 'Norteko', model: 'WP-30', notes: 'Leaks at the seal' },
    terms: { completionSchedule: 'Three days after approval', internalNotes: 'Order the seal once she pays' },
    goods: [['Hog Dewormer', 2]],
    service: ['Change the seal', '650'],
    twin: { name: 'Water pump', brand: 'Norteko', model: 'WP-50' },
    until: 'revised',
  },
  {
    customer: { customerName: 'Engr. Manuel Tolentino', phone: '0917 555 0654' },
    group: { name: 'Fish pond' },
    goods: [['Broiler Starter', 20]],
    until: 'declined',
  },
  {
    customer: { customerName: 'Mang Ramon Villanueva', phone: '0918 555 0456' },
    group: { name: 'Layers, first month' },
    goods: [
      ['Layer', 8],
      ['Poultry Dewormer', 4],
    ],
    until: 'accepted',
  },
  {
    customer: { customerName: 'Ate Luz', phone: '0921 555 0111' },
    group: { name: 'Backyard pigs' },
    goods: [['Hog Starter', 12]],
    until: 'paper',
  },
  {
    customer: { customerName: 'Kuya Boyet Santos', phone: '0922 555 0222' },
    group: { name: 'Ducks' },
    goods: [['Duck', 5]],
    until: 'cancelled',
  },
  {
    customer: { customerName: 'Jun-jun Dela Cruz', phone: '0920 555 0789' },
    group: { name: 'Fighting cocks' },
    goods: [['Broiler', 3]],
    until: 'draft',
  },
];

/**
 * Builds the draft step by step, each edit returning a new draft that replaces the last. The
 * customer is found or created in the store, but the quotation itself is not saved here; that is
 * left to the caller.
 */
async function write(
  branch: BranchScope,
  { customer, group, terms, goods, service, twin }: Offer,
): Promise<PlenboQuotation> {
  const { id: customerId } = await customerService.findOrCreateCustomer({ ...branch, ...customer });
  const { preparedBy } = await paperIdentity();
  let draft = plenboQuotationRepository.newDraft(branch, { customerId, preparedBy });
  // The offer's terms are laid over those of the new draft, so terms it doesn't name keep their
  // defaults. The groups are replaced by a single one, which the code below reads as groups[0].
  draft = { ...draft, terms: { ...draft.terms, ...terms }, groups: [newGroup([], group)] };
  for (const [query, quantity] of goods) {
    const { records } = await searchPosCatalogShell({ ...branch, vertical: 'duvozoz', query }, { limit: 1 });
    const [product] = records;
    // A query without a match drops that line and the quotation goes on with the rest.
    if (!product) continue;
    draft = addLine(draft, undefined, catalogLine(product));
    // The id of the new line isn't returned by addLine, so it is read back as the last line of the
    // first group. This relies on addLine putting the line at the end of that group.
    draft = setWholeQuantity(draft, draft.groups[0]?.lines.at(-1)?.id ?? '', quantity);
  }
  if (service) draft = addLine(draft, undefined, serviceFeeLine(...service));
  // Both are needed for a second group; otherwise the draft is complete with one.
  if (!service || !twin) return draft;
  const other = newGroup(draft.groups, twin);
  // The new group goes into the draft first, because the line is addressed to it by id. For the
  // pump with a twin, each group ends up with its own 650 fee, while the goods stay in the first.
  return addLine({ ...draft, groups: [...draft.groups, other] }, other.id, serviceFeeLine(...service));
}

/** A supplier's quotations, each at another stage, under the branch's own logo and signature. */
export async function offerOnPaper(branch: BranchScope): Promise<void> {
  // One record is enough to tell that the branch has quotations, and then neither the template nor
  // any offer is written.
  if ((await plenboQuotationRepository.searchQuotes({ ...branch, limit: 1 })).records.length > 0) return;
  const identity = await paperIdentity();
  // Starts from the template in force and replaces the fields named here, so other settings are
  // kept.
  await savePdfTemplate(identity, {
    ...(await resolveQuotationTemplate(identity)),
    logoFileRef: LOGO,
    logoPlacement: 'left',
    contact: '0917 555 0142',
    tin: '000-123-456-00000',
    address: 'Maharlika Highway, Brgy. Malasin, San Jose City, Nueva Ecija',
    signatories: [{ id: 'owner', name: 'Nena dela Peña', title: 'Proprietor', signatureFileRef: SIGNATURE }],
  });
  // OFFERS is copied first because reverse changes an array in place.
  for (const offer of [...OFFERS].reverse()) {
    const written = await write(branch, offer);
    if (offer.until === 'draft') await plenboQuotationRepository.saveDraft(written);
    else {
      // Everything but a draft is issued. An offer with until 'paper' matches none of the
      // conditions below and stops here.
      const { draft } = await issueQuotation({ draft: written, identity });
      if (offer.until === 'sent') await plenboLifecycleRepository.markSent(draft, 'secure_link');
      if (offer.until === 'revised') {
        // The quotation is issued a second time from the draft that beginRevision returns. It is
        // passed as before too, since nothing is edited in between.
        const revising = await plenboLifecycleRepository.beginRevision(draft, 'She brings the hose herself');
        await issueQuotation({ draft: revising, before: revising, identity });
      }
      if (offer.until === 'declined') {
        const said = { name: 'Manuel Tolentino', method: 'secure_link', notes: 'Cheaper in Cabanatuan' };
        // The refusal is recorded as a change to the order itself. The answer has to name the
        // issue it replies to, so the callback takes the id of the first one from the order it is
        // handed.
        await changeOrder({ ...branch, orderId: draft.id, createdBy: 'cloud' }, ({ issues = [] }) => ({
          answers: [{ of: issues[0]?.id ?? '', kind: 'rejected', ...said }],
        }));
      }
      if (offer.until === 'cancelled') await plenboLifecycleRepository.cancel(draft, 'The ducks were sold');
      // A working offer must be accepted as well, so it takes this step before the next one.
      if (offer.until === 'accepted' || offer.until === 'working') {
        await plenboLifecycleRepository.acceptInternal({
          draft,
          method: 'tablet_signature',
          signature: SIGNATURE,
          acceptedName: offer.customer.customerName,
        });
      }
      if (offer.until === 'working') {
        // Conversion yields the job order that is then moved, so the two calls can't be swapped.
        // The working offer has by now been issued, accepted, converted and started.
        const { jobOrder } = await plenboLifecycleRepository.convertToJobOrder({ draft, scope: 'full' });
        await plenboLifecycleRepository.moveJobOrder(jobOrder, 'in_progress');
      }
    }
  }
}
