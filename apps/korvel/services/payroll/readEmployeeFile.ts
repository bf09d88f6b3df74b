import Papa from 'papaparse';
import { readSavedText } from '@/platform/values/savedText';
import { parsePayrollEmployeeCsv, parsePayrollWorkbookSheets, type ReadEmployees } from './employeeFile';
import { readWorkbook } from './readWorkbook';

const IS_LIST = /employee_number|full_name|base_rate/i;

/** A list of employees as this app writes it, or a workbook in which the business has kept its pays. */
export function readEmployeeFile(name: string, bytes: Uint8Array): ReadEmployees {
  if (!/\.xlsx?$/i.test(name)) return parsePayrollEmployeeCsv(readSavedText(bytes));
  const sheets = readWorkbook(bytes);
  const [first] = sheets;
  const isList = first?.rows[0]?.some((cell) => IS_LIST.test(String(cell)));
  return first && isList
    ? parsePayrollEmployeeCsv(Papa.unparse(first.rows.map((row) => [...row])))
    : parsePayrollWorkbookSheets(sheets);
}
