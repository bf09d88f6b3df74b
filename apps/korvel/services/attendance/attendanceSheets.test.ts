/*
 * Checks how attendance days become export tables and printed pages, and how a day without a
 * finished record is judged. The export tests wrap a few day records in a source, run it through
 * the table or HTML builder and compare the text that comes out. The rule tests hand an employee
 * or a day to the functions together with a fixed date or time, so no result hangs on when the
 * tests run.
 */
import type { AttendanceDay, AttendanceEntry } from '@/apps/korvel/offline/attendance/types';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { attendanceHtml, attendanceTable, type ExportSource, remarksOf } from './attendanceExport';
import { withForgottenEnd } from './attendanceRules';
import { standingOf, statusOn, summaryOf } from './dayStanding';

const dayOf = (date: string, more: Partial<AttendanceDay> = {}): AttendanceDay => ({
  id: `ana:${date}`,
  businessId: 'shop',
  branchId: 'main',
  employeeId: 'ana',
  employeeName: 'Ana <Cruz>',
  date,
  status: 'present',
  breaks: [],
  review: [],
  history: [],
  ...more,
});

/**
 * The dates are staggered on purpose: hired in November, entered on 8 December, clocking since the
 * 9th, and without hours until the 10th. Each one moves the first day on which a missing record
 * may count as an absence, and the table of dates below walks across them.
 */
const ana = {
  status: 'active',
  shiftStart: '08:00',
  workingWeekdays: [1, 2, 3, 4, 5, 6],
  hireDate: '2026-11-01',
  createdAt: '2026-12-08T02:00:00.000Z',
  clocksSince: '2026-12-09',
  withoutHours: { from: '2026-12-09', until: '2026-12-10' },
} as Employee;

const sourceOf = (days: AttendanceDay[]): ExportSource => ({
  days,
  people: [
    { ...ana, id: 'ana', fullName: 'Ana <Cruz>' },
    { ...ana, id: 'ben', fullName: 'Ben' },
  ],
  from: '2026-12-01',
  to: '2026-12-31',
  // Labels and phrases come back unchanged, so the expected texts hold raw statuses such as
  // paid_leave.
  labelOf: (status) => status,
  say: (text) => text,
});

/**
 * Flattens a table to plain strings, headers first, so that both layouts can be compared with the
 * same cell texts.
 */
const texts = (layout: 'employee_columns' | 'date_columns', source: ExportSource) => {
  const { headers, rows } = attendanceTable(layout, source);
  return [headers, ...rows.map((cells) => cells.map(({ text }) => text))];
};

test('lists what is on record, either way round', () => {
  // The later date stands first, while the expected tables run from 1 to 2 December, so the export
  // has to sort. The notes carry spaces that must be trimmed.
  const source = sourceOf([
    dayOf('2026-12-02', { status: 'paid_leave', notes: ' Lagnat ' }),
    dayOf('2026-12-01', { timeIn: '08:00' }),
  ]);
  const clocked = { action: 'checked_in', date: '2026-12-03', at: '2026-12-03T00:00:00Z' };
  const corrected = { action: 'edited', date: '2026-12-03', at: '2026-12-05T00:00:00Z' };
  const late = dayOf('2026-12-03', { history: [clocked, corrected] as AttendanceEntry[] });
  // The day has no notes, so the remark is drawn from its history: the edit was made on 5 December
  // for the 3rd.
  expect(remarksOf(late, source)).toBe(
    'Past attendance edited with owner authorization; previous status was present.',
  );
  const [first, second] = [
    'Status: present\nTime: 08:00–—\nRemarks: —',
    'Status: paid_leave\nTime: —\nRemarks: Lagnat',
  ];
  expect(texts('date_columns', source)).toEqual([
    ['Employee', 'Dec 1, 2026', 'Dec 2, 2026'],
    ['Ana <Cruz>', first, second],
  ]);
  expect(texts('employee_columns', source)).toEqual([
    ['Date', 'Ana <Cruz>'],
    ['Dec 1, 2026', first],
    ['Dec 2, 2026', second],
  ]);
  // Dates and people come from the records here: without any, even the two known employees get no
  // row.
  expect(texts('date_columns', sourceOf([]))).toEqual([['Employee']]);
});

