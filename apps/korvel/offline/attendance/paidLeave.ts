import type { Employee, StaffRecord } from '@/apps/korvel/offline/employees/types';
import { readRows, type Together } from '@/apps/korvel/offline/store/businessFile';
import { attendanceEntries } from './attendanceEntryRecords';

/** Whether an entry makes a day paid leave, or something else. */
interface Said {
  employee: string;
  date: string;
  at: string;
  isLeave: number;
}

/** Counts each day once, by the last word about it. */
function daysOfLeave(said: readonly Said[]): number {
  const last = new Map(said.map(({ date, isLeave }) => [date, isLeave]));
  return [...last.values()].filter((isLeave) => isLeave === 1).length;
}

const { name } = attendanceEntries;

/**
 * The days of paid leave that are left to each of them: those that somebody was granted, less what their hours have taken since. Whoever
 * reads the hours knows it, at a counter too, and devices that were apart end with the same.
 */
export async function withPaidLeave<E extends StaffRecord>(
  people: readonly E[],
  together?: Together,
): Promise<Array<E & Pick<Employee, 'paidLeaveBalance'>>> {
  const granted = people.filter(({ paidLeave }) => paidLeave);
  if (granted.length === 0) return [...people];
  const said = await readRows<Said>(
    `SELECT employee, date, json_extract(value, '$.at') AS at, is_leave AS isLeave FROM ${name}
     WHERE is_leave IS NOT NULL AND (business_id, employee, date) IN (
       SELECT business_id, employee, date FROM ${name}
       WHERE is_leave = 1 AND business_id IN (SELECT value FROM json_each(?))
         AND employee IN (SELECT value FROM json_each(?))
     ) ORDER BY at, id`,
    [
      JSON.stringify([...new Set(granted.map(({ businessId }) => businessId))]),
      JSON.stringify(granted.map(({ id }) => id)),
    ],
    together,
  );
  const byEmployee = new Map<string, Said[]>(granted.map(({ id }) => [id, []]));
  for (const one of said) byEmployee.get(one.employee)?.push(one);
  return people.map((person) => {
    const { id, paidLeave } = person;
    if (!paidLeave) return person;
    const own = byEmployee.get(id) ?? [];
    const before = own.filter(({ at }) => at < paidLeave.at);
    return { ...person, paidLeaveBalance: paidLeave.days + daysOfLeave(before) - daysOfLeave(own) };
  });
}

/** When somebody last said something of their days: the clocks of two devices are never quite the same. */
export async function lastWordOnLeave({ id, businessId }: StaffRecord, together: Together): Promise<number> {
  const [said] = await readRows<{ at: string | null }>(
    `SELECT max(json_extract(value, '$.at')) AS at FROM ${name}
     WHERE business_id = ? AND employee = ? AND is_leave IS NOT NULL`,
    [businessId, id],
    together,
  );
  return Date.parse(said?.at ?? '') || 0;
}
