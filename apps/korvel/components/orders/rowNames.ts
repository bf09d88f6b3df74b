import { type OrderRow, WALK_IN } from '@/apps/korvel/services/orders/rows/orderRow';

const HAS_NUMBER = /^\d+$/;

const tableOf = ({ tableLabel = '' }: Pick<OrderRow, 'tableLabel'>) =>
  tableLabel.replace(/^(table|mesa)\s+/i, '');

/** Answers what staff call an order: the table first, then whoever it is for. */
export function nameOf(
  { tableLabel, customer, type, number }: Pick<OrderRow, 'tableLabel' | 'customer' | 'type' | 'number'>,
  say: (text: string) => string,
): string {
  if (tableLabel && type === 'dine_in') {
    // "Table 12" and "Mesa 12" are the same one, whoever typed it.
    const table = tableOf({ tableLabel });
    return HAS_NUMBER.test(table) ? `${say('Table')} ${table}` : tableLabel;
  }
  const [, called] = /^ORD-0*(\d+)-\d{4}$/.exec(number) ?? [];
  return customer === WALK_IN ? (called ? `#${called}` : say(customer)) : customer;
}

/** Names an order where there is room for a number alone. */
export const shortNameOf = (row: OrderRow, say: (text: string) => string): string =>
  (row.type === 'dine_in' && tableOf(row)) || nameOf(row, say);

/** Tables in the order of their numbers, then whoever takes it out, by name: each keeps its place. */
export const inPlace = (a: OrderRow, b: OrderRow): number =>
  Number(b.type === 'dine_in') - Number(a.type === 'dine_in') ||
  Number(!a.tableLabel) - Number(!b.tableLabel) ||
  tableOf(a).localeCompare(tableOf(b), undefined, { numeric: true }) ||
  a.customer.localeCompare(b.customer) ||
  a.occurredAt.localeCompare(b.occurredAt);