test('prints five dates a page, or a week with everybody on it', () => {
  const dates = Array.from({ length: 12 }, (_, index) => `2026-12-${String(index + 1).padStart(2, '0')}`);
  const source = sourceOf(dates.map((date) => dayOf(date)));
  const notes = (html: string) => [...html.matchAll(/<p>(.*?)<\/p>/g)].map(([, note]) => note);
  const details = attendanceHtml('date_columns', source);
  // Twelve dates at five a page make 5 + 5 + 2, hence three pages; the last part of each page's
  // note names its columns.
  expect(notes(details).map((note) => note?.split(' · ').at(-1))).toEqual([
    'Columns 1–5 of 12',
    'Columns 6–10 of 12',
    'Columns 11–12 of 12',
  ]);
  // The angle brackets in the name have to be escaped, or they would end up as a tag in the page.
  expect(details).not.toContain('<Cruz>');
  const weeks = attendanceHtml('weeks', source);
  // Weeks follow the range from 1 to 31 December, not the twelve recorded dates, so there are five
  // pages. Ben has no record at all and still appears on each.
  expect(notes(weeks)).toHaveLength(5);
  expect(weeks.match(/>Ben</g)).toHaveLength(5);
  expect(notes(attendanceHtml('date_columns', sourceOf([])))).toHaveLength(1);
});

test.each<[string, string | undefined, string]>([
  ['2026-12-07', undefined, 'before she was on file'],
  ['2026-12-08', undefined, 'the day on which she was entered'],
  ['2026-12-09', undefined, 'a day on which she did not have to clock in'],
  ['2026-12-10', 'absent', 'a workday without a record'],
  ['2026-12-13', undefined, 'a Sunday'],
  ['2026-12-15', undefined, 'today'],
])('on %s counts as %s: %s', (date, expected, _why) => {
  // The record is left undefined throughout, so only the employee's dates and weekdays decide. The
  // 10th already counts, which makes the end of withoutHours exclusive, and today stays open
  // because she may still come.
  expect(statusOn(ana, date, undefined, '2026-12-15')).toBe(expected);
});

test.each([
  ['2026-12-15T08:05:00+08:00', undefined, 'not_in'],
  ['2026-12-15T08:06:00+08:00', undefined, 'absent'],
  ['2026-12-13T10:00:00+08:00', undefined, 'day_off'],
  ['2026-12-15T10:00:00+08:00', dayOf('2026-12-15', { status: 'unpaid_leave' }), 'on_leave'],
  ['2026-12-15T10:00:00+08:00', dayOf('2026-12-15', { timeIn: '08:00' }), 'working'],
])('at %s', (time, day, expected) => {
  // Unlike statusOn, this judges the running day: with a shift from 08:00, five minutes of grace
  // are included, and at 08:06 she is absent. A leave record or a time in goes before that.
  expect(standingOf(ana, day, Date.parse(time))).toBe(expected);
});

test('whoever came late is here as well', () => {
  const late = dayOf('2026-12-15', { timeIn: '09:10', status: 'late' });
  const people = [
    { standing: 'working', day: late } as const,
    { standing: 'absent', day: undefined } as const,
  ];
  // Somebody late counts under present as well as under late, so the figures may add up to more
  // than the total.
  expect(summaryOf(people)).toEqual({ present: 1, late: 1, absent: 1, onLeave: 0, total: 2 });
});

test('points out a shift that never ended, and none that is still under way', () => {
  const evening = dayOf('2026-12-03', { timeIn: '20:00' });
  const reviewAt = (time: string, day = evening) => withForgottenEnd(day, Date.parse(`${time}+08:00`)).review;
  // Nine hours after 20:00 the night shift may still be running; at 12:30, after sixteen and a
  // half, it is flagged. A time out keeps the flag away even days later.
  expect(reviewAt('2026-12-04T05:00')).toEqual([]);
  expect(reviewAt('2026-12-04T12:30')).toEqual(['no_time_out']);
  expect(reviewAt('2026-12-09T12:30', { ...evening, timeOut: '04:00' })).toEqual([]);
});
