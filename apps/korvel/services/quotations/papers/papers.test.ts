import { termsOnPaper, usualEnd } from '@/apps/korvel/offline/orders/quotations/termsOnPaper';
import { createPlenboPdfFile } from './paperFile';
import { plenboDocumentFilename } from './plenboDocumentFilename';

jest.mock('@/platform/paper/print', () => ({
  htmlToPdf: async (html: string) => `data:application/pdf,${html}`,
}));

const green = { businessName: 'Green Valley Agri-Vet Supply', documentType: 'Quotation', date: '2025-03-04' };

test.each([
  [{ ...green, uniqueCode: 'QNL-Q-2025-0042', revision: 2 }, 'QTN-250304-GVAV-0042-R2.pdf'],
  [{ ...green, uniqueCode: 'SOA-7', documentType: 'Billing-Statement' }, 'SOA-250304-GVAV-0007.pdf'],
  [
    { ...green, uniqueCode: 'abc', documentType: 'Sales-Receipt', businessName: ' ' },
    'SALE-250304-BIZ-ABC.pdf',
  ],
])('a file of %j is called %s', (paper, name) => {
  expect(plenboDocumentFilename(paper)).toBe(name);
});

test("no customer's quotation takes the place of another's, though both files have one name", async () => {
  const paperOf = (id: string) => ({
    id,
    businessId: 'b',
    branchId: 'm',
    filename: 'QTN-250304-GVAV-0042.pdf',
    createdAt: '',
    createdBy: 'rosa',
  });
  const [ana, ben] = [
    await createPlenboPdfFile(paperOf('for-ana'), async () => 'ana'),
    await createPlenboPdfFile(paperOf('for-ben'), async () => 'ben'),
  ];
  expect(ana).toMatch(/for-ana\/QTN-250304-GVAV-0042\.pdf$/);
  expect(ben).not.toBe(ana);
  // A paper that is there is not made anew.
  expect(
    await createPlenboPdfFile(paperOf('for-ana'), () => Promise.reject(new Error('Printed again'))),
  ).toBe(ana);
});

test.each([
  ['50% down', 'Payment', '50% down'],
  ['Payment: 50% down', 'Payment', '50% down'],
  ['50% down payment: on the day', 'Payment', '50% down payment: on the day'],
])('the payment "%s" is named once', (paymentTerms, name, text) => {
  expect(termsOnPaper({ terms: { paymentTerms }, taxMode: 'non_vat' }, {})).toEqual([[name, text]]);
});

test("a customer agrees to the branch's usual terms where the quotation has none, and is told nothing wrong of its VAT", () => {
  const terms = { paymentTerms: '50% down' };
  expect(termsOnPaper({ terms, taxMode: 'non_vat' }, { defaultTerms: 'Cash only' })).toEqual([
    ['Payment', '50% down'],
  ]);
  for (const [taxMode, begins] of [
    ['vat_inclusive', /^VALIDITY: 30 days/],
    ['non_vat', /^VALIDITY: 30 days/],
    ['vat_exclusive', /^PRICE: VAT exclusive/],
  ] as const) {
    const usual = termsOnPaper({ terms: {}, taxMode }, null);
    expect(usual.map(([label]) => label)).toEqual(['', '']);
    expect(usual[0]?.[1]).toMatch(begins);
  }
  const gcash = { defaultTerms: '', paymentInstructions: 'GCash 0917 000 0000' };
  expect(termsOnPaper({ terms: {}, taxMode: 'non_vat' }, gcash)).toEqual([['Pay to', 'GCash 0917 000 0000']]);
  const until = { validUntil: usualEnd('2026-12-05') };
  expect(termsOnPaper({ terms: until, taxMode: 'non_vat' }, null)[0]?.[1]).toMatch('Until January 4, 2027');
  expect(usualEnd('2026-12-05', { defaultTerms: 'Cash only' })).toBeUndefined();
});
