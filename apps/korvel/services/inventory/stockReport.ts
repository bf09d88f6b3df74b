import { byExpiry } from '@/apps/korvel/offline/inventory/inventoryExpiry';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { keepMorningStock, morningStockSince } from '@/apps/korvel/offline/inventory/morningStockRecords';
import { isStockKnown, roundQuantity, unsortedQuantity } from '@/apps/korvel/offline/inventory/stockCounts';
import { levelsOf, stockedLots, stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import type { InventoryMovement, StockLevel } from '@/apps/korvel/offline/inventory/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type DocumentFieldEdits,
  documentIdentity,
  documentTextField,
  escapeDocumentText,
} from '@/apps/korvel/services/printing/documents/documentFields';
import { type PaperColumn, paperTable } from '@/apps/korvel/services/printing/documents/paperTable';
import { printedPage } from '@/apps/korvel/services/printing/documents/printedPage';
import type { TableColumn } from '@/apps/korvel/services/printing/exportTable';
import { philippineBusinessDate, startOfBusinessDay } from '@/platform/values/businessDate';
import { rowsToCsv } from '@/platform/values/csvText';
import { wholeTimeText } from '@/platform/values/timeTexts';
import { withinTime } from '@/platform/values/withinTime';
import { pullMovements } from './pullMovements';

export type ReportPeriod = 'AM' | 'PM';

/** An item, or what of it expires together. */
export interface StockReportLine {
  id: string;
  name: string;
  expiry: string;
  opening: number;
  delivered: number;
  /** Sold, used or lost since the morning. */
  movement: number;
  closing: number;
  unit: string;
  status: string;
}

export interface StockReport {
  period: ReportPeriod;
  day: string;
  madeAt: string;
  /** The same as its reader sees it. */
  madeText: string;
  branchName: string;
  lines: StockReportLine[];
  /** The goods of which there is none, and was none: whoever wants them on the sheet adds them. */
  others: StockReportLine[];
}

const ITEMS_OF_A_PAGE = 500;
const PATIENCE_MS = 8000;

const partOf = (item: string, lotId: string) => `${item}:${lotId}`;

const DELIVERED = "type IN ('purchase', 'transfer_in', 'initial_stock')";
/** Neither are counts and corrections: they say what there was all along. */
const GONE = "type NOT IN ('purchase', 'transfer_in', 'initial_stock', 'stock_count', 'adjustment')";

/** Answers how many of the unit of now an item's quantity of an earlier moment is, one of the unit of then. */
async function unitsSince(scope: BranchScope, since: string): Promise<(item: string, at: string) => number> {
  const changes = new Map<string, Array<{ createdAt: string; factor: number }>>();
  const counts = { where: "type = 'stock_count' AND created_at > ?", params: [since] };
  const placeOf = ({ createdAt, countedAt = createdAt }: InventoryMovement) => countedAt;
  const found = await stockMovements.find(scope, counts);
  // All of an item goes out in the old unit before it comes in again in the new one.
  const wentOut = new Map<string, number>();
  for (const movement of found.sort((a, b) => placeOf(a).localeCompare(placeOf(b)))) {
    const { createdAt, unitBefore, quantityDelta } = movement;
    const item = movement.variantId || movement.productId;
    const before = wentOut.get(item);
    // Where nothing says how many pieces a box has, there were as many as somebody has counted.
    const factor = movement.unitFactor ?? (unitBefore && before ? quantityDelta / before : undefined);
    if (factor) changes.set(item, [...(changes.get(item) ?? []), { createdAt, factor }]);
    wentOut.set(item, -quantityDelta);
  }
  return (item, at) =>
    (changes.get(item) ?? []).reduce(
      (units, { createdAt, factor }) => (createdAt > at ? units * factor : units),
      1,
    );
}

/**
 * Adds up what these movements have moved after that moment, by batch; what belongs to none stands under the
 * item alone.
 */
async function movedSince(
  scope: BranchScope,
  since: string,
  kind: typeof DELIVERED | typeof GONE,
  units: (item: string, at: string) => number,
): Promise<ReadonlyMap<string, number>> {
  const moved = new Map<string, number>();
  const add = (key: string, quantity: number) =>
    moved.set(key, roundQuantity((moved.get(key) ?? 0) + quantity));
  const where = { where: `created_at > ? AND ${kind}`, params: [since] };
  for (const movement of await stockMovements.find(scope, where)) {
    const item = movement.variantId || movement.productId;
    const inUnit = units(item, movement.createdAt);
    let rest = movement.quantityDelta;
    for (const { lotId, quantityDelta } of movement.lots ?? []) {
      add(partOf(item, lotId), quantityDelta * inUnit);
      rest -= quantityDelta;
    }
    add(partOf(item, ''), rest * inUnit);
  }
  return moved;
}

interface Part {
  id: string;
  expiry?: string;
  quantity: number;
}

