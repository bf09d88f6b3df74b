import { exportHtmlPdf } from '@/apps/korvel/services/printing/tableExports';
import { statementColumns } from '@/apps/korvel/services/reports/statements/statementRows';
import { testPrint } from '@/platform/testing/print';
import { testShare } from '@/platform/testing/share';
import { loadDocumentEdits, saveDocumentEdits } from './documentEdits';
import { documentIdentity, documentPlace, documentStorageKey, documentTextField } from './documentFields';
import { paperTable } from './paperTable';
import { printableHtml } from './printableHtml';
import { shareGeneratedFile } from './shareGeneratedFile';

const document = (identity: string) =>
  `<html><head></head><body class="x" ${identity}>${documentTextField('customerName', 'Peña & Co', 'Customer')}, $1${documentTextField('notes', '', 'Notes')}</body></html>`;

test('what was corrected in a document stands in its file, and only in that document', async () => {
  const html = document(documentIdentity('b1', 'main', 'po', 'PO:7'));
  await saveDocumentEdits(html, { customerName: '<Ana> "$&"', gone: 'x' });
  expect(await loadDocumentEdits(html)).toEqual({ customerName: '<Ana> "$&"' });
  await exportHtmlPdf('PO 7', html);
  expect(testPrint.files()[0]).toContain('>&lt;Ana&gt; &quot;$&amp;&quot;</span>, $1<span');
  expect(await loadDocumentEdits(document(documentIdentity('b1', 'main', 'po', 'PO:8')))).toEqual({});
});

test.each([
  [documentIdentity('b1', 'main', 'po', '7'), { businessId: 'b1', branchId: 'main' }],
  ['data-document-storage-key="inventory-slip:b1:main:Slip 7"', { businessId: 'b1', branchId: 'main' }],
  ['data-document-storage-key="inventory-report:morning"', undefined],
  ['', undefined],
])('the document with %s belongs to its branch', (identity, place) => {
  expect(documentPlace(document(identity))).toEqual(place);
  expect(documentStorageKey(document(identity)) === null).toBe(identity === '');
});

test('both copies of a sheet hold the whole document', () => {
  const twice = printableHtml(document(''));
  expect(twice.match(/Peña &amp; Co<\/span>, \$1/g)).toHaveLength(2);
  expect(twice.match(/<body/g)).toHaveLength(1);
});

test('a file that is gone is not shared', async () => {
  const file = { fileName: 'QR ni Ana', mimeType: 'image/png', title: 'Share' } as const;
  await expect(shareGeneratedFile(file)).rejects.toThrow('Generate the document file');
  await expect(shareGeneratedFile({ ...file, uri: 'file:///cache/x.png' })).rejects.toThrow('no longer');
  await shareGeneratedFile({ ...file, uri: 'data:image/png;base64,AAAA' });
  expect(testShare.shared()).toMatchObject([{ uri: 'file:///cache/QR-ni-Ana.png' }]);
});

const row = {
  date: '2026-12-01',
  number: 'OR-1',
  description: '<b>',
  total: 250,
  paid: 0,
  balance: 250,
  due: '',
};
test.each([
  [{ balance: 0.005, paid: 100, due: 'Dec 24' }, 'paid">Paid<', '<td>—</td></tr>'],
  [{ paid: 0.01 }, 'partially-paid">Partially Paid<', '<td>—</td></tr>'],
  [{ due: 'Dec 24' }, 'unpaid">Unpaid<', '<td>Dec 24</td></tr>'],
])('%j is %s', (change, status, due) => {
  const rows = [{ ...row, ...change }];
  const html = paperTable(statementColumns(rows), rows);
  expect(html).toContain(`class="status ${status}`);
  expect(html).toContain(due);
  expect(html).toContain('&lt;b&gt;');
});

test('each sum stands under its own column, whatever column comes before it', () => {
  const name = { title: 'Item', cell: (row: readonly number[]) => `<${row[0]}>` };
  const paid = { title: 'Paid', cell: (row: readonly number[]) => row[1] ?? '', total: 30 };
  const more = { title: 'Note', cell: () => '' };
  const owed = { title: 'Owed', cell: () => ({ html: '<b>0</b>' }), total: 0 };
  const tableOf = (...columns: Parameters<typeof paperTable<readonly number[]>>[0]) =>
    paperTable(columns, [[1, 30]], { totalLabel: 'Total' });
  const end = '<td>30</td><td></td><td>0</td></tr></tbody></table>';
  expect(tableOf(name, paid, more, owed)).toContain(`<td>Total</td>${end}`);
  expect(tableOf(name, more, paid, more, owed)).toContain(`<td colspan="2">Total</td>${end}`);
  expect(tableOf(name, paid)).toContain('<td>&lt;1&gt;</td><td>30</td>');
});

test('what rows share is said once beside them all, and a note takes the columns behind it', () => {
  const rows = [
    { of: 'roof', who: 'Nena' },
    { of: 'roof', who: 'Ben' },
    { of: 'nail', who: 'note' },
  ];
  type Row = (typeof rows)[number];
  const html = paperTable(
    [
      { title: 'Goods', isOfGroup: true, cell: ({ of }: Row) => of },
      { title: 'For', isWide: ({ who }) => who === 'note', cell: ({ who }) => who },
      { title: 'Place', cell: (_row, place) => place },
    ],
    rows,
    { groupOf: ({ of }) => of },
  );
  expect(html.split('<tbody>').slice(1)).toEqual([
    '<tr><td rowspan="2">roof</td><td>Nena</td><td>0</td></tr><tr><td>Ben</td><td>1</td></tr></tbody>',
    '<tr><td>nail</td><td colspan="2">note</td></tr></tbody></table>',
  ]);
});
