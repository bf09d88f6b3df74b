import type { AttendanceDay } from '@/apps/korvel/offline/attendance/records';
import { escapeDocumentText } from '@/apps/korvel/services/printing/documents/documentFields';
import { PRINTS_ITSELF } from '@/platform/printPage';
import { workedMinutes } from './attendanceRules';

const DAY_MS = 86_400_000;

export const addDays = (date: string, days: number): string =>
  new Date(Date.parse(`${date}T00:00:00Z`) + days * DAY_MS).toISOString().slice(0, 10);

/** The Monday of a date's week. */
export function weekOf(date: string): string {
  const weekday = new Date(`${date}T00:00:00Z`).getUTCDay();
  return addDays(date, -((weekday + 6) % 7));
}

export interface SheetRow {
  id: string;
  employeeName: string;
  /** By date. */
  days: ReadonlyMap<string, AttendanceDay>;
  worked: number;
}

/** One line an employee, by name; also for those who have worked on none of these days. */
export function sheetOf(
  days: readonly AttendanceDay[],
  people: ReadonlyArray<{ id: string; fullName: string }>,
): SheetRow[] {
  const names = new Map(people.map(({ id, fullName }) => [id, fullName]));
  for (const { employeeId, employeeName } of days) {
    if (!names.has(employeeId)) names.set(employeeId, employeeName);
  }
  return [...names]
    .map(([id, employeeName]) => {
      const own = days.filter(({ employeeId }) => employeeId === id);
      return {
        id,
        employeeName,
        days: new Map(own.map((day) => [day.date, day])),
        worked: own.reduce((sum, day) => sum + workedMinutes(day), 0),
      };
    })
    .sort((a, b) => a.employeeName.localeCompare(b.employeeName));
}

const shortDay = new Intl.DateTimeFormat('en-PH', {
  weekday: 'short',
  month: 'short',
  day: 'numeric',
  timeZone: 'UTC',
});
export const shortDayText = (date: string): string => shortDay.format(new Date(`${date}T00:00:00Z`));

/** What stands in the sheet for a day: its hours, or why there are none. */
export function dayCell(
  day: AttendanceDay | undefined,
  labelOf: (status: AttendanceDay['status']) => string,
) {
  if (!day) return '';
  return day.timeIn ? `${day.timeIn}–${day.timeOut ?? '…'}` : labelOf(day.status);
}

export interface Sheet {
  title: string;
  headers: readonly string[];
  rows: ReadonlyArray<readonly string[]>;
}

/** Thirty people and their week on one sheet of paper. */
export function sheetHtml({ title, headers, rows }: Sheet): string {
  const line = (tag: string, cells: readonly string[]) =>
    `<tr>${cells.map((cell) => `<${tag}>${escapeDocumentText(cell)}</${tag}>`).join('')}</tr>`;
  const name = escapeDocumentText(title);
  return `<!doctype html><html><head><meta charset="utf-8"><title>${name}</title><style>
@page { size: A4 landscape; margin: 9mm }
body { margin: 0; font-family: system-ui, -apple-system, Roboto, sans-serif; color: #1b2a26; print-color-adjust: exact; -webkit-print-color-adjust: exact }
h1 { margin: 0 0 6px; font-size: 16px }
table { width: 100%; table-layout: fixed; border-collapse: collapse; font-size: 10px; line-height: 12px }
th { background: #164B3F; color: #fff; text-align: left }
th, td { padding: 3px 5px; border: 1px solid #cfdcd7; white-space: nowrap; overflow: hidden; text-overflow: ellipsis }
th:first-child, td:first-child { width: 17% }
tbody tr:nth-child(even) { background: #F3F8F6 }
tr { break-inside: avoid }
</style></head><body><h1>${name}</h1><table><thead>${line('th', headers)}</thead><tbody>${rows
    .map((row) => line('td', row))
    .join('')}</tbody></table>${PRINTS_ITSELF}</body></html>`;
}
