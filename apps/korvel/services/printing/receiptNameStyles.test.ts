import { buildBluetoothReceiptText } from './receiptText';

const sale = {
  id: 's',
  transactionNumber: 'TX-1',
  receiptNumber: 'RCP-1',
  businessId: 'b',
  branchId: 'm',
  items: [],
  payments: [],
  subtotal: 0,
  discountTotal: 0,
  serviceChargeTotal: 0,
  taxTotal: 0,
  total: 0,
  status: 'completed',
  createdAt: '2026-06-20T02:00:00.000Z',
  updatedAt: '',
} as never;

const headOf = (thermalHeader: string | undefined, businessName: string) =>
  buildBluetoothReceiptText(sale, '58mm', { businessId: 'b', businessName, thermalHeader } as never)
    .split('\n')
    .map((line) => line.replace(/<[^>]+>/g, '').trim())
    .slice(0, 4);

test.each([
  [undefined, 'Nena', ['Nena']],
  ['Nena Store', 'Nena', ['Nena']],
  ['box', 'Nena', ['+------+', '| Nena |', '+------+']],
  ['stars', 'Nena', ['**********', '** Nena **', '**********']],
  ['dashes', 'Nena', ['--------', 'Nena', '--------']],
  ['equals', 'Nena', ['========', 'Nena', '========']],
  // In letters of double width, sixteen fit.
  ['box', 'Aling Nena Store', ['+------------+', '| Aling Nena |', '|   Store    |', '+------------+']],
  ['dashes', 'Tindahan Nena', ['-'.repeat(16), 'Tindahan Nena', '-'.repeat(16)]],
])('prints the name above a receipt as %s: %s', (style, name, rows) => {
  expect(headOf(style, name).slice(0, rows.length)).toEqual(rows);
});
