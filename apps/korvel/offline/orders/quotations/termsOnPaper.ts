import { dayAfter } from '@/platform/values/businessDate';
import { longDayText } from '@/platform/values/timeTexts';
import type { PlenboQuotation } from './quotation';

const USUAL_VALIDITY = 'VALIDITY: 30 days from the quotation date';

/** The terms of a branch that has written none of its own. */
export const USUAL_TERMS = {
  defaultTerms: [
    'PRICE: VAT exclusive',
    USUAL_VALIDITY,
    'AVAILABILITY: Upon job completion',
    'DELIVERY: Upon job completion',
    'PAYMENT: As per agreed terms.',
  ].join('\n'),
  paymentInstructions: 'Please refer to the quotation number when making payment.',
};

/** How an account is paid: it has a number of its own, and the usual sentence names that of a quotation. */
export const payingAccounts = ({ paymentInstructions }: Partial<typeof USUAL_TERMS>): string | undefined =>
  paymentInstructions === USUAL_TERMS.paymentInstructions ? undefined : paymentInstructions;

/** How long the usual terms promise the prices. A branch that has written its own says there what holds. */
export const usualEnd = (
  quotationDate: string,
  { defaultTerms }: Partial<typeof USUAL_TERMS> = USUAL_TERMS,
): string | undefined => (defaultTerms?.includes(USUAL_VALIDITY) ? dayAfter(quotationDate, 30) : undefined);

const OWN_NAME =
  /^((?:payment|completion|availability|delivery|warranty)(?: (?:and|terms|schedule|completion|availability|delivery))*):\s+/i;

/** The ready-made terms begin with a name of their own ("Payment: …"), as people write them, too: it takes the place of ours. */
export function namedTerm(name: string, text = ''): [name: string, text: string] {
  const [start = '', own = name] = OWN_NAME.exec(text) ?? [];
  return [own, text.slice(start.length)];
}

/** What the customer agrees to, the same on paper, in the picture and behind the link: a label, where it has one, and its text. */
export function termsOnPaper(
  { terms, taxMode }: Pick<PlenboQuotation, 'terms' | 'taxMode'>,
  template: Partial<typeof USUAL_TERMS> | null | undefined,
): Array<[label: string, text: string]> {
  const { defaultTerms = '', paymentInstructions = '' } = template ?? USUAL_TERMS;
  const own: Array<[string, string]> = [
    namedTerm('Payment', terms.paymentTerms),
    namedTerm('Completion', terms.completionSchedule),
    namedTerm('Warranty', terms.warrantyNotes),
    ['', terms.customerVisibleNotes ?? ''],
  ];
  // The built-in terms speak of prices without VAT.
  const usual = defaultTerms
    .split('\n')
    .filter((line) => taxMode === 'vat_exclusive' || !/VAT exclusive/i.test(line))
    .map((line) =>
      line === USUAL_VALIDITY && terms.validUntil ? `VALIDITY: Until ${longDayText(terms.validUntil)}` : line,
    )
    .join('\n');
  const said: typeof own = own.some(([, text]) => text.trim()) ? own : [['', usual]];
  const isUsual = paymentInstructions === USUAL_TERMS.paymentInstructions;
  return [...said, [isUsual ? '' : 'Pay to', paymentInstructions] as [string, string]].flatMap(
    ([label, text]) => (text.trim() ? [[label, text.trim()]] : []),
  );
}
