import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import { USUAL_TERMS } from '@/apps/korvel/offline/orders/quotations/termsOnPaper';
import {
  documentTemplates,
  newestTemplate,
  type PlenboQuotationTemplate,
} from '@/apps/korvel/offline/printing/paperRecords';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { transformImage } from '@/platform/paper/images';
import { newUuid } from '@/platform/values/newUuid';

/** Whose paper it is, where its branch has said nothing else. */
export interface PaperIdentity extends BranchScope {
  businessName: string;
  branchName: string;
  branchAddress?: string;
  /** The name under which it is signed. */
  preparedBy: string;
}

export interface TemplateColors {
  primaryColor: string;
  accentColor: string;
}

/** Offered for a branch's papers. */
export const PLENBO_PDF_TEMPLATE_PALETTES = [
  { id: 'duvozoz_green', label: 'Duvozoz Green', primaryColor: '#164B3F', accentColor: '#55C98A' },
  { id: 'ocean_teal', label: 'Ocean Teal', primaryColor: '#075E63', accentColor: '#5EDBD4' },
  { id: 'classic_navy', label: 'Classic Navy', primaryColor: '#173B63', accentColor: '#79B8FF' },
  { id: 'royal_purple', label: 'Royal Purple', primaryColor: '#51357A', accentColor: '#C5A3FF' },
  { id: 'warm_amber', label: 'Warm Amber', primaryColor: '#7A4812', accentColor: '#F4BF55' },
  { id: 'berry_red', label: 'Berry Red', primaryColor: '#76263C', accentColor: '#F19AB0' },
] as const;

/** A colour, or the fallback: another text could end the attribute that it stands in. */
const safePdfTemplateColor = (value: string | undefined, fallback: string): string =>
  /^#[0-9a-f]{6}$/i.test(value ?? '') ? (value as string).toUpperCase() : fallback;

export const pdfTemplateColors = (template: Partial<TemplateColors> = {}): TemplateColors => ({
  primaryColor: safePdfTemplateColor(template.primaryColor, '#164B3F'),
  accentColor: safePdfTemplateColor(template.accentColor, '#55C98A'),
});

const FIELDS = ['legalName', 'tradeName', 'address', 'contact', 'email', 'tin', 'businessPermit'] as const;

export const createPlenboFallbackQuotationTemplate = ({
  businessId,
  branchId,
  businessName,
  branchAddress,
}: PaperIdentity): PlenboQuotationTemplate => ({
  id: `branch:${branchId}:quotation:fallback`,
  businessId,
  branchId,
  versionNumber: 1,
  legalName: businessName,
  tradeName: businessName,
  address: branchAddress,
  primaryColor: '#164b3f',
  accentColor: '#55c98a',
  documentTitle: 'QUOTATION',
  introductoryNote:
    'Dear Ma’am/Sir,\n\nFor your reference, kindly see the details below regarding the parts and services performed on your equipment.',
  ...USUAL_TERMS,
  footer: 'Thank you for your business.',
  logoPlacement: 'right',
  logoSize: 'medium',
  logoVisible: true,
  fieldVisibility: Object.fromEntries(FIELDS.map((field) => [field, true])),
  signatories: [],
  signaturePlacement: 'left',
  createdAt: '',
  updatedAt: '',
});

export const isFallback = ({ createdAt }: PlenboQuotationTemplate): boolean => !createdAt;

/** The branch's newest; without one, the built-in. */
export async function resolveQuotationTemplate(
  identity: PaperIdentity,
  together?: Together,
): Promise<PlenboQuotationTemplate> {
  return (await newestTemplate(identity, together)) ?? createPlenboFallbackQuotationTemplate(identity);
}

/** A picked logo or signature as a template takes it: sharp on paper, and small enough to go to every device. */
export const templatePicture = async (uri: string, kind: 'logo' | 'signature'): Promise<string> =>
  (
    await transformImage(uri, {
      resize: kind === 'logo' ? { height: 200 } : { width: 460 },
      format: 'png',
      embed: true,
    })
  ).uri;

/** Pictures stand in the record itself: a template that names a file of this tablet would print without them elsewhere. */
const MOST_PICTURES = 400_000;

/** A new version. Papers that were made before keep theirs. */
export async function savePdfTemplate(
  identity: PaperIdentity,
  edited: PlenboQuotationTemplate,
): Promise<PlenboQuotationTemplate> {
  const { userId } = await requireRight(quotationRights.manage);
  const current = await resolveQuotationTemplate(identity);
  const { sittingId: _, ...content } = edited;
  const template: PlenboQuotationTemplate = {
    ...content,
    ...pdfTemplateColors(edited),
    id: newUuid(),
    businessId: identity.businessId,
    branchId: identity.branchId,
    versionNumber: isFallback(current) ? 1 : current.versionNumber + 1,
    createdAt: new Date().toISOString(),
    updatedAt: '',
    createdBy: userId,
  };
  const pictures = [template.logoFileRef, template.signatureFileRef].concat(
    template.signatories?.map(({ signatureFileRef }) => signatureFileRef) ?? [],
  );
  const isTooLarge = pictures.reduce((sum, picture = '') => sum + picture.length, 0) > MOST_PICTURES;
  if (isTooLarge || pictures.some((picture) => picture && !picture.startsWith('data:image/'))) {
    throw new UserActionError('Choose smaller pictures for the logo and the signatures.');
  }
  const [saved = template] = await documentTemplates.save([template]);
  return saved;
}

export const savePdfTemplateColors = async (
  identity: PaperIdentity,
  colors: TemplateColors,
): Promise<PlenboQuotationTemplate> =>
  savePdfTemplate(identity, { ...(await resolveQuotationTemplate(identity)), ...colors });