/** Divides the stock of an item by expiry, the first to expire first, and then what has no date. */
function partsOf(level: StockLevel): Part[] {
  const left = new Map(stockedLots(level));
  const lots = Object.entries(level.lots).map(([id, { expiryDate }]) => ({
    id,
    expiry: expiryDate,
    quantity: left.get(id)?.quantity ?? 0,
  }));
  return [
    ...lots.sort((a, b) => byExpiry(a.expiry, b.expiry)),
    { id: '', quantity: unsortedQuantity(level) },
  ];
}

/**
 * Lists the stock in the morning, or what the day has made of it. The morning's report keeps its numbers for
 * the evening's; without one, the evening goes back from what is left by what has moved since midnight.
 */
export async function makeStockReport(
  { businessId, branchId }: BranchScope,
  period: ReportPeriod,
  branchName: string,
): Promise<StockReport> {
  const scope = { businessId, branchId };
  const madeAt = new Date().toISOString();
  const day = philippineBusinessDate(madeAt);
  const dayStart = startOfBusinessDay(day);
  const morning = period === 'PM' ? await morningStockSince(scope, dayStart) : null;
  const since = morning?.takenAt ?? dayStart;
  // Other tills took deliveries in as well. Without a network, the report has what this device knows.
  await withinTime(pullMovements(scope, { since }), PATIENCE_MS, 'Network request failed').catch(
    () => undefined,
  );
  const units = await unitsSince(scope, since);
  const delivered = await movedSince(scope, since, DELIVERED, units);
  const gone = period === 'PM' && !morning ? await movedSince(scope, since, GONE, units) : undefined;
  const lines: StockReportLine[] = [];
  const others: StockReportLine[] = [];
  for (let after: string | null = null; ; ) {
    const page: Awaited<ReturnType<typeof inventoryRepository.page>> = await inventoryRepository.page(scope, {
      after,
      limit: ITEMS_OF_A_PAGE,
    });
    const levels = await levelsOf(scope, page.records);
    page.records.forEach(({ id, name, unit, status }, index) => {
      const level = levels[index];
      const found = (level && isStockKnown(level) ? partsOf(level) : []).flatMap(
        ({ id: lotId, expiry, quantity: closing }) => {
          const key = partOf(id, lotId);
          const came = delivered.get(key) ?? 0;
          const opening = morning
            ? roundQuantity((morning.quantities.get(key) ?? 0) * units(id, since))
            : Math.max(0, roundQuantity(closing - came - Math.min(0, gone?.get(key) ?? 0)));
          // Sold out is news, too.
          if (closing <= 0 && opening <= 0 && came <= 0) return [];
          const movement = period === 'PM' ? Math.max(0, roundQuantity(opening + came - closing)) : 0;
          return [{ id: key, expiry: expiry || '—', opening, delivered: came, movement, closing }];
        },
      );
      if (found.length === 0) {
        const nothing = { opening: 0, delivered: 0, movement: 0, closing: 0 };
        others.push({ id, name, expiry: '—', ...nothing, unit, status: status.replaceAll('_', ' ') });
      }
      for (const part of found) {
        const batch = part.expiry === '—' ? 'No expiry' : part.expiry;
        lines.push({
          ...part,
          name: found.length > 1 ? `${name} · ${batch}` : name,
          unit,
          status: status.replaceAll('_', ' '),
        });
      }
    });
    if (page.next === null) break;
    after = page.next;
  }
  if (period === 'AM') await keepMorningStock(scope);
  return { period, day, madeAt, madeText: wholeTimeText(madeAt), branchName, lines, others };
}

const AMOUNTS = ['opening', 'delivered', 'movement', 'closing'] as const;
type Amount = (typeof AMOUNTS)[number];
const CORRECTED = ['name', 'expiry', ...AMOUNTS] as const;

const fieldKey = ({ id }: StockReportLine, field: (typeof CORRECTED)[number]) => `${id}_${field}`;
/** A correction is one of this number: once the shelf was counted anew, there is another to correct. */
const correctionKey = (line: StockReportLine, field: (typeof CORRECTED)[number]) =>
  `${fieldKey(line, field)}=${line[field]}`;

/** Whatever is no number is none. */
const readQuantity = (text: string) => roundQuantity(Number(text.replace(/[^\d.-]/g, '')) || 0);

/** The report as somebody has corrected it: its sums, the sheet and the file follow from these lines. */
export const correctedReport = (report: StockReport, corrections: DocumentFieldEdits): StockReport => ({
  ...report,
  lines: report.lines.map((line) => {
    const changed = CORRECTED.flatMap((field) => {
      const text = corrections[correctionKey(line, field)];
      if (text === undefined) return [];
      return [[field, field === 'name' || field === 'expiry' ? text : readQuantity(text)]];
    });
    return changed.length > 0 ? { ...line, ...Object.fromEntries(changed) } : line;
  }),
});

/** Makes corrections of the report from what was typed on its sheet. */
export const correctionsOf = ({ lines }: StockReport, edits: DocumentFieldEdits): DocumentFieldEdits =>
  Object.fromEntries(
    lines.flatMap((line) =>
      CORRECTED.flatMap((field) => {
        const text = edits[fieldKey(line, field)];
        return text === undefined ? [] : [[correctionKey(line, field), text]];
      }),
    ),
  );

