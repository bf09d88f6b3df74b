import { readTables } from '@/apps/korvel/services/imports/readTables';
import { parsePayrollEmployeeCsv, parsePayrollWorkbookSheets, type ReadEmployees } from './employeeFile';

/** A list of employees, or a workbook in which the business has kept its pays. */
export function readEmployeeFile(name: string, bytes: Uint8Array): ReadEmployees {
  const tables = readTables(name, bytes);
  const kept = parsePayrollWorkbookSheets(tables);
  return kept.rows.length > 0 ? kept : parsePayrollEmployeeCsv(tables);
}
