import { readRows, type Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { dayAfter } from '@/platform/values/businessDate';

/** Business days, "YYYY-MM-DD", both included. */
export interface Period {
  from: string;
  until: string;
}

/** Sums in pesos and units, as people read them. */
export interface Sum {
  count: number;
  amount: number;
  quantity: number;
  cost: number;
}

export interface PartSum extends Sum {
  part: string;
}

export interface DaySum extends PartSum {
  day: string;
}

const numberOf = (day: string) => Number(day.replaceAll('-', ''));
const dayOf = (span: number) => String(span).replace(/^(\d{4})(\d\d)(\d\d)$/, '$1-$2-$3');

function* daysOf({ from, until }: Period): Generator<string> {
  for (let at = Date.parse(from); at <= Date.parse(until); at += 24 * 60 * 60 * 1000) {
    yield new Date(at).toISOString().slice(0, 10);
  }
}

const lastOfMonth = (month: string) =>
  new Date(Date.UTC(Number(month.slice(0, 4)), Number(month.slice(5)), 0)).toISOString().slice(0, 10);

/** Whole months, and the days at both ends. */
function spansOf({ from, until }: Period): number[] {
  const spans: number[] = [];
  for (let day = from; Date.parse(day) <= Date.parse(until); ) {
    const month = day.slice(0, 7);
    const isWhole = day.endsWith('-01') && lastOfMonth(month) <= until;
    spans.push(numberOf(isWhole ? month : day));
    day = dayAfter(isWhole ? lastOfMonth(month) : day, 1);
  }
  return spans;
}

const placeOf = ({ businessId, branchId }: BranchScope) => `${businessId} ${branchId}`;
const PLACE = '(SELECT id FROM figure_texts WHERE text = ?)';

const MONTHS = `FROM figures WHERE place = ${PLACE} AND span < 1000000`;

/** An open end is the first or last month in which there was anything. */
async function closed(
  branch: BranchScope,
  { from, until }: Partial<Period>,
  together?: Together,
): Promise<Period> {
  if (from && until) return { from, until };
  const [{ first, last } = { first: null, last: null }] = await readRows<
    Record<'first' | 'last', number | null>
  >(
    // Each end is asked for by itself: asked for both at once, SQLite reads all that lies between.
    `SELECT (SELECT min(span) ${MONTHS}) AS first, (SELECT max(span) ${MONTHS}) AS last`,
    [placeOf(branch), placeOf(branch)],
    together,
  );
  const monthOf = (span: number | null) => String(span ?? 197001).replace(/^(\d{4})/, '$1-');
  return { from: from ?? `${monthOf(first)}-01`, until: until ?? lastOfMonth(monthOf(last)) };
}

type StoredSum = Sum & { part: string; span: number };

const toSum = ({ count, amount, quantity, cost }: StoredSum): Sum => ({
  count,
  amount: amount / 100,
  quantity: quantity / 10_000,
  cost: cost / 100,
});

const SUMS = `sum(f.count) AS count, sum(f.amount) AS amount, sum(f.quantity) AS quantity, sum(f.cost) AS cost`;
const ANYTHING = 'HAVING (sum(f.count), sum(f.amount), sum(f.quantity), sum(f.cost)) <> (0, 0, 0, 0)';

/** "paid:" stands for all whose names begin like that. */
function textsOf(parts: readonly string[]) {
  const conditions = parts.map((part) => (part.endsWith(':') ? 't.text BETWEEN ? AND ?' : 't.text = ?'));
  const params = parts.flatMap((part) => (part.endsWith(':') ? [part, `${part}\u{10ffff}`] : [part]));
  return { condition: `(${conditions.join(' OR ')})`, params };
}

async function read(
  branch: BranchScope,
  spans: readonly number[],
  parts: readonly string[],
  group: string,
  together?: Together,
): Promise<StoredSum[]> {
  if (spans.length === 0 || parts.length === 0) return [];
  const { condition, params } = textsOf(parts);
  return readRows(
    `SELECT t.text AS part, f.span, ${SUMS}
     FROM figure_texts t CROSS JOIN json_each(?) s CROSS JOIN figures f
       ON f.place = ${PLACE} AND f.span = s.value AND f.part = t.id
     WHERE ${condition} GROUP BY ${group} ${ANYTHING}`,
    [JSON.stringify(spans), placeOf(branch), ...params],
    together,
  );
}

/** Whether all that the device holds is in the sums: an update may count something anew, which takes a while. */
export async function areFiguresWhole(): Promise<boolean> {
  const [left] = await readRows('SELECT 1 FROM figures_to_count LIMIT 1', []);
  return left === undefined;
}

/** Adds up these parts in the period. One that nothing was added to is missing. */
export async function sumsOf(
  branch: BranchScope,
  period: Partial<Period>,
  parts: readonly string[],
  together?: Together,
): Promise<Map<string, Sum>> {
  const spans = spansOf(await closed(branch, period, together));
  // By a plain `t.id` SQLite would go through all texts in that order, and thousands of them name what was sold.
  const rows = await read(branch, spans, parts, '+t.id', together);
  return new Map(rows.map((row) => [row.part, toSum(row)]));
}

/** The same for each day on which there was anything, in their order. */
export async function dailySumsOf(
  branch: BranchScope,
  period: Period,
  parts: readonly string[],
): Promise<DaySum[]> {
  const rows = await read(branch, [...daysOf(period)].map(numberOf), parts, 'f.span, t.id');
  return rows
    .map((row) => ({ part: row.part, day: dayOf(row.span), ...toSum(row) }))
    .sort((a, b) => a.day.localeCompare(b.day) || a.part.localeCompare(b.part));
}

/** A family may have thousands of parts, such as what was ever sold: only those of the period are looked at. */
const OF_FAMILY = `SELECT t.text AS part, ${SUMS}
  FROM json_each(?) s CROSS JOIN figures f ON f.place = ${PLACE} AND f.span = s.value
    CROSS JOIN figure_texts t ON t.id = f.part
  WHERE t.text BETWEEN ? AND ? GROUP BY f.part ${ANYTHING}`;
const paramsOfFamily = (branch: BranchScope, period: Period, family: string) => [
  JSON.stringify(spansOf(period)),
  placeOf(branch),
  family,
  `${family}\u{10ffff}`,
];

/** The largest of such a family: what a shop has sold most of, say. */
export async function largestOf(
  branch: BranchScope,
  period: Period,
  family: string,
  { by = 'amount', limit = 100 }: { by?: keyof Sum; limit?: number } = {},
): Promise<PartSum[]> {
  const rows = await readRows<StoredSum>(`${OF_FAMILY} ORDER BY sum(f.${by}) DESC, t.text LIMIT ?`, [
    ...paramsOfFamily(branch, period, family),
    limit,
  ]);
  return rows.map((row) => ({ part: row.part.slice(family.length), ...toSum(row) }));
}

const LARGEST = 100;

/** The largest of such a family by money and by number, and what all of it comes to: in one look. */
export async function familyOf(
  branch: BranchScope,
  period: Period,
  family: string,
): Promise<{ all?: Sum; largest: PartSum[] }> {
  const largestBy = (sum: keyof Sum) =>
    `SELECT * FROM (SELECT * FROM parts ORDER BY ${sum} DESC, part LIMIT ${LARGEST})`;
  const rows = await readRows<StoredSum>(
    `WITH parts AS MATERIALIZED (${OF_FAMILY})
     ${largestBy('amount')} UNION ${largestBy('quantity')}
     UNION ALL SELECT '', total(count), total(amount), total(quantity), total(cost) FROM parts
     ORDER BY amount DESC, part`,
    paramsOfFamily(branch, period, family),
  );
  const all = rows.find(({ part }) => part === '');
  const largest = rows.flatMap((row) =>
    row === all ? [] : { part: row.part.slice(family.length), ...toSum(row) },
  );
  return { all: all && largest.length > 0 ? toSum(all) : undefined, largest };
}
