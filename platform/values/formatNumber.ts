/**
 * "1,250" or "2.75", with so many decimals at most. Not by the browser's own formats, as little as amounts are: see
 * `formatAmount`.
 */
export function formatNumber(value: number, decimals = 3): string {
  // The computer holds 1.005 a hair below the half. A barcode scanned into a quantity is whole, and so large that a hair shows.
  const raised = Number.isInteger(value) ? value : value * (1 + 2 ** -50);
  const [whole = '', rest = ''] = raised.toFixed(decimals).split('.');
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, ',');
  const digits = rest.replace(/0+$/, '');
  if (digits) return `${grouped}.${digits}`;
  return grouped === '-0' ? '0' : grouped;
}
