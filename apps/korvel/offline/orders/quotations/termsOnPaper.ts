import type { PlenboQuotation } from './quotation';

/** Of a branch that has written none of its own. */
export const USUAL_TERMS = {
  defaultTerms: [
    'PRICE: VAT exclusive',
    'VALIDITY: 30 days from the quotation date',
    'AVAILABILITY: Upon job completion',
    'DELIVERY: Upon job completion',
    'PAYMENT: As per agreed terms.',
  ].join('\n'),
  paymentInstructions: 'Please refer to the quotation number when making payment.',
};

/** What the customer agrees to, the same on paper, in the picture and behind the link: a label, where it has one, and its text. */
export function termsOnPaper(
  { terms, taxMode }: Pick<PlenboQuotation, 'terms' | 'taxMode'>,
  template: Partial<typeof USUAL_TERMS> | null | undefined,
): Array<[label: string, text: string]> {
  const { defaultTerms = '', paymentInstructions = '' } = template ?? USUAL_TERMS;
  const own: Array<[string, string]> = [
    ['Payment', terms.paymentTerms ?? ''],
    ['Completion', terms.completionSchedule ?? ''],
    ['Warranty', terms.warrantyNotes ?? ''],
    ['', terms.customerVisibleNotes ?? ''],
  ];
  // The built-in terms speak of prices without VAT.
  const usual = defaultTerms
    .split('\n')
    .filter((line) => taxMode !== 'vat_inclusive' || !/VAT exclusive/i.test(line))
    .join('\n');
  const said: typeof own = own.some(([, text]) => text.trim()) ? own : [['', usual]];
  return [...said, ['Pay to', paymentInstructions] as [string, string]].flatMap(([label, text]) =>
    text.trim() ? [[label, text.trim()]] : [],
  );
}
