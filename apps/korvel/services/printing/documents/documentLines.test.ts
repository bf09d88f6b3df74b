import { documentIdentity, documentTextField } from './documentFields';
import { documentLines } from './documentLines';
import { paperPage, stepsHtml } from './paperPage';
import { paperTable, sumsTable } from './paperTable';

const columns = [
  { title: '#', cell: (_row: Share, place: number) => place + 1 },
  {
    title: 'Item',
    isOfGroup: true,
    cell: ({ item }: Share) => ({ html: `<b>${item}</b><small>cut</small>` }),
  },
  { title: 'For', cell: ({ customer }: Share) => customer },
  { title: 'Amount', align: 'right', cell: ({ amount }: Share) => `₱${amount}`, total: '₱30' },
  { title: 'Remarks', cell: ({ remarks = '' }: Share) => remarks },
] as const;
interface Share {
  item: string;
  customer: string;
  amount: number;
  remarks?: string;
}

test('whoever has no page before them reads every line of a document, each figure with its name', () => {
  const html = paperPage({
    title: 'Slip',
    date: 'Dec 24',
    from: { businessName: 'Peña &amp; Co' },
    attributes: documentIdentity('b1', 'main', 'slip', '1'),
    content: `<i aria-hidden="true">PC</i><div class="sum">Balance<strong data-value>₱30</strong></div>
<dl><dt>No.:</dt><dd>${documentTextField('number', '7 <b>', 'Number')}</dd><dt>Term:</dt><dd></dd><dt>Payment</dt><dd>Half now\nHalf later</dd></dl>
${stepsHtml([['Cash sales', '₱20']])}
${paperTable(
  columns,
  [
    { item: 'Roof', customer: 'Ana', amount: 10 },
    { item: 'Roof', customer: 'Ben', amount: 20, remarks: 'late' },
  ],
  { groupOf: ({ item }) => item, totalLabel: 'Total' },
)}
${sumsTable([{ label: 'VAT', amount: { html: 'PHP&nbsp;2' } }])}`,
  });
  expect(
    documentLines(html).map(({ title, value, details }) => [title, value, ...details].filter(Boolean)),
  ).toEqual([
    ['Peña &amp; Co'],
    ['Slip'],
    ['Dec 24'],
    ['Balance', '₱30'],
    ['No.:', '7 <b>'],
    ['Payment', 'Half now', 'Half later'],
    ['Cash sales', '₱20'],
    ['Roof', 'Amount ₱10', 'cut', 'For Ana'],
    ['Roof', 'Amount ₱20', 'cut', 'For Ben · Remarks late'],
    ['Total', 'Amount ₱30'],
    ['VAT', 'PHP 2'],
    ['Slip · Dec 24'],
  ]);
});
