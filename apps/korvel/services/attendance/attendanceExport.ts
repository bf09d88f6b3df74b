import type {
  AttendanceDay,
  AttendanceEntry,
  AttendanceStatus,
} from '@/apps/korvel/offline/attendance/types';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { escapeDocumentText } from '@/apps/korvel/services/printing/documents/documentFields';
import { paperTable } from '@/apps/korvel/services/printing/documents/paperTable';
import { printedPage } from '@/apps/korvel/services/printing/documents/printedPage';
import { PRINTS_ITSELF } from '@/platform/paper/printPage';
import { dayText, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { shortDayText } from '@/platform/values/timeTexts';
import { attendanceDayOf } from './attendanceRules';
import { statusOn } from './dayStanding';
import { datesBetween, dayCell, sheetOf, weekOf } from './weekSheet';

export const EXPORT_LAYOUTS = {
  weeks: 'A week a page',
  employee_columns: 'Employees as columns',
  date_columns: 'Dates as columns',
} as const;
export type ExportLayout = keyof typeof EXPORT_LAYOUTS;

/**
 * The state that gives a cell its colour: the first column has a colour of its own, and so has a day without
 * a record.
 */
export type CellKind = AttendanceStatus | 'label' | 'empty';

export interface ExportCell {
  kind: CellKind;
  text: string;
}

export interface AttendanceTable {
  headers: readonly string[];
  rows: ReadonlyArray<readonly ExportCell[]>;
}

export const CELL_COLORS: Readonly<Record<CellKind, { background: string; color: string }>> = {
  present: { background: '#DDF7E8', color: '#176B41' },
  overtime: { background: '#DDF7E8', color: '#176B41' },
  late: { background: '#FFF0BA', color: '#8B5B00' },
  absent: { background: '#FFE0E4', color: '#A42632' },
  half_day: { background: '#FFE9CC', color: '#98520A' },
  paid_leave: { background: '#DDEBFF', color: '#285AA5' },
  unpaid_leave: { background: '#EDE2FF', color: '#6942A5' },
  empty: { background: '#F5F2F8', color: '#746A82' },
  label: { background: '#F6F1FF', color: '#443361' },
};

export interface ExportSource {
  days: readonly AttendanceDay[];
  /** The people, also those without a record. */
  people: readonly Employee[];
  from: string;
  to: string;
  labelOf: (status: AttendanceStatus) => string;
  say: (text: string) => string;
}

const hoursText = (minutes: number) => `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`;

type Words = Pick<ExportSource, 'labelOf' | 'say'>;

/** The notes on a day, and that it was changed when it was over. */
export function remarksOf(day: AttendanceDay, { labelOf, say }: Words): string {
  const isLate = ({ action, at, date }: AttendanceEntry) =>
    action === 'edited' && philippineBusinessDate(at) > date;
  const edit = day.history.filter(isLate).at(-1);
  const notes = day.notes?.trim() ?? '';
  if (!edit) return notes;
  const before = attendanceDayOf(day.history.slice(0, day.history.indexOf(edit)));
  const text = fillText('Past attendance edited with owner authorization; previous status was {status}.', {
    status: before ? labelOf(before.status) : say('unrecorded'),
  });
  return [notes, say(text)].filter(Boolean).join(' ');
}

const kindOf = (day: AttendanceDay | undefined): CellKind => day?.status ?? 'empty';

/** Everybody's times in and out, a line each. */
function weekTable({ days, people, from, to, labelOf, say }: ExportSource): AttendanceTable {
  const today = philippineBusinessDate();
  const dates = datesBetween(from, to);
  const within = days.filter(({ date }) => date >= from && date <= to);
  return {
    headers: [say('Name'), ...dates.map((date) => say(shortDayText(date))), say('Hours')],
    rows: sheetOf(within, people).map((row) => [
      { kind: 'label', text: row.employeeName },
      ...dates.map((date): ExportCell => {
        const day = row.days.get(date);
        const employee = people.find(({ id }) => id === row.id);
        const status = employee ? statusOn(employee, date, day, today) : day?.status;
        return { kind: status ?? 'empty', text: dayCell(day, status, labelOf) };
      }),
      { kind: 'label', text: hoursText(row.worked) },
    ]),
  };
}

function detailCell(day: AttendanceDay | undefined, words: Words): ExportCell {
  const { labelOf, say } = words;
  const times = [day?.timeIn, day?.timeOut];
  const lines = [
    ['Status', day ? labelOf(day.status) : say('No record')],
    ['Time', times.some(Boolean) ? times.map((time) => time ?? '—').join('–') : '—'],
    ['Remarks', (day && remarksOf(day, words)) || '—'],
  ] as const;
  return { kind: kindOf(day), text: lines.map(([name, value]) => `${say(name)}: ${value}`).join('\n') };
}

/** The table of each day's records, with remarks: only days and people that have a record. */
function detailTable(layout: ExportLayout, source: ExportSource): AttendanceTable {
  const within = source.days.filter(({ date }) => date >= source.from && date <= source.to);
  const dates = [...new Set(within.map(({ date }) => date))].sort();
  const people = sheetOf(within, []);
  return layout === 'employee_columns'
    ? {
        headers: [source.say('Date'), ...people.map(({ employeeName }) => employeeName)],
        rows: dates.map((date) => [
          { kind: 'label', text: source.say(dayText(date)) },
          ...people.map(({ days }) => detailCell(days.get(date), source)),
        ]),
      }
    : {
        headers: [source.say('Employee'), ...dates.map((date) => source.say(dayText(date)))],
        rows: people.map(({ employeeName, days }) => [
          { kind: 'label', text: employeeName },
          ...dates.map((date) => detailCell(days.get(date), source)),
        ]),
      };
}

export const attendanceTable = (layout: ExportLayout, source: ExportSource): AttendanceTable =>
  layout === 'weeks' ? weekTable(source) : detailTable(layout, source);

interface Page extends AttendanceTable {
  title: string;
  note: string;
}

const DATA_COLUMNS = 5;

function detailPages(layout: ExportLayout, source: ExportSource): Page[] {
  const { headers, rows } = detailTable(layout, source);
  const total = headers.length - 1;
  return Array.from({ length: Math.max(1, Math.ceil(total / DATA_COLUMNS)) }, (_, index) => {
    const first = index * DATA_COLUMNS + 1;
    const last = Math.min(total, first + DATA_COLUMNS - 1);
    const part = <T>(cells: readonly T[]) => [...cells.slice(0, 1), ...cells.slice(first, last + 1)];
    const columns = fillText('Columns {first}–{last} of {total}', { first, last, total });
    return {
      title: source.say('Attendance Report'),
      note: [
        source.say(`${dayText(source.from)} – ${dayText(source.to)}`),
        source.say(EXPORT_LAYOUTS[layout]),
        source.say(columns),
      ].join(' · '),
      headers: part(headers),
      rows: rows.map(part),
    };
  });
}

/** Thirty people and their week on one sheet of paper. */
function weekPages(source: ExportSource): Page[] {
  const dates = datesBetween(source.from, source.to);
  const mondays = [...new Set(dates.map(weekOf))];
  return mondays.map((monday) => {
    const week = dates.filter((date) => weekOf(date) === monday);
    const [from = monday, to = monday] = [week[0], week.at(-1)];
    return {
      title: source.say('Attendance Report'),
      note: source.say(`${dayText(from)} – ${dayText(to)}`),
      ...weekTable({ ...source, from, to }),
    };
  });
}

const cellStyles = Object.entries(CELL_COLORS)
  .map(([kind, { background, color }]) => `.${kind} { background: ${background}; color: ${color} }`)
  .join('\n');

/** A document for the printer. Whoever reads it at a wall sees by the colours who was late. */
export function attendanceHtml(layout: ExportLayout, source: ExportSource): string {
  const isWeek = layout === 'weeks';
  const pages = isWeek ? weekPages(source) : detailPages(layout, source);
  const sections = pages.map(({ title, note, headers, rows }) => {
    const columns = headers.map((header, index) => ({
      title: header,
      cell: (cells: readonly ExportCell[]) => cells[index]?.text ?? '',
      classOf: (cells: readonly ExportCell[]) => cells[index]?.kind,
    }));
    return `<section><h1>${escapeDocumentText(title)}</h1><p>${escapeDocumentText(note)}</p>${paperTable(columns, rows)}</section>`;
  });
  return printedPage({
    title: source.say('Attendance Report'),
    size: 'A4 landscape',
    margin: '9mm',
    style: `
body { font-family: system-ui, -apple-system, Roboto, sans-serif; color: #2b2140 }
section { break-after: page }
section:last-of-type { break-after: auto }
h1 { margin: 0; font-size: 20px }
p { margin: 2px 0 6px; font-size: 11px }
table { table-layout: fixed; font-size: 10px; line-height: ${isWeek ? 12 : 13}px }
th { background: #EEE7FF; color: #51378E; font-weight: 700; text-align: left; text-transform: uppercase }
th, td { padding: ${isWeek ? '3px 5px' : '4px 5px'}; border: 1px solid #ddd3ee; vertical-align: top; white-space: ${isWeek ? 'nowrap; overflow: hidden; text-overflow: ellipsis' : 'pre-line; overflow-wrap: anywhere'} }
${isWeek ? 'th:first-child { width: 17% } th:last-child { width: 6% }' : ''}
${cellStyles}
`,
    body: sections.join('') + PRINTS_ITSELF,
  });
}
