import { normalizePaymentBreakdown, parseBranchSummary } from './branchSummary';
import { concernsBranch } from './monitorChannel';

test('payment methods of any spelling land in their bucket and add up', () => {
  const found = { ' GCash ': 100, gcash: '50', Cheque: 20, Credit: 5, voucher: 7, Other: 3, maya: 'n/a' };
  expect(normalizePaymentBreakdown(found)).toEqual({ gcash: 150, check: 20, utang: 5, others: 10 });
  expect(normalizePaymentBreakdown([1, 2])).toEqual({});
});

test('a summary is read in either spelling; refunds and voids add up where the cloud does not say', () => {
  expect(parseBranchSummary({ net_sales: 900, refundTotal: 50, void_total: 20 }, 3)).toMatchObject({
    netSales: 900,
    grossSales: 0,
    refundVoidTotal: 70,
    unreadNotificationCount: 3,
  });
});

test.each([
  [{ branch_id: 'here' }, true],
  [{ branch_id: 'there' }, false],
  [{ source_branch_id: 'there', target_branch_id: 'here' }, true],
  [{ source_branch_id: 'there', target_branch_id: 'elsewhere' }, false],
  [{}, true],
])('a changed row %j concerns this branch: %s', (row, concerned) => {
  expect(concernsBranch(row, 'here')).toBe(concerned);
});
