import type { PlenboQuotationTemplate, TemplateField } from '@/apps/korvel/offline/printing/paperRecords';

export const IDENTITY: ReadonlyArray<{ field: TemplateField; label: string; isLong?: true }> = [
  { field: 'legalName', label: 'Legal name' },
  { field: 'tradeName', label: 'Trade name' },
  { field: 'address', label: 'Address', isLong: true },
  { field: 'contact', label: 'Phone' },
  { field: 'email', label: 'Email' },
  { field: 'tin', label: 'TIN' },
  { field: 'businessPermit', label: 'Business permit' },
];

export const SIDES = [
  { key: 'left', label: 'Left' },
  { key: 'right', label: 'Right' },
];

export const WORDING = [
  { field: 'documentTitle', label: 'Title of the quotation' },
  { field: 'introductoryNote', label: 'Greeting', isLong: true },
  { field: 'defaultTerms', label: 'Terms where a quotation has none', isLong: true },
  { field: 'paymentInstructions', label: 'How to pay', isLong: true },
  { field: 'footer', label: 'Last line', isLong: true },
] as const;

/**
 * Completes a template with every field that the form shows. Templates of earlier versions name one
 * signatory, or none.
 */
export function normalizeTemplate(template: PlenboQuotationTemplate): PlenboQuotationTemplate {
  const {
    signatories = [],
    signatoryName,
    signatoryTitle,
    signatureFileRef,
    fieldVisibility = {},
  } = template;
  const earlier =
    signatoryName || signatureFileRef
      ? [
          {
            id: 'primary',
            name: signatoryName || 'Authorized signatory',
            title: signatoryTitle,
            signatureFileRef,
          },
        ]
      : [];
  return {
    ...template,
    logoSize: template.logoSize ?? 'medium',
    logoVisible: template.logoVisible !== false,
    fieldVisibility: Object.fromEntries(
      IDENTITY.map(({ field }) => [field, fieldVisibility[field] !== false]),
    ),
    signatories: signatories.length > 0 ? signatories : earlier,
  };
}