/** The quantities of a line that the report of this time of day has. */
export const amountsOf = ({ period }: StockReport): ReadonlyArray<{ field: Amount; title: string }> => [
  { field: 'opening', title: 'Existing' },
  { field: 'delivered', title: 'Delivered' },
  ...(period === 'PM' ? [{ field: 'movement', title: 'Sold / Used' } as const] : []),
  { field: 'closing', title: period === 'PM' ? 'Remaining' : 'Total stock' },
];

export const stockReportTotal = (report: StockReport, field: Amount) =>
  roundQuantity(report.lines.reduce((sum, line) => sum + line[field], 0));

export const stockReportTitle = ({ period }: Pick<StockReport, 'period'>): string =>
  `${period} Inventory Report`;

export const stockReportFile = ({ branchName, period, day }: StockReport): string =>
  `${branchName}-${period}-inventory-report-${day}`;

const stockReportColumns = (report: StockReport): ReadonlyArray<TableColumn<StockReportLine>> => [
  { title: 'Item', value: ({ name }) => name },
  { title: 'Expiry Date', value: ({ expiry }) => expiry },
  ...amountsOf(report).map(({ field, title }) => ({
    title,
    value: (line: StockReportLine) => line[field],
  })),
  { title: 'Unit', value: ({ unit }) => unit },
  { title: 'Status', value: ({ status }) => status },
];

/** Kept by itself, the file still says whose stock it was, and when. */
export function stockReportCsv(report: StockReport): string {
  const columns = stockReportColumns(report);
  const amounts = amountsOf(report);
  return [
    rowsToCsv(
      [stockReportTitle(report)],
      [['Branch', report.branchName], ['Report date', report.madeText], []],
    ),
    rowsToCsv(
      columns.map(({ title }) => title),
      report.lines.map((line) => columns.map(({ value }) => value(line))),
    ),
    rowsToCsv(['TOTAL', '', ...amounts.map(({ field }) => stockReportTotal(report, field)), '', ''], []),
  ].join('\n');
}

/** Whoever reads the sheet may find a number on it that somebody has put right. */
export const REVIEWED = 'Reviewed in Korvel before printing or sharing';

const STYLE = `
body { font-size: 10.5px; line-height: 1.3 }
header { display: flex; justify-content: space-between; margin-bottom: 3mm; padding: 2mm 0; border-bottom: 1.5px solid #2e7d7a }
header p { margin: 0; text-align: right }
h1 { margin: 0; font-size: 14px; text-transform: uppercase }
.sums { display: flex; gap: 3mm; margin-bottom: 3mm }
.sums div { flex: 1; padding: 2mm; border: 1px solid #7C8682; border-radius: 2mm }
.sums b { display: block; font-size: 14px }
.lines { table-layout: fixed }
th, td { height: 20px; padding: 1mm; text-align: left; border-bottom: 1px solid #7C8682 }
th { font-size: 9.5px; border-bottom-color: #111 }
.right { text-align: right; font-variant-numeric: tabular-nums }
.name, .total td { font-weight: bold }
.total td { border-top: 1.5px solid #2e7d7a }
footer { margin-top: 3mm; font-size: 9px; text-align: center }
`;

/** An A4 sheet, in the words of its reader. */
export function stockReportHtml(
  report: StockReport,
  { businessId, branchId }: BranchScope,
  say: (text: string) => string,
): string {
  const amounts = amountsOf(report);
  const title = say(stockReportTitle(report));
  const text = (words: string) => escapeDocumentText(say(words));
  const column = (
    field: 'name' | 'expiry' | Amount,
    name: string,
    more: Partial<PaperColumn<StockReportLine>> = {},
  ): PaperColumn<StockReportLine> => ({
    title: say(name),
    cell: (line) => ({
      html: documentTextField(fieldKey(line, field), line[field], `${line.name}: ${say(name)}`),
    }),
    ...more,
  });
  const columns: ReadonlyArray<PaperColumn<StockReportLine>> = [
    { title: '#', width: 6, align: 'right', cell: (_line, place) => place + 1 },
    column('name', 'Item', { width: 34, className: 'name' }),
    column('expiry', 'Expiry'),
    ...amounts.map(({ field, title: name }) =>
      column(field, name, { align: 'right', total: stockReportTotal(report, field) }),
    ),
    { title: say('Unit'), align: 'right', cell: ({ unit }) => unit },
  ];
  return printedPage({
    title,
    margin: '7mm',
    style: STYLE,
    attributes: documentIdentity(businessId, branchId, 'inventory-report', `${report.period}-${report.day}`),
    body: `<header><h1>${escapeDocumentText(title)}</h1>
<p><b>${escapeDocumentText(report.branchName)}</b><br>${escapeDocumentText(report.madeText)}</p></header>
<div class="sums"><div>${text('Items')}<b data-value>${report.lines.length}</b></div>
${amounts.map(({ field, title: name }) => `<div>${text(name)}<b data-value>${stockReportTotal(report, field)}</b></div>`).join('')}</div>
${paperTable(columns, report.lines, { totalLabel: say('TOTAL') })}
<footer>${text(REVIEWED)}</footer>`,
  });
}
